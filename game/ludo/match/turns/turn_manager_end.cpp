/*
 * Decides what follows once a move has been carried out: another die, a bonus roll, the ranking of
 * a seat that has finished, or the next seat's turn. A finisher takes a detour through coroutines
 * that wait for the board before the turn goes on. A new win format is applied at once between
 * turns, or kept pending until the turn ends, where it can end the match instead of passing the
 * dice on.
 */
#include "game/ludo/match/turns/turn_manager.h"

void TurnManager::_follow_move()
{
    if (!_board || _sends_to_server())
        return; // the match was left, or the server decides what follows
    // The turn stands still here. _follow_after_answers() calls this method again once the flags
    // are cleared, so the checks below then work on the pawns as the answers left them.
    if (_item_question || _portal_question) {
        _follow_after_answers();
        return;
    }
    // No victory is looked for while moves are journalled: they can still be undone, so nobody may
    // be ranked yet.
    if (_journal) {
        if (_has_playable_die()) {
            _change_state(TurnState::WAITING_FOR_SELECTION);
            _enter_selection();
            _send_validation_view();
        } else if (!_start_bonus_roll())
            _await_validation();
        return;
    }
    const int finisher = RuleEngine::check_victory(_board->all_pawns, _ranking.remaining_players);
    if (finisher >= 0)
        _follow_finisher(finisher);
    else
        _continue_turn();
}

void TurnManager::_continue_turn()
{
    if (_has_playable_die()) {
        _change_state(TurnState::WAITING_FOR_SELECTION);
        _enter_selection();
    } else if (!_start_bonus_roll())
        _end_turn();
}

Task<> TurnManager::_follow_finisher(int seat)
{
    // True also stands for a match that was left, so the turn goes on only if the match is still
    // running.
    const bool is_over = co_await _resolve_finisher(seat);
    if (!is_over)
        _continue_turn();
}

/// Returns true if the match is over or was left in the meantime.
Task<bool> TurnManager::_resolve_finisher(int seat)
{
    // Ranking comes first because the place is read from the length of the finish order: with one
    // seat ranked before, this one gets place 2.
    const FinishVerdict verdict = _ranking.rank(seat, _rules);
    const int place = _ranking.finish_order.size();
    if (_freestyle) {
        _emit_freestyle(_freestyle->seat_finished(seat), false);
        _freestyle->set_active_seats(_ranking.remaining_players);
    }
    _events.player_finished_ranked.emit(seat, place);
    if (!_board)
        co_return true;

    const PawnList released = release_hostages_of_finisher(seat, _board->all_pawns, _rules);
    if (!released.empty())
        _events.captives_released.emit(seat, released);
    for (const Pawn& pawn : released)
        _queue.enqueue(CaptiveReleaseEvent{pawn});
    // Set before the wait, so that request_win_format_change() already refuses while the last
    // motions are being shown.
    if (verdict.game_over)
        _change_state(TurnState::GAME_OVER);
    if (!co_await all_shown())
        co_return true;
    if (place == 1)
        _events.victory.emit(seat);
    if (verdict.game_over && _board)
        _announce_end(verdict.ranking);
    co_return verdict.game_over || !_board;
}

void TurnManager::_announce_end(const Seats& ranking)
{
    _clear_offer(); // the pawn that moved last may still be marked as the chosen one
    const int* local =
        std::ranges::find_if(ranking, [this](int seat) { return _setup.counts_for_local_profile(seat); });
    // The ranking runs from first to last, so this is the best place of a local profile: for {2,
    // 0, 1, 3} with seat 0 local, the index is 1 and the placement 2. It is -1 if no ranked seat
    // counts.
    const int local_seat_placement = local == ranking.end() ? -1 : int(local - ranking.begin()) + 1;
    _events.match_context_ended.emit(
        ranking, local_seat_placement, _local_tally.pawns_lost, _local_tally.captures, _local_tally.turns);
    _events.game_over.emit(ranking);
}

void TurnManager::_end_turn()
{
    if (!_board)
        return;
    // If the new format ends the match, _conclude() has taken over and no further turn may begin.
    if (_pending_win_format >= 0 && _apply_pending_win_format())
        return;
    const int previous_player = _turn.seat;
    _turn.begin(previous_player);
    _turn_dice.clear();
    _clear_selection();
    _journal_floor = 0;
    if (_freestyle)
        _emit_freestyle(_freestyle->end_turn(previous_player), false);
    if (!_board)
        return;
    // The seat changes before begin_turn(), because _emit_freestyle() reports boosted dice with
    // the seat and pool of `_turn`.
    _turn.seat = _ranking.next_after(previous_player, _board->active_players);
    if (_freestyle)
        _emit_freestyle(_freestyle->begin_turn(_turn.seat), false);
    if (!_board)
        return;
    // Taken after the items have acted and before `turn_ended` is emitted, so its listeners
    // already find the start of the new turn here.
    _turn_start = {_turn.seat, _ranking, _board->all_pawns};
    _refresh_validation_scope();
    _events.turn_ended.emit(previous_player, _turn.seat);
    _change_state(TurnState::WAITING_FOR_ROLL);
}

RequestAnswer TurnManager::request_win_format_change(int format)
{
    if (online || !_board || _state == TurnState::GAME_OVER || format < int(WinFormat::FIRST_TO_FINISH)
        || format > int(WinFormat::FULL_RANKING))
        return RequestAnswer::REFUSED;
    // Choosing the current format again withdraws a change that is still pending.
    if (format == int(_rules.win_format)) {
        if (std::exchange(_pending_win_format, -1) >= 0)
            _events.win_format_change_pending.emit(-1);
        return RequestAnswer::UNCHANGED;
    }
    _pending_win_format = format;
    if (can_apply_win_format_now()) {
        _apply_pending_win_format();
        return RequestAnswer::APPLIED;
    }
    _events.win_format_change_pending.emit(format);
    return RequestAnswer::PENDING;
}

bool TurnManager::can_apply_win_format_now() const
{
    // A journalled move also forbids the change, even if the turn is waiting for a bonus roll.
    return _state == TurnState::WAITING_FOR_ROLL && !_queue.is_busy() && (!_journal || _journal->is_empty());
}

/// Returns true if the new format ends the match.
bool TurnManager::_apply_pending_win_format()
{
    // Cleared before any signal goes out, so a listener that asks for the pending format gets -1.
    const int format = std::exchange(_pending_win_format, -1);
    _events.win_format_change_pending.emit(-1);
    _rules.win_format = WinFormat(format);
    _setup.set_win_mode(GameSetup::WinMode(format));
    _events.match_rules_changed.emit(_rules);
    // While no seat has finished, a new format has nothing to decide.
    if (_ranking.finish_order.empty())
        return false;
    const FinishVerdict verdict = RuleEngine::resolve_finish(_ranking.finish_order, _ranking.remaining_players, _rules);
    if (verdict.game_over)
        _conclude(verdict.ranking);
    return verdict.game_over;
}

// The ranking is passed by value, since the caller's verdict is gone by the time the wait ends.
Task<> TurnManager::_conclude(Seats ranking)
{
    _change_state(TurnState::GAME_OVER);
    if (co_await all_shown())
        _announce_end(ranking);
}
