#include "game/ludo/match/turns/turn_manager.h"

// Using a variant's items: when they may be used, and when only they can save a turn.

/// Returns the result for a request that the server has yet to answer. Until then, no other item can be used.
ItemResult TurnManager::_await_item_answer()
{
    _events.freestyle_state_changed.emit();
    return {.ok = true, .pending = true};
}

/// Returns why no item at all can be used now, or an empty text if some can.
std::string_view TurnManager::_why_no_item(bool by_ai) const
{
    if (!_freestyle || !_board)
        return "no_freestyle";
    if ((!by_ai && _setup.is_ai(_turn.seat)) || (online && !_is_own_seat(_turn.seat)))
        return "not_your_turn";
    const bool is_busy = _queue.is_busy() || _awaiting_server_move || _item_in_flight;
    return is_busy || item_turn().phase.empty() ? "wrong_phase" : "";
}

std::string TurnManager::freestyle_check_activation(int slot, bool by_ai) const
{
    const std::string_view reason = _why_no_item(by_ai);
    return reason.empty() ? _freestyle->check_activation(item_turn(), slot) : std::string(reason);
}

std::vector<int> TurnManager::freestyle_targets(int slot) const
{
    return _freestyle && _board ? _freestyle->targets_for(item_turn(), slot) : std::vector<int>();
}

std::vector<int> TurnManager::freestyle_hot_cells(int slot) const
{
    return _freestyle && _board ? _freestyle->hot_cells(item_turn(), slot) : std::vector<int>();
}

std::vector<int> TurnManager::freestyle_portal_partner_cells(int slot, int first_cell) const
{
    return _freestyle && _board ? _freestyle->portal_partner_cells(item_turn(), slot, first_cell) : std::vector<int>();
}

Json TurnManager::freestyle_preview(int slot, int target) const
{
    return _freestyle && _board ? _freestyle->preview(item_turn(), slot, target) : Json::object();
}

ItemResult TurnManager::freestyle_activate(int slot, int target, bool by_ai, int second_target)
{
    if (const std::string reason = freestyle_check_activation(slot, by_ai); !reason.empty())
        return {.reason = reason};
    if (online) {
        _item_in_flight = true;
        _server().send_item_activate(slot, target, second_target);
        return _await_item_answer();
    }
    const ItemResult result = _freestyle->activate(item_turn(), slot, target, second_target, _turn.pool);
    if (!result.ok)
        return result;
    _emit_freestyle(result.events, false);
    if (_state == TurnState::WAITING_FOR_SELECTION)
        _choose_after_item();
    return result;
}

/// Starts the selection again, since an item may have made moves possible or impossible.
void TurnManager::_choose_after_item()
{
    _auto_play_suppressed = true;
    _clear_offer();
    clear_active_pawn();
    if (_has_playable_die())
        _enter_selection();
    else if (!_hold_for_rescue()) {
        _events.no_legal_move.emit(_turn.seat);
        _end_turn_or_await_validation();
    }
}

int TurnManager::freestyle_movable_mine_cell(bool by_ai) const
{
    const std::string_view reason = _why_no_item(by_ai);
    const bool can_move = reason.empty() && _freestyle->check_mine_move(item_turn()).empty();
    return can_move ? _freestyle->fresh_mine_cell : -1;
}

std::vector<int> TurnManager::freestyle_mine_move_targets() const
{
    return freestyle_movable_mine_cell() >= 0 ? _freestyle->mine_move_targets(item_turn()) : std::vector<int>();
}

ItemResult TurnManager::freestyle_move_mine(int target)
{
    if (freestyle_movable_mine_cell() < 0)
        return {.reason = "no_fresh_mine"};
    if (online) {
        _item_in_flight = true;
        _server().send_mine_move(target);
        return _await_item_answer();
    }
    const ItemResult result = _freestyle->move_mine(item_turn(), target);
    if (result.ok)
        _emit_freestyle(result.events, false);
    return result;
}

// When no die can move a pawn

bool TurnManager::is_freestyle_stuck() const
{
    return _freestyle && _state == TurnState::WAITING_FOR_SELECTION && !_has_playable_die();
}

std::vector<int> TurnManager::freestyle_rescue_slots() const
{
    return is_freestyle_stuck() && _board ? _freestyle->rescue_slots(item_turn()) : std::vector<int>();
}

/// Keeps the turn open if an item could make a move possible. Returns false if none could.
bool TurnManager::_hold_for_rescue()
{
    if (!_freestyle || !_board || _freestyle->rescue_slots(_item_turn(FreestyleSession::PHASE_SELECTION)).empty())
        return false;
    _events.dice_pool_changed.emit(_turn.seat, _turn.pool);
    _change_state(TurnState::WAITING_FOR_SELECTION);
    _events.freestyle_stuck.emit(_turn.seat);
    _enter_selection();
    return true;
}

bool TurnManager::freestyle_pass_turn(bool by_ai)
{
    if (!is_freestyle_stuck() || (!by_ai && _setup.is_ai(_turn.seat)))
        return false;
    if (online) {
        if (!_is_own_seat(_turn.seat) || std::exchange(_item_in_flight, true))
            return false;
        _server().send_pass();
        return true;
    }
    _events.no_legal_move.emit(_turn.seat);
    _end_turn_or_await_validation();
    return true;
}
