/*
 * Decides whether a turn gets a journal, reports its progress to the interface and ends it by
 * undoing or confirming. The presence of _journal is the switch: without it a turn ends directly,
 * with it the turn stops in WAITING_FOR_VALIDATION. Each entry holds the pawns, dice and locked
 * pawns from before its move, so undoing puts a stored position back instead of computing a move
 * in reverse.
 */
#include "game/ludo/match/turns/turn_manager.h"

// If the player's settings ask for it, a turn is played in a journal: each move is shown at once, but only counts when
// the player confirms the turn, and can be undone until then.

void TurnManager::_refresh_validation_scope()
{
    if (!_board)
        return;
    _auto_play_suppressed = false;
    const bool applies = !online && !_freestyle && !_setup.is_ai(_turn.seat) && merge_interchangeable_pawns
        && preferences.validate_moves_enabled && _setup.allows_move_validation();
    _journal.reset();
    _online_batch_sent = false;
    if (applies)
        _journal.emplace();
    // The view is also sent once when validation stops applying, so that an interface opened for
    // an earlier turn is closed.
    if (applies || _validation_ui_announced) {
        _validation_ui_announced = applies;
        _events.turn_validation_changed.emit(_turn.seat, validation_view());
    }
}

ValidationView TurnManager::validation_view() const
{
    if (!_journal)
        return {};
    return {true, _journal->size(), can_undo(), _state == TurnState::WAITING_FOR_VALIDATION, can_validate()};
}

void TurnManager::_send_validation_view()
{
    if (_journal)
        _events.turn_validation_changed.emit(_turn.seat, validation_view());
}

void TurnManager::_close_validation_view()
{
    // The exchange makes a second call silent.
    if (std::exchange(_validation_ui_announced, false))
        _events.turn_validation_changed.emit(_turn.seat, ValidationView());
}

void TurnManager::_end_turn_or_await_validation()
{
    if (!_journal) {
        _end_turn();
        return;
    }
    if (!_turn.pool.empty())
        _events.dice_pool_changed.emit(_turn.seat, _turn.pool);
    _await_validation();
}

void TurnManager::_await_validation()
{
    _clear_selection();
    _clear_offer();
    _change_state(TurnState::WAITING_FOR_VALIDATION);
    _send_validation_view();
}

// Waits for the queue to be idle, so that no move is taken back while it is still being shown.
bool TurnManager::can_undo() const
{
    return has_moved_since_roll() && !_queue.is_busy() && !_ai_takeover_pending && !_online_batch_sent
        && (_state == TurnState::WAITING_FOR_SELECTION || _state == TurnState::WAITING_FOR_VALIDATION);
}

bool TurnManager::can_validate() const
{
    return _journal && _state == TurnState::WAITING_FOR_VALIDATION && !_queue.is_busy() && !_ai_takeover_pending
        && !_online_batch_sent;
}

bool TurnManager::undo_last_move()
{
    if (!can_undo())
        return false;
    // Copied, because the cut on the next line removes the entry from the journal.
    const JournalEntry entry = _journal->last();
    _journal->cut(_journal->size() - 1);
    // The record compares the entry with the pawns as they stand, so it must be made before they
    // are overwritten.
    const UndoRecord record = entry.undo_from(_board->all_pawns);
    _board->all_pawns = entry.pawns;
    _turn.pool = entry.pool;
    _turn.locked_pawn_ids = entry.locked;
    // Also ends any selection loop, without which _enter_selection() below would return at once.
    _clear_selection();
    _auto_play_suppressed = true;
    _change_state(TurnState::WAITING_FOR_SELECTION);
    _events.dice_pool_changed.emit(_turn.seat, _turn.pool);
    _queue.enqueue(UndoEvent{record.changes, record});
    _enter_selection();
    _send_validation_view();
    return true;
}

bool TurnManager::undo_moves_from(int from_index)
{
    if (!can_undo() || from_index < _journal_floor || from_index >= _journal->size())
        return false;
    if (from_index == _journal->size() - 1)
        return undo_last_move();
    _rewind_to(from_index);
    // The events sent while rewinding may have ended the match; the moves were still undone, hence
    // true.
    if (!_board)
        return true;
    _journal->cut(from_index);
    _auto_play_suppressed = true;
    _change_state(TurnState::WAITING_FOR_SELECTION);
    _enter_selection();
    _send_validation_view();
    return true;
}

/// Restores the pawns, dice and locked pawns from before that move. The caller then removes the moves from the journal.
/// Returns false if there is no such move.
bool TurnManager::_rewind_to(int index)
{
    if (index < 0 || index >= _journal->size())
        return false;
    PawnList& pawns = _board->all_pawns;
    const JournalEntry& first = (*_journal)[index];
    // The first event moves every pawn straight to its place; the others only report the moves that were undone.
    std::vector<PawnChange> changes = TurnJournal::diff_pawns(pawns, first.pawns);
    std::vector<UndoEvent> undone;
    // Goes from the newest move to the oldest, since each record needs the pawns as they were just
    // after its move. With 3 moves and index 1, move 2 takes all the changes, move 1 gets an empty
    // list, and the pawns end up as before move 1.
    for (int i = _journal->size() - 1; i >= index; i--) {
        undone.push_back({std::exchange(changes, {}), (*_journal)[i].undo_from(pawns)});
        pawns = (*_journal)[i].pawns;
    }
    _turn.pool = first.pool;
    _turn.locked_pawn_ids = first.locked;
    _clear_selection();
    _events.dice_pool_changed.emit(_turn.seat, _turn.pool);
    for (UndoEvent& event : undone)
        _queue.enqueue(std::move(event));
    return true;
}

// Lists the earlier places a pawn can be sent back to, each with the index to give to
// undo_moves_from(). The walk stops at the first move of another pawn. If entries 2 and 3 took a
// pawn from 5 to 8 to 12, it returns 8 with index 3, then 5 with index 2.
std::vector<UndoReturn> TurnManager::get_undo_returns(int pawn_id) const
{
    std::vector<UndoReturn> returns;
    const Pawn* pawn = can_undo() && !_setup.is_ai(_turn.seat) ? _board->get_pawn_by_id(pawn_id) : nullptr;
    if (!pawn)
        return returns;
    std::vector<std::pair<PawnState, int>> places{{pawn->state, pawn->progress}};
    for (int i = _journal->size() - 1; i >= _journal_floor && (*_journal)[i].move.pawn_id == pawn_id; i--) {
        const Pawn& before = *(*_journal)[i].pawns.find(pawn_id);
        const std::pair place{before.state, before.progress};
        // The current place is in the list from the start and is never offered. For a place
        // visited twice the later move is kept, which undoes less.
        if (std::ranges::find(places, place) != places.end())
            continue;
        places.push_back(place);
        returns.push_back({before.state, before.progress, i});
    }
    return returns;
}

bool TurnManager::validate_turn()
{
    if (!can_validate())
        return false;
    if (online)
        _send_validation_batch();
    else
        _commit();
    return true;
}

void TurnManager::_commit()
{
    // Taken out first, so that listeners called below already find a turn without a journal.
    const TurnJournal journal = *std::exchange(_journal, std::nullopt);
    _validation_ui_announced = false;
    _change_state(TurnState::TURN_ENDING);
    _events.turn_validation_changed.emit(_turn.seat, ValidationView());
    journal.announce_all(_events);
    _events.turn_validated.emit(_turn.seat);
    if (!_board)
        return;
    // Victory is checked only here, after the moves have been announced, because they did not
    // count before.
    const int finisher = RuleEngine::check_victory(_board->all_pawns, _ranking.remaining_players);
    if (finisher >= 0)
        _follow_finisher(finisher);
    else
        _end_turn();
}
