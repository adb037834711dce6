#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/control.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/hud/dice/dice_pool_ledger.h"

/// Shows the turn's dice in a ring around the selected pawn. The player slides to a die and releases, or releases first
/// and then taps a die.
class DicePieMenu : public Control, public Closable {
public:
    static constexpr float RADIUS_FRACTION = 0.21f; ///< of the shorter side of the screen
    static constexpr float RADIUS_MIN_DP = 76, RADIUS_MAX_DP = 96;
    // Shares of the radius
    static constexpr float BRANCH_DIAMETER_RATIO = 0.5f, DEAD_ZONE_RATIO = 0.33f, OUTER_LIMIT_RATIO = 1.85f;
    static constexpr double REJECT_FLASH_SECONDS = 0.22;

    DicePieMenu();
    void close() override;

    /// Returns the offset from the middle to a branch. The first branch is above the middle, the others follow
    /// clockwise.
    static Vec2 branch_offset(int index, int branch_count, float radius);
    /// Returns the branch in the direction of `delta`, or -1 near the middle.
    static int branch_index_at(Vec2 delta, int branch_count, float dead_zone);
    static float radius_for_viewport(Vec2 size);

private:
    struct Branch {
        int id;
        bool used, playable;
        Vec2 position;
    };

    void ready() override;
    void _open(int pawn_id, Vec2 place, bool is_held);
    void _rebuild();
    bool _on_input(const InputEvent& event);
    void _choose(int branch);
    void draw(Canvas& canvas) override;
    float _radius() const;

    DicePoolLedger _ledger;
    int _active_pawn_id = -1;
    Ids _playable_ids;
    Vec2 _center{0};
    std::vector<Branch> _branches;
    int _hovered = -1, _refused = -1; ///< indices of branches, -1 for none
    bool _is_continuous = false; ///< the pointer that opened the menu is still down
    Timer _flash;
};
