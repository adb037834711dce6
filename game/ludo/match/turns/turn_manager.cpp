/*
 * Runs the turns of a match. setup() connects a board and a presenter, then one of the start
 * methods leads to _start_turn_loop(), which fixes the rules, ranks seats that have already
 * finished, chooses the first player and announces the match. State changes go out through
 * GameEvents, whose requests to undo or validate come back in. Tasks that wait across frames must
 * check that their match is still the current one, because leaving or restarting ends it.
 */
#include "game/ludo/match/turns/turn_manager.h"
#include "engine/base/log.h"
#include "engine/scene/tree.h"

TurnManager::TurnManager() : _events(service<GameEvents>()), _setup(service<GameSetup>()), _queue(_events, preferences)
{
}

void TurnManager::ready()
{
    _events.presentation_busy_changed.connect(this, &TurnManager::_on_presentation_busy_changed);
    _events.pawn_captured.connect(this, &TurnManager::_on_pawn_captured);
    _events.turn_ended.connect(this, &TurnManager::_on_turn_ended);
    _events.undo_requested.connect(this, &TurnManager::undo_last_move);
    _events.validation_requested.connect(this, &TurnManager::validate_turn);
}

void TurnManager::setup(DiceSystem& dice, BoardModel& board, MatchPresenter* presenter)
{
    _dice = dice;
    _board = board;
    _presenter = presenter;
    _freestyle.reset(); // a race has none
    _has_begun = false;
    // Disconnecting first keeps a board that is set up again from calling the handler twice. The
    // comparison inside ignores a board that leaves after another has taken its place.
    board.leaving.disconnect(this);
    board.leaving.connect(this, [this, &board] {
        if (_board == &board)
            _leave_match();
    });
    if (presenter) {
        presenter->pawn_activated.connect(this, &TurnManager::set_active_pawn);
        presenter->pawn_deactivated.connect(this, &TurnManager::_on_pawn_deactivated);
        presenter->pawn_click_rejected.connect(this, &TurnManager::_report_refusal);
    }
    _queue.setup(presenter);
    // Must come after _board is assigned, since _change_state() does nothing without a board. The
    // state now says that a roll is awaited although no match runs yet, which is why _has_begun
    // exists.
    _change_state(TurnState::WAITING_FOR_ROLL);
}

/// Ends all tasks that wait for something in the previous match.
void TurnManager::_end_waits()
{
    // Ends the matches before the signal, so that a task woken by it finds that its match is no
    // longer current and stops.
    _matches.end_all();
    _question_answered.emit();
}

void TurnManager::_leave_match()
{
    _end_waits();
    _journal.reset();
    _online_batch_sent = false;
    _ai_takeover_pending = false;
    // No signal: the views and computer players of this match are leaving, too.
    _state = TurnState::GAME_OVER;
    _queue.reset();
    // From here on the start methods, _change_state() and can_save() treat the match as gone.
    _board = nullptr;
}

void TurnManager::start_new_game()
{
    if (!_board)
        return;
    // Comes first because the turn loop ranks the seats by where the pawns stand and takes a
    // snapshot of them.
    _board->reset_all_to_yard();
    _start_turn_loop(_board->active_players[0], {}, _setup.rules, true);
}

void TurnManager::start_from_scenario(int active_player)
{
    _start_turn_loop(active_player, {}, _setup.rules);
}

void TurnManager::start_from_save(int active_player, const RankingSnapshot& ranking, const MatchRules& saved_rules)
{
    // Uses the rules from the file and not those of the setup, which are brought into line when
    // the loop starts.
    _start_turn_loop(active_player, ranking.finish_order, saved_rules);
}

/// Ranks the seats that have already finished, first those in `known_order`; all others play. Returns whether the match
/// is over: saved games and positions entered by hand may leave nobody to play, and then no move would end it.
FinishVerdict TurnManager::_rank_finished_seats(const Seats& known_order)
{
    FinishVerdict verdict;
    _ranking = {_board->active_players, {}};
    const auto rank = [&](int seat) {
        // The pawns decide: a seat in the saved order that has not really finished is ignored. The
        // check of the remaining players keeps the second pass from ranking a seat again. If the
        // saved order is {2} and seats 0 and 2 have finished, 2 is ranked first, then 0, unless
        // the match is over after 2.
        if (verdict.game_over || !_ranking.remaining_players.contains(seat)
            || !RuleEngine::has_player_won(seat, _board->all_pawns))
            return;
        verdict = _ranking.rank(seat, _rules);
    };
    std::ranges::for_each(known_order, rank);
    std::ranges::for_each(_board->active_players, rank);
    return verdict;
}

void TurnManager::_start_turn_loop(int starting_player, const Seats& finish_order, const MatchRules& rules, bool is_new)
{
    if (!_board)
        return; // the match was left while it was being set up
    _end_waits();
    _has_begun = true;
    if (online && !_setup.spectating)
        if (!_server().consume_energy())
            log_warning("TurnManager: énergie insuffisante pour l'entrée en ligne (siège {}) — la partie démarre quand "
                        "même (pas de netcode d'annulation de match).",
                _setup.local_seat);
    // Online matches use the Tamo rules whatever the caller passed. Elsewhere the win format is
    // copied to the setup, so that _announce_start() reports the one in force.
    _rules = online ? MatchRules::tamo() : rules.duplicate_rules();
    if (!online)
        _setup.set_win_mode(GameSetup::WinMode(_rules.win_format));

    // Needs _rules from above, because they decide when a ranking ends the match.
    const FinishVerdict verdict = _rank_finished_seats(finish_order);
    const Seats& playing = _ranking.remaining_players;
    // A saved or entered starting player may have finished already. If 1 should start but only 0
    // and 2 still play, the turn goes to 0.
    _turn = {.seat = playing.contains(starting_player) ? starting_player : playing[0]};
    _turn_start = {_turn.seat, _ranking, _board->all_pawns};

    _journal_floor = 0;
    _ai_takeover_pending = false;
    _turn_dice.clear();
    // Listeners hear -1 only if a change was waiting, which tells them that it was dropped.
    if (std::exchange(_pending_win_format, -1) >= 0)
        _events.win_format_change_pending.emit(-1);
    _clear_selection();
    _setup_freestyle(is_new);
    _refresh_validation_scope();
    _queue.reset();
    // Emits nothing on the first start after setup(), which has already set this state. It does
    // when a finished match is restarted on the same board.
    _change_state(TurnState::WAITING_FOR_ROLL);
    _announce_start();
    // Concluding comes after the announcement, so listeners get the start of the match before its
    // end.
    if (verdict.game_over && !online)
        _conclude(verdict.ranking);
}

void TurnManager::_announce_start()
{
    if (!_board)
        return;
    _local_tally = {};
    Seats local_seats;
    Seats ai_seats;
    // The two lists are filled independently, and a seat that fits neither test, such as a remote
    // player's, is in neither.
    for (const int seat : _board->active_players) {
        if (_setup.counts_for_local_profile(seat))
            local_seats.add(seat);
        if (_setup.is_ai(seat))
            ai_seats.add(seat);
    }
    _events.match_context_started.emit(_setup.mode, _setup.win_mode(), _setup.player_count, local_seats, ai_seats);
    _events.game_started.emit(_turn.seat);
}

bool TurnManager::can_save() const
{
    // _state alone is not enough: after setup() it already awaits a roll, but there is no turn to
    // save until _has_begun is set.
    return _board && _has_begun && _state != TurnState::GAME_OVER && !online && !is_freestyle();
}

void TurnManager::_change_state(TurnState state)
{
    if (state == _state || !_board)
        return;
    // The new state is stored before the signal, so a listener that asks for the state gets the
    // new one.
    const TurnState old = std::exchange(_state, state);
    _events.turn_state_changed.emit(old, state);
}

Task<bool> TurnManager::all_shown()
{
    if (!_board)
        co_return false;
    // Remembers the match before the first wait. The signal reports changes in both directions, so
    // the queue is asked again each time, and false tells the caller to stop because its match has
    // ended.
    const auto match = _matches.now();
    while (_queue.is_busy()) {
        co_await _events.presentation_busy_changed;
        if (!match.is_current())
            co_return false;
    }
    co_return true;
}

void TurnManager::_on_presentation_busy_changed()
{
    _send_validation_view();
    // A change of the win format that had to wait is tried again whenever the board becomes busy
    // or idle; -1 means that none is waiting.
    if (_pending_win_format >= 0 && can_apply_win_format_now())
        _apply_pending_win_format();
}

void TurnManager::_on_pawn_captured(const Pawn& victim, const Pawn& captor)
{
    // Each test adds 1 or 0. If both pawns belong to seats counted for the local profile, one
    // capture raises both numbers.
    _local_tally.captures += _setup.counts_for_local_profile(captor.player);
    _local_tally.pawns_lost += _setup.counts_for_local_profile(victim.player);
}

void TurnManager::_on_turn_ended(int previous_player)
{
    _local_tally.turns += _setup.counts_for_local_profile(previous_player);
}

bool TurnManager::_is_waiting_for_roll() const
{
    return _has_begun && (_state == TurnState::WAITING_FOR_ROLL || _state == TurnState::WAITING_FOR_REROLL);
}

bool TurnManager::_is_local_person(int seat) const
{
    // Online, only a seat of this device counts. Otherwise all people share the device, so each
    // seat not played by the computer does.
    return online ? _setup.is_local_seat(seat) : !_setup.is_ai(seat);
}
