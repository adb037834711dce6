#pragma once
#include "engine/scene/node.h"
#include "game/ludo/rules/board_config.h"
#include "game/shared/goods/looks.h"
#include "game/talk/reactions/board/sticker_effect.h"
#include <map>

/// The player's stickers: which he has, which he shows first, and all that are shown over yards during a match.
class StickerManager : public Node {
public:
    using Category = StickerDefinition::Category;
    static constexpr double COOLDOWN_SEC = 1.2;

    // What he has
    const StickerDefinition* get_definition(std::string_view id) const { return StickerCatalog::shared().find(id); }
    bool is_owned(std::string_view id) const;
    /// The one that he has shown or chosen last, else the first that is his; "" without one.
    std::string get_equipped_id(Category category) const;
    /// False for one that is not his, or of another category.
    bool equip(Category category, const std::string& id);
    Signal<> equipped_changed;
    /// The chosen one first, then his, then all others.
    std::vector<const StickerDefinition*> get_tray_entries(Category category = Category::PROVOCATION) const;

    // In a match
    /// Shows it to all. Online it is seen once the back end has passed it on.
    bool try_send(const std::string& id);
    bool can_trigger_provocation() const;
    /// Takes away what is shown there.
    void clear_seat(int seat);

private:
    void ready() override;
    void _keep_what_is_his(const Json& view);
    void _save() const;
    void _take(int seat, const std::string& id);
    void _show(int seat, const StickerDefinition& sticker);

    std::map<Category, std::string> _equipped;
    std::int64_t _sent_at_ms = -1'000'000;
    std::array<Weak<StickerEffect>, BoardConfig::PLAYER_COUNT> _shown; ///< by seat
};
