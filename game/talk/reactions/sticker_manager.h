#pragma once
#include "engine/scene/node.h"
#include "game/ludo/rules/board_config.h"
#include "game/shared/goods/looks.h"
#include "game/talk/reactions/board/sticker_effect.h"
#include <map>

/// The player's stickers: which ones they own, which one is equipped, and those shown over the yards during a match.
class StickerManager : public Node {
public:
    using Category = StickerDefinition::Category;
    static constexpr double PROVOCATION_COOLDOWN_SEC = 1.2; ///< between two stickers of the player

    // Owned stickers
    const StickerDefinition* get_definition(std::string_view id) const { return StickerCatalog::shared().find(id); }
    bool is_owned(std::string_view id) const;
    /// Returns the sticker that the player has shown or chosen last, or else the first owned one. Returns "" if there
    /// is none.
    std::string get_equipped_id(Category category) const;
    /// Returns false if the player doesn't own the sticker, or if it is of another category.
    bool equip(Category category, const std::string& id);
    Signal<> equipped_changed;
    /// The equipped one comes first, then other owned ones, then the rest.
    std::vector<const StickerDefinition*> get_tray_entries(Category category = Category::PROVOCATION) const;

    // In a match
    /// Shows a sticker to all players. Online, it appears when the back end has passed it on. Returns false if the
    /// player doesn't own the sticker or can't send one now.
    bool try_send(const std::string& id);
    bool can_trigger_provocation() const; ///< false during the cooldown
    /// Removes the sticker shown at the seat.
    void clear_seat(int seat);

private:
    void ready() override;
    void _keep_own_stickers(const Json& view);
    void _save() const;
    void _handle_sticker(int seat, const std::string& id);
    void _show(int seat, const StickerDefinition& sticker);

    std::map<Category, std::string> _equipped;
    std::int64_t _sent_at_ms = -1'000'000; ///< at first long ago, so that there is no cooldown
    std::array<Weak<StickerEffect>, BoardConfig::PLAYER_COUNT> _shown; ///< by seat
};
