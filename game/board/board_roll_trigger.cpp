#include "game/board/board_roll_trigger.h"
#include "engine/scene/tree.h"
#include "game/match/turn_manager.h"
#include <glm/geometric.hpp>

void BoardRollTrigger::enter()
{
    tree().input().listen(*this, Input::REST, [this](const InputEvent& event) { return _on_input(event); });
}

bool BoardRollTrigger::_on_input(const InputEvent& event)
{
    if (tree().input().starts("roll_dice", event)) {
        _try_roll();
        return true;
    }
    const bool is_own = _press && _press->finger == event.finger;
    const bool has_strayed = is_own && glm::distance(event.position, _press->place) > CLICK_MOVE_TOLERANCE_PX;
    switch (event.kind) {
    case InputEvent::Kind::PRESS:
        // A second finger makes it a gesture.
        _press = {};
        if (event.is_tap_down() && service<TurnManager>().can_local_player_roll())
            _press = {event.finger, event.position};
        break;
    case InputEvent::Kind::MOVE:
        if (has_strayed && event.is_touch())
            _press = {};
        break;
    case InputEvent::Kind::RELEASE:
        if (!is_own)
            break;
        _press = {};
        if (!event.is_cancelled && !has_strayed)
            _try_roll();
        break;
    default:
        break;
    }
    return false;
}

void BoardRollTrigger::_try_roll()
{
    auto& turns = service<TurnManager>();
    if (turns.can_local_player_roll())
        turns.request_roll();
}
