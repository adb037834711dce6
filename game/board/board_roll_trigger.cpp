/*
 * Asks for a roll on the `roll_dice` action or on a tap. The action is consumed by returning true,
 * while taps are only watched and the event passes on.
 */
#include "game/board/board_roll_trigger.h"
#include "engine/scene/tree.h"
#include "game/board/input_order.h"
#include "game/match/turns/turn_manager.h"

void BoardRollTrigger::ready()
{
    const auto listen = [this](const InputEvent& event) { return _on_input(event); };
    tree().input().listen(*this, Input::REST, listen, input_order::ROLL);
}

/// A press that only stopped the camera asks for no roll.
bool BoardRollTrigger::_may_roll() const
{
    // Without a rig, the turn alone decides.
    return service<TurnManager>().can_local_player_roll() && !(camera_rig && camera_rig->is_press_catching_spin());
}

bool BoardRollTrigger::_on_input(const InputEvent& event)
{
    if (tree().input().starts("roll_dice", event)) {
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
    // The action comes here without passing `_may_roll()`, so the turn is checked again.
    if (turns.can_local_player_roll())
        turns.request_roll();
}
