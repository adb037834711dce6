/*
 * Runs the dice part of a turn: a request goes to the server in an online match, or is rolled here
 * and handed to _turn, whose answer decides whether the turn passes, waits for another roll or
 * looks for a move. Rolls are queued for display, while the state of the turn changes at once.
 */
#include "game/ludo/match/turns/turn_manager.h"

// Stricter than request_roll(), which checks neither the queue nor, offline, who holds the seat.
bool TurnManager::can_local_player_roll() const
{
    return _board && !runner_active && _is_waiting_for_roll() && !_queue.is_busy() && _is_local_person(_turn.seat);
}

void TurnManager::request_roll()
{
    if (!_board || runner_active || !_is_waiting_for_roll())
        return;
    if (online) {
        if (_setup.is_local_seat(_turn.seat))
            _server().send_roll(_online_deferral_requested());
        return;
    }
    _change_state(TurnState::ROLLING);
    // _board is tested again because it may be gone after the state change.
    if (_board)
        _roll();
}

void TurnManager::_roll()
{
    const DieValues roll = _dice->roll(int(_rules.dice_count));
    const TurnStep next = _turn.take_roll(roll, _rules);
    if (next == TurnStep::PASS) {
        _queue.enqueue(RollEvent{_turn.seat, roll, DICE_ROLL_ANIMATION_WAIT_SECONDS});
        _events.turn_busted.emit(_turn.seat);
        _end_turn_or_await_validation();
        return;
    }
    _note_dice();
    _queue.enqueue(RollEvent{_turn.seat, roll, DICE_ROLL_ANIMATION_WAIT_SECONDS});
    if (next == TurnStep::ROLL) {
        _events.dice_pool_changed.emit(_turn.seat, _turn.pool);
        _change_state(TurnState::WAITING_FOR_REROLL);
        return;
    }
    _change_state(TurnState::CHECKING_MOVES);
    _check_moves();
}

/// Remembers new dice of the turn, and new values of old ones.
void TurnManager::_note_dice()
{
    // Dice are matched by id, so a rerolled die replaces its old value, and a die that has left
    // the pool keeps its entry.
    for (const Die& die : _turn.pool) {
        if (Die* found = std::ranges::find(_turn_dice, die.id, &Die::id); found != _turn_dice.end())
            *found = die;
        else
            _turn_dice.add(die);
    }
}

void TurnManager::_check_moves()
{
    if (!_board)
        return;
    if (_has_playable_die()) {
        _events.dice_pool_changed.emit(_turn.seat, _turn.pool);
        _change_state(TurnState::WAITING_FOR_SELECTION);
        _enter_selection();
        return;
    }
    if (_hold_for_rescue())
        return;
    _events.no_legal_move.emit(_turn.seat);
    if (!_start_bonus_roll())
        _end_turn_or_await_validation();
}

bool TurnManager::_has_playable_die() const
{
    return _board && _turn.can_move(_board->all_pawns, _rules);
}

bool TurnManager::_start_bonus_roll()
{
    if (!_board || _state == TurnState::GAME_OVER || !_turn.take_bonus_roll(_board->all_pawns))
        return false;
    _clear_selection();
    _clear_offer();
    // From here on undo_moves_from() refuses the moves made before the bonus roll: with 3 moves in
    // the journal, indexes 0 to 2.
    if (_journal)
        _journal_floor = _journal->size();
    _events.dice_pool_changed.emit(_turn.seat, _turn.pool);
    _change_state(TurnState::WAITING_FOR_REROLL);
    _send_validation_view();
    return true;
}
