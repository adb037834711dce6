/*
 * Leads a turn from the request for a roll to the choice of a move, another roll or its end.
 * Online, the request goes to the server and nothing is rolled here. Otherwise the dice go into
 * the pool, and the check for legal moves decides what follows. A bonus roll that was earned is
 * kept as a flag until it is redeemed or refused.
 */
#include "game/match/turns/turn_manager.h"

bool TurnManager::can_local_player_roll() const
{
    return _board && _is_waiting_for_roll() && !_queue.is_busy() && _is_local_person(_active_player);
}

void TurnManager::request_roll()
{
    if (!_board || runner_active || !_is_waiting_for_roll())
        return;
    if (online) {
        if (_setup.is_local_seat(_active_player))
            _server().send_roll(_asks_for_deferral());
        return;
    }
    _change_state(TurnState::ROLLING);
    // Asked again, in case the change of state took the board away.
    if (_board)
        _roll();
}

void TurnManager::_roll()
{
    _roll_chain_count++;
    const DieValues roll = _dice->roll(int(_rules.dice_count));
    // The dice of a roll that busts never enter the pool, and those from earlier rolls are lost
    // too. The roll is still queued, so that it can be shown.
    if (RuleEngine::busts_roll_chain(roll, _roll_chain_count, _rules)) {
        _dice_pool.clear();
        _bonus_roll_earned = false;
        _queue.enqueue(RollEvent{_active_player, roll, DICE_ROLL_ANIMATION_WAIT_SECONDS});
        _events.turn_busted.emit(_active_player);
        _end_turn_or_await_validation();
        return;
    }
    for (const int value : roll)
        _dice_pool.add({_next_dice_id++, value});
    _note_dice();
    _queue.enqueue(RollEvent{_active_player, roll, DICE_ROLL_ANIMATION_WAIT_SECONDS});
    // Only ever switched on here: a later roll without two sixes doesn't take it back.
    _double_six_active_this_turn |= roll == DieValues{6, 6};

    const bool grants_reroll = RuleEngine::grants_reroll(roll, _rules);
    // The rules give another roll either after the move or at once. At once, the dice stay in the
    // pool and the next roll joins them: two dice become four.
    _bonus_roll_earned = grants_reroll && _rules.rerolls_after_move();
    if (grants_reroll && !_bonus_roll_earned) {
        _events.dice_pool_changed.emit(_active_player, _dice_pool);
        _change_state(TurnState::WAITING_FOR_REROLL);
        return;
    }
    _change_state(TurnState::CHECKING_MOVES);
    _check_moves();
}

/// Remembers new dice of the turn, and new values of old ones.
void TurnManager::_note_dice()
{
    for (const Die& die : _dice_pool) {
        if (Die* known = std::ranges::find(_turn_dice, die.id, &Die::id); known != _turn_dice.end())
            *known = die;
        else
            _turn_dice.add(die);
    }
}

void TurnManager::_check_moves()
{
    if (!_board)
        return;
    if (_has_playable_die()) {
        _events.dice_pool_changed.emit(_active_player, _dice_pool);
        _change_state(TurnState::WAITING_FOR_SELECTION);
        _enter_selection();
        return;
    }
    if (_hold_for_rescue())
        return;
    // A bonus roll is tried before the turn ends, so a roll without a legal move doesn't cost the
    // player the one he earned.
    _events.no_legal_move.emit(_active_player);
    if (!_start_bonus_roll())
        _end_turn_or_await_validation();
}

bool TurnManager::_has_playable_die() const
{
    return _board
        && RuleEngine::has_any_legal_move(_active_player, _board->all_pawns, _dice_pool.values(), _locked_pawn_ids,
            _double_six_active_this_turn, _rules);
}

bool TurnManager::_start_bonus_roll()
{
    // The flag is cleared before the other conditions are looked at, so a bonus that is refused is
    // gone as well.
    if (!std::exchange(_bonus_roll_earned, false) || !_board || _state == TurnState::GAME_OVER
        || !_ranking.remaining_players.contains(_active_player)
        || RuleEngine::has_player_won(_active_player, _board->all_pawns))
        return false;
    _dice_pool.clear();
    _clear_selection();
    _clear_offer();
    // Raises the floor to the moves made so far: with three entries it becomes 3, and those lie
    // before the new roll.
    if (_journal)
        _journal_floor = _journal->size();
    _events.dice_pool_changed.emit(_active_player, _dice_pool);
    _change_state(TurnState::WAITING_FOR_REROLL);
    _send_validation_view();
    return true;
}
