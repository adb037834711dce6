/*
 * Lets taps speed up time while the computer is playing. Recognised taps reach _hurry(), which
 * raises the tree's time scale, and _calm_down() puts it back after a victory, once a person can
 * act again, or when this node leaves.
 */
#include "game/hud/turn/turn_haste.h"
#include "engine/scene/tree.h"
#include "game/board/input_order.h"

/// Nobody at this device can do anything but watch.
static bool _is_computer_at_it()
{
    const auto& turns = service<TurnManager>();
    return turns.state() != TurnState::GAME_OVER && service<GameSetup>().is_ai(turns.active_player());
}

void TurnHaste::ready()
{
    constexpr int AFTER_ALL = input_order::PACE - 1;
    const auto listen = [this](const InputEvent& event) {
        if (_taps.feed(event, _is_computer_at_it))
            _hurry();
        return false;
    };
    tree().input().listen(*this, Input::REST, listen, AFTER_ALL);
    auto& events = service<GameEvents>();
    events.victory.connect(this, &TurnHaste::_calm_down);
    const auto follow = [this] {
        // Both must hold: when the turn passes to a person, the computer's last move is still
        // presented at the raised pace.
        if (!_is_computer_at_it() && !service<TurnManager>().is_presenting())
            _calm_down();
    };
    events.turn_state_changed.connect(this, follow);
    events.presentation_busy_changed.connect(this, follow);
    events.seat_reclaimed_from_ai.connect(this, follow);
}

void TurnHaste::leave()
{
    // The time scale belongs to the tree and would stay raised after this node is gone.
    _calm_down();
}

void TurnHaste::_hurry()
{
    // The pace goes from 1 to 2 to 3 and so on, but not beyond MOST.
    _pace = std::min(_pace + 1, MOST);
    tree().time_scale = _pace;
}

/// Others may have slowed the time meanwhile: only what was hurried is put back.
void TurnHaste::_calm_down()
{
    if (std::exchange(_pace, 1.0) != 1)
        tree().time_scale = 1;
}
