#pragma once
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/table/arsenal/hud/aim_layer.h"
#include "game/table/arsenal/hud/hint_pill.h"
#include "game/table/arsenal/hud/item_bag.h"
#include "game/table/arsenal/hud/target_overlay.h"
#include "game/table/board/hand/net_tap_detector.h"

class PlayerHUD;
class TurnManager;

/// Returns the dice before and after a turbo, as in "2 + 5  →  4 + 10".
std::string turbo_text(const TurnManager& turns, int slot);

/// Lets the player choose where to use an item, by dragging it there or by touching a target and confirming. A mine
/// that was placed in the same turn can be moved in the same way.
///
/// Contains no rules: `TurnManager` knows which targets are possible and uses the item.
class ItemTargeting : public Node {
public:
    enum Mode { NONE, DRAG, TAP };
    /// The parts of the display that are used here.
    struct Tools {
        ArsenalTargetOverlay& overlay;
        AimLayer& aim;
        HintPill& hint;
        ItemBag& bag;
        const PlayerHUD& player_hud;
    };

    explicit ItemTargeting(const Tools& tools);

    /// A callback that shows a preview of the item on the board, or returns false if there is none. A target of -1
    /// removes the preview.
    std::function<bool(ItemId, int)> ghost_3d;

    bool begin_targeting(int slot, Mode mode);
    bool begin_mine_move(Mode mode);
    void drag_to(Vec2 point, bool is_touch = false);
    void drop();
    void cancel_targeting();
    /// Handles a tap in `TAP` mode.
    void touch(Vec2 point);

    // Portals, which are placed in two steps
    /// Returns false if there is no possible cell for the second portal.
    bool set_portal_first(int cell);
    void portal_back();
    int portal_first_cell() const { return _first_portal; }

    Mode mode() const { return _mode; }
    /// -1 if the player aims with no item or moves a mine.
    int slot() const { return _slot; }
    /// What to do next with the item; empty if the player aims with none.
    std::string guidance() const;
    /// Cancels if the item can no longer be used.
    void check_again();

    Signal<> changed;

private:
    void ready() override;
    bool _on_press(const InputEvent& event);
    bool _on_board(const InputEvent& event);
    bool _is_on_fresh_mine(Vec2 point);

    const ArsenalSession& _session() const;
    bool _begin(int slot, Mode mode, const ItemDefinition& item, std::vector<int> targets);
    void _light();
    std::vector<int> _hot_cells() const;
    void _snap_to(int target);
    void _show_reverse(int pawn_id);
    void _use(int target);
    void _miss();
    void _buzz();

    // item_targeting_words.cpp
    HintPill::Hint _hint() const;
    std::string _snapped_text() const;
    std::string _reverse_text() const;
    std::string_view _why_not(int cell) const;
    void _tell() { _tools.hint.tell(_hint()); }

    TurnManager& _turns;
    Tools _tools;

    Mode _mode = NONE;
    int _slot = -1;
    const ItemDefinition* _item = nullptr;
    std::vector<int> _targets;
    int _bad_cell = -1; ///< the cell under a dragged item that can't be used there, or -1
    int _first_portal = -1; ///< the cell of the first portal while the player chooses the second, or -1
    bool _is_mine_move = false;
    bool _is_over_dice = false; ///< an item without a target, such as a turbo, is held over the dice

    NetTapDetector _taps;
    std::optional<InputEvent> _mine_press; ///< on the mine that was placed this turn, until the finger is lifted
};
