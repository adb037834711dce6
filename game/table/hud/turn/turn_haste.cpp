#include "game/table/hud/turn/turn_haste.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/match_tips.h"
#include "game/table/board/input_order.h"

/// True if nobody at this device can do anything but watch.
bool TurnHaste::_is_computer_shown() const
{
    const auto& turns = service<TurnManager>();
    return !turns.runner_active && turns.state() != TurnState::GAME_OVER && service<GameSetup>().is_ai(_shown_seat);
}

void TurnHaste::ready()
{
    constexpr int AFTER_ALL = input_order::PACE - 1, BEFORE_TIPS = 1;
    // A tap beside a tip only closes the tip.
    tree().input().listen(
        *this, Input::FIRST,
        [this](const InputEvent& event) {
            const auto* tips = find_service<MatchTips>();
            if (event.is_tap_down())
                _is_for_tip = tips && tips->lower_edge() > 0;
            return false;
        },
        BEFORE_TIPS);
    const auto listen = [this](const InputEvent& event) {
        if (_taps.feed(event, [this] { return _is_computer_shown() && !_is_for_tip; })) {
            _is_rushed = std::exchange(_is_brisk, true);
            _follow();
        }
        return false;
    };
    tree().input().listen(*this, Input::REST, listen, AFTER_ALL);
    auto& events = service<GameEvents>();
    events.game_started.connect(this, [this] {
        _is_brisk = _has_waited = false;
        _follow();
    });
    events.victory.connect(this, [this] {
        _is_brisk = _is_rushed = false;
        _apply(1);
    });
    events.turn_state_changed.connect(this, &TurnHaste::_follow);
    events.presentation_busy_changed.connect(this, &TurnHaste::_follow);
    events.seat_handed_to_ai.connect(this, &TurnHaste::_follow);
    events.seat_reclaimed_from_ai.connect(this, &TurnHaste::_follow);
    _waiting_timer.timeout.connect(this, [this] {
        _has_waited = true;
        player_waits.emit();
    });
}

void TurnHaste::leave()
{
    _apply(1);
}

/// The match may be ahead of the board, so the shown seat only changes once the board has caught up.
void TurnHaste::_follow()
{
    constexpr double LONG = 4;
    const auto& turns = service<TurnManager>();
    if (!turns.is_presenting())
        _shown_seat = turns.active_player();
    const bool watches = _is_computer_shown();
    _is_rushed &= watches;
    if (!watches || _is_brisk || _has_waited)
        _waiting_timer.stop();
    else if (!_waiting_timer.is_running())
        _waiting_timer.start(LONG);
    _apply(watches ? _pace() : 1);
}

double TurnHaste::_pace() const
{
    constexpr double PAUSE = 4, ROLL = 1.9, MOVE = 1.3, RUSHED = 3;
    const auto& turns = service<TurnManager>();
    if (!_is_brisk)
        return 1;
    if (!turns.is_presenting())
        return PAUSE;
    return _is_rushed ? RUSHED : turns.is_presenting_motion() ? MOVE : ROLL;
}

/// Other code may have changed the time scale meanwhile, so it is only set if the pace has changed.
void TurnHaste::_apply(double pace)
{
    if (std::exchange(_applied_pace, pace) != pace)
        tree().time_scale = pace;
}
