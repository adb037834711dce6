#pragma once
#include "engine/ui/icon.h"
#include <optional>
#include <vector>

/// Something that a player can express in a match. Its kind and id form the key that decks and messages use, such as
/// "throw:throw_tomato".
struct Reaction {
    enum Kind {
        STICKER, ///< a picture over the player's yard
        THROW, ///< an object that flies to another seat
        ANIM, ///< a movement of the player's pawns
        PHRASE,
        EMOJI,
    };
    Kind kind = STICKER;
    std::string id;
    std::string label; ///< French
    Icon icon;
    bool is_owned = true;
    std::string unlock_hint = {}; ///< French

    std::string key() const;
    bool needs_target() const { return kind == THROW; }
    /// Returns "sticker", "throw", "anim", "phrase" or "emoji".
    std::string_view kind_id() const;
    /// In French.
    const char* kind_name() const;
};

/// All reactions of the game.
struct ReactionCatalog {
    /// Returns nothing for an unknown key.
    static std::optional<Reaction> resolve(std::string_view key);
    /// Sorted by kind: stickers, throws, moves, phrases, emoji.
    static std::vector<Reaction> all_entries();
};
