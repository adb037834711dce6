/*
 * Turns a person's seat over to the computer during a match and gives it back on request. Both
 * directions record the change in _setup first, and a seat that is not on turn then needs only a
 * signal. For the seat on turn, _take_over settles the journal and restarts the selection, either
 * at once or after the queued events have been shown.
 */
#include "game/ludo/match/turns/turn_manager.h"

Seats TurnManager::get_ai_handoff_candidates() const
{
    Seats seats;
    if (online || runner_active || _setup.mode == GameSetup::ONLINE || _setup.spectating || !_board
        || _state == TurnState::GAME_OVER)
        return seats;
    for (const int seat : _board->active_players)
        if (_ranking.remaining_players.contains(seat) && !_setup.is_ai(seat))
            seats.add(seat);
    return seats;
}

RequestAnswer TurnManager::hand_seat_to_ai(int seat, AiDifficulty difficulty)
{
    if (!can_hand_seat_to_ai(seat) || difficulty < AiDifficulty::RANDOM || difficulty > AiDifficulty::HEURISTIC)
        return RequestAnswer::REFUSED;
    _setup.hand_seat_to_ai(seat, difficulty);
    if (seat != _turn.seat) {
        _events.seat_handed_to_ai.emit(seat, difficulty);
        return RequestAnswer::APPLIED;
    }
    if (_queue.is_busy()) {
        // Until _take_over clears this flag, get_ai_reclaim_candidates leaves the seat out.
        _ai_takeover_pending = true;
        _send_validation_view();
        _take_over_when_idle(seat, difficulty);
        return RequestAnswer::PENDING;
    }
    _take_over(seat, difficulty);
    return RequestAnswer::APPLIED;
}

Task<> TurnManager::_take_over_when_idle(int seat, AiDifficulty difficulty)
{
    if (co_await all_shown())
        _take_over(seat, difficulty);
}

void TurnManager::_take_over(int seat, AiDifficulty difficulty)
{
    // Evaluated afresh at each use, because settling the journal or answering for the player can
    // end the turn or the match.
    const auto is_playing = [&] { return _state != TurnState::GAME_OVER && seat == _turn.seat; };
    _ai_takeover_pending = false;
    if (is_playing()) {
        _auto_play_suppressed = false;
        if (_journal)
            _dissolve_journal();
        if (is_playing())
            _restart_selection();
        _answer_for_player();
    }
    _events.seat_handed_to_ai.emit(seat, difficulty);
    // Old and new state are the same here: the signal tells listeners that the same state now has
    // a different player behind it.
    if (is_playing())
        _events.turn_state_changed.emit(_state, _state);
}

/// Undoes the moves of the turn that can still be undone and makes the others final: the computer never confirms.
void TurnManager::_dissolve_journal()
{
    // With a floor of 1 and three moves in the journal, the last two are rewound and the first is
    // announced as final.
    const int floor = std::min(_journal_floor, _journal->size());
    const bool has_rewound = _rewind_to(floor);
    if (!_board)
        return;
    if (!has_rewound && _state == TurnState::WAITING_FOR_VALIDATION) {
        _commit();
        return;
    }
    _journal->cut(floor);
    // The journal is taken out of _journal before its signals go out, so handlers already find the
    // turn without one.
    const TurnJournal journal = *std::exchange(_journal, std::nullopt);
    journal.announce_all(_events);
    _journal_floor = 0;
    _close_validation_view();
    if (has_rewound)
        _change_state(TurnState::WAITING_FOR_SELECTION);
}

void TurnManager::_restart_selection()
{
    _clear_selection();
    if (_state != TurnState::WAITING_FOR_SELECTION)
        return;
    _clear_offer();
    _enter_selection();
}

Seats TurnManager::get_ai_reclaim_candidates() const
{
    Seats seats;
    if (online || _setup.mode == GameSetup::ONLINE || _setup.spectating || !_board || _state == TurnState::GAME_OVER
        || !_setup.can_reclaim_handed_seats())
        return seats;
    // A seat whose takeover is still waiting is skipped, since _take_over would run later without
    // noticing the reclaim.
    for (const int seat : _board->active_players)
        if (_ranking.remaining_players.contains(seat) && _setup.is_seat_handed_to_ai(seat) && _setup.is_ai(seat)
            && !(_ai_takeover_pending && seat == _turn.seat))
            seats.add(seat);
    return seats;
}

RequestAnswer TurnManager::reclaim_seat_from_ai(int seat)
{
    if (!can_reclaim_seat(seat))
        return RequestAnswer::REFUSED;
    _setup.reclaim_seat(seat);
    if (seat == _turn.seat) {
        _auto_play_suppressed = false;
        _restart_selection();
    }
    _events.seat_reclaimed_from_ai.emit(seat);
    // The turn may be over already because of a forced move.
    if (seat == _turn.seat)
        _events.turn_state_changed.emit(_state, _state);
    return RequestAnswer::APPLIED;
}
