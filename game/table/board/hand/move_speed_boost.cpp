/*
 * Raises the speed factor by one step per tap while pawns move, and sends `move_speed_changed`
 * when it differs. It falls back to 1 once nothing is being presented, on a dice roll, at the
 * start of a game and on leaving the tree.
 */
#include "game/table/board/hand/move_speed_boost.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/input_order.h"

void MoveSpeedBoost::ready()
{
    auto& events = service<GameEvents>();
    events.presentation_busy_changed.connect(this, [this] {
        if (!service<TurnManager>().is_presenting())
            reset();
    });
    events.dice_rolled.connect(this, &MoveSpeedBoost::reset);
    events.game_started.connect(this, [this] {
        _taps.cancel();
        reset();
    });
    const auto may_start = [this] {
        // A press that stops a spinning camera is not meant as a tap for speed.
        return service<TurnManager>().is_presenting_motion() && !(camera_rig && camera_rig->is_press_catching_spin());
    };
    const auto listen = [this, may_start](const InputEvent& event) {
        if (board_tuning.move_tap_boost_enabled && _taps.feed(event, may_start))
            register_tap();
        return false;
    };
    tree().input().listen(*this, Input::REST, listen, input_order::PACE);
}

void MoveSpeedBoost::leave()
{
    reset();
}

void MoveSpeedBoost::register_tap()
{
    if (!board_tuning.move_tap_boost_enabled)
        return;
    const double step = std::max(board_tuning.move_tap_boost_step, 0.0);
    // With a step of 0.5 and a maximum of 2, taps give 1.5, 2 and then no more.
    _set_speed_scale(std::min(_speed_scale + step, std::max(board_tuning.move_tap_boost_max, 1.0)));
}

void MoveSpeedBoost::_set_speed_scale(double scale)
{
    if (std::abs(scale - _speed_scale) < 1e-6)
        return;
    _speed_scale = scale;
    service<GameEvents>().move_speed_changed.emit(scale);
}
