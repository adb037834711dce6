#pragma once
#include "game/shared/goods/catalog.h"
#include "game/shared/goods/good.h"

/// An item on a player's name plate, which shows one of each category at most. Ids that end in "_none" mean no item.
struct CosmeticItemDefinition : Good {
    enum class Category { FRAME, BADGE, TITLE, EFFECT, SIGNATURE };

    Category category = Category::FRAME;
    std::string description;
    std::string title_text; ///< only for a title
    Color effect_color{0, 0, 0, 0}; ///< only for an effect; transparent for no glow
    /// When the item is available. "" and 0 mean no limit.
    std::string season_id, event_id;
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds
    bool limited = false; ///< belongs to a limited edition

    bool is_empty_choice() const { return id.ends_with("_none"); }
    /// Returns "FREE", "BATTLE_PASS", "TOURNAMENT"…
    std::string_view source() const;
    bool is_active(std::string_view current_season_id, std::int64_t now) const;
    void read(Record& record);
    static std::vector<CosmeticItemDefinition> load_all();
};
using CustomizationCatalog = Catalog<CosmeticItemDefinition>;

/// The look of a player's dice.
struct DiceSkinDefinition : Good {
    static constexpr float MIN_PIP_CONTRAST = 0.35f; ///< difference in luminance between the pips and the body

    Color body_color{0.98f, 0.97f, 0.93f};
    Color pip_color{0.09f, 0.09f, 0.12f};
    Color outline_color{0.05f, 0.05f, 0.08f};

    void read(Record& record);
    static std::vector<DiceSkinDefinition> load_all();
};
using DiceCatalog = Catalog<DiceSkinDefinition>;

/// An animation that a player's pawns play on the board.
struct EmoteDefinition : Good {
    enum class Category { CAPTURE, VICTORY, TURN_START_TAUNT };

    Category category = Category::CAPTURE;

    void read(Record& record);
    static std::vector<EmoteDefinition> load_all();
};
using EmoteCatalog = Catalog<EmoteDefinition>;

/// A picture that is shown over its owner's yard.
struct StickerDefinition : Good {
    enum class Category { PROVOCATION, CAPTURE, VICTORY, REACTION, DEFEAT };

    Category category = Category::PROVOCATION;
    std::string sfx = "sfx_sticker_pop"; ///< played when the sticker is shown

    void read(Record& record);
    static std::vector<StickerDefinition> load_all();
};
using StickerCatalog = Catalog<StickerDefinition>;

/// The surroundings of a player's yard. A yard with a price is sold as an offer in the shop.
struct YardSkinDefinition : Good {
    bool cosmetic_only = true; ///< changes nothing in the match
    std::string custom_intro_id; ///< the yard's own animation at the start of a match

    void read(Record& record);
    static std::vector<YardSkinDefinition> load_all();
};
using YardSkinCatalog = Catalog<YardSkinDefinition>;

/// The scenery around the board in matches of an event. Nobody owns it.
struct ArenaSkinDefinition : Good {
    static std::vector<ArenaSkinDefinition> load_all();
};
using ArenaSkinCatalog = Catalog<ArenaSkinDefinition>;

/// Something to throw at other players.
struct ThrowableDefinition : Good {
    static std::vector<ThrowableDefinition> load_all();
};
using ThrowableCatalog = Catalog<ThrowableDefinition>;

/// A move of the player's own pawns, which all players see.
struct AnimatedEmoteDefinition : Good {
    void read(Record& record);
    static std::vector<AnimatedEmoteDefinition> load_all();
};
using AnimatedEmoteCatalog = Catalog<AnimatedEmoteDefinition>;
