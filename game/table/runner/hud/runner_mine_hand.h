#pragma once
#include "engine/scene/input.h"
#include "engine/ui/control.h"
#include "game/table/runner/board/runner_board_view.h"

/// Carries a die onto the board, where it is to become a mine.
class RunnerMineHand : public Control {
public:
    static constexpr float MINE_DRAG_THRESHOLD = 18;

    RunnerMineHand(RunnerController& race, RunnerBoardView& view);

    // A press on a die, from its beginning to its end
    void press(int die, const InputEvent& event);
    void move(const InputEvent& event);
    void let_go(const InputEvent& event);
    /// The die stays where it was.
    void drop_all();

    /// -1 for none.
    int carried_die() const { return _is_carrying ? _die : -1; }
    Signal<> carrying_changed;
    Signal<> no_room; ///< there is no cell for a mine
    /// It was let go: the die, and the ring cell it is for, -1 for none.
    Signal<int, int> dropped;

private:
    void ready() override;
    void _aim(const InputEvent& event);
    void _draw_mine(Canvas& canvas) const;

    RunnerController& _race;
    RunnerBoardView& _view;
    Control& _ghost;
    int _die = -1;
    Vec2 _start{0};
    bool _is_carrying = false;
    int _cell = -1;
};
