#include "game/table/board/board_roll_trigger.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/input_order.h"

bool is_board_covered(Tree& tree)
{
    constexpr Vec2 CORNER{1, 1};
    const auto* interface = tree.find_service<Interface>();
    return interface && interface->is_covered(CORNER);
}

void BoardRollTrigger::ready()
{
    const auto listen = [this](const InputEvent& event) { return _on_input(event); };
    tree().input().listen(*this, Input::REST, listen, input_order::ROLL);
    // If a player taps twice on a button that confirms the turn or closes a dialog, the second tap must not roll.
    const auto expect_second_tap = [this] { _watched_at = _tapped_at = _now(); };
    service<GameEvents>().validation_requested.connect(this, expect_second_tap);
    tree().input().listen(*this, Input::FIRST, [this, expect_second_tap](const InputEvent& event) {
        if (event.is_tap_down() && is_board_covered(tree()))
            expect_second_tap();
        return false;
    });
}

double BoardRollTrigger::_now() const
{
    return double(tree().clock().microseconds()) / 1e6;
}

/// Returns false for a press that only stopped the moving camera.
bool BoardRollTrigger::_may_roll()
{
    const bool is_hurrying = _is_hurrying();
    return !is_hurrying && service<TurnManager>().can_local_player_roll()
        && !(camera_rig && camera_rig->is_press_catching_spin());
}

/// Players who tap to speed up the others' moves don't notice at once that it is their turn.
bool BoardRollTrigger::_is_hurrying()
{
    const auto& turns = service<TurnManager>();
    const double now = _now();
    if (turns.is_presenting() || service<GameSetup>().is_ai(turns.active_player()))
        _watched_at = _tapped_at = now;
    const bool is_hurrying = now - _tapped_at < GRACE && now - _watched_at < LONGEST_GRACE;
    _tapped_at = is_hurrying ? now : _tapped_at;
    return is_hurrying;
}

bool BoardRollTrigger::_on_input(const InputEvent& event)
{
    if (tree().input().starts("roll_dice", event) && !is_board_covered(tree())) {
        _try_roll();
        return true;
    }
    if (_taps.feed(event, [this] { return _may_roll(); }))
        _try_roll();
    return false;
}

void BoardRollTrigger::_try_roll()
{
    auto& turns = service<TurnManager>();
    if (turns.can_local_player_roll())
        turns.request_roll();
}
