#pragma once
#include "engine/scene/input.h"
#include "engine/ui/control.h"
#include "game/table/runner/board/runner_board_view.h"

/// Lets the player drag a die onto the board to place a mine.
class RunnerMineHand : public Control {
public:
    static constexpr float MINE_DRAG_THRESHOLD = 18;

    RunnerMineHand(RunnerController& race, RunnerBoardView& view);

    // The phases of a press on a die
    void press(int die, const InputEvent& event);
    void move(const InputEvent& event);
    void release(const InputEvent& event);
    /// Cancels the drag. The die isn't used.
    void cancel();

    /// -1 for none.
    int carried_die() const { return _is_carrying ? _press_die : -1; }
    Signal<> carrying_changed;
    Signal<> no_room; ///< there is no free cell for a mine
    /// Emitted when the die is dropped, with the die and the ring cell, or -1 if there is no free cell.
    Signal<int, int> dropped;

private:
    void ready() override;
    void _aim(const InputEvent& event);
    void _draw_mine(Canvas& canvas) const;

    RunnerController& _race;
    RunnerBoardView& _view;
    Control& _ghost;
    int _press_die = -1;
    Vec2 _press_pos{0};
    bool _is_carrying = false;
    int _cell = -1;
};
