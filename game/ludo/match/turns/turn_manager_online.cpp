#include "engine/scene/tree.h"
#include "game/ludo/match/turns/turn_manager.h"

// Online, the server decides. Its messages go through the same steps as a match on this device. None of their values
// are trusted without a check.

MatchServer& TurnManager::_server()
{
    static MatchServer no_server;
    auto* server = find_service<MatchServer>();
    return server ? *server : no_server;
}

/// True if the player of this device plays the seat.
bool TurnManager::_is_own_seat(int seat) const
{
    return !_setup.spectating && _setup.is_local_seat(seat);
}

/// Returns those of the seats that are in play, without duplicates.
Seats TurnManager::_seats_in_play(const auto& seats) const
{
    Seats playing;
    for (const int seat : seats)
        if (_board->active_players.contains(seat) && !playing.contains(seat))
            playing.add(seat);
    return playing;
}

/// Limits the value of a die to one that no pawn can play, so that products and sums with it can't overflow.
static int _limited(int die_value)
{
    return std::clamp(die_value, 0, BoardConfig::FINISH_PROGRESS + 1);
}

/// Replaces the whole pool, which the server sends each time.
void TurnManager::_take_pool(const Json& payload)
{
    _turn.pool.clear();
    for (const Json& die : list_in(payload, "dicePool"))
        _turn.pool.add({int32_in(die, "id"), _limited(int32_in(die, "value")), bool_in(die, "boosted")});
    _note_dice();
}

void TurnManager::apply_server_roll(const Json& payload)
{
    if (!_board)
        return;
    _abandon_local_turn();
    const auto face = [&](std::string_view key) { return std::clamp(int32_in(payload, key), 0, 6); };
    const std::string next_state = text_in(payload, "nextState");
    const bool is_double_six = bool_in(payload, "isDouble");
    _take_pool(payload);
    _clear_selection();
    _change_state(TurnState::ROLLING);
    _queue.enqueue(RollEvent{_turn.seat, {face("a"), face("b")}, DICE_ROLL_ANIMATION_WAIT_SECONDS});
    if (is_double_six && next_state == "TURN_ENDED")
        _events.turn_busted.emit(_turn.seat);
    else
        _turn.double_six_active |= is_double_six;
    _events.dice_pool_changed.emit(_turn.seat, _turn.pool);
    if (next_state == "TURN_ENDED" && !is_double_six)
        _events.no_legal_move.emit(_turn.seat);
    if (next_state == "WAITING_FOR_SELECTION")
        _choose_again(payload);
    else
        _change_state(next_state == "WAITING_FOR_REROLL" ? TurnState::WAITING_FOR_REROLL : TurnState::TURN_ENDING);
    apply_server_turn_timer(int32_in(payload, "turnTimerSec"), int32_in(payload, "strikes"));
}

/// Returns the dice of a move that the server has applied. These are several only if they were combined into one move.
static DicePool _dice_of_move(const Json& payload)
{
    const std::vector<int> ids = ints_in(payload, "dieIds");
    const std::vector<int> values = ints_in(payload, "dieValues");
    const bool is_combined = bool_in(payload, "wasCombined") && values.size() == ids.size();
    const std::size_t count = std::min(is_combined ? ids.size() : 1, std::min(ids.size(), values.size()));
    DicePool dice;
    for (std::size_t i = 0; i < count; i++)
        dice.add({ids[i], _limited(values[i])});
    return dice;
}

void TurnManager::apply_server_move(const Json& payload)
{
    Pawn* pawn = _board ? _board->get_pawn_by_id(int32_in(payload, "pawnId", -1)) : nullptr;
    if (!pawn || _state == TurnState::GAME_OVER)
        return;
    if (_online_batch_sent && _echo_matches_next_local_move(payload)) {
        _confirm_echoed_move(payload);
        return;
    }
    _abandon_local_turn();
    _awaiting_server_move = false;
    const DicePool dice = _dice_of_move(payload);
    if (dice.empty() || !_board)
        return;
    _server_landing = list_in(payload, "freestyle");
    _play_pawn(*pawn, dice);
    if (_pending_die_ids.empty() || pawn->id != _direct_move_pawn_id)
        _direct_move_pawn_id = -1;
    if (text_in(payload, "nextState") == "WAITING_FOR_SELECTION")
        _choose_again(payload);
    apply_server_turn_timer(int32_in(payload, "turnTimerSec"), int32_in(payload, "strikes"));
}

/// Lets the current seat choose a pawn and a die. The choices are sent to the server one by one, unless the whole turn
/// is played on this device first.
void TurnManager::_choose_again(const Json& payload)
{
    const bool is_deferred = bool_in(payload, "deferred") && int32_in(payload, "turnTimerSec") > 0
        && _setup.is_local_seat(_turn.seat) && _setup.allows_move_validation();
    if (is_deferred)
        _begin_online_journal();
    _change_state(TurnState::WAITING_FOR_SELECTION);
    if (bool_in(payload, "held") && _board)
        _events.freestyle_stuck.emit(_turn.seat);
    _enter_selection();
}

void TurnManager::apply_server_turn_changed(int previous_player, int next_player, int turn_timer_sec, int strikes)
{
    if (!_board || !_board->active_players.contains(next_player))
        return;
    _abandon_local_turn();
    // If the previous player has left without rolling, WAITING_FOR_ROLL would otherwise not be announced again.
    _change_state(TurnState::TURN_ENDING);
    if (!_board)
        return;
    _turn.begin(_turn.seat);
    _turn_dice.clear();
    _clear_offer();
    _clear_selection();
    _auto_play_suppressed = _item_in_flight = _item_question = _portal_question = false;
    _turn.seat = next_player;
    _events.turn_ended.emit(BoardConfig::is_seat(previous_player) ? previous_player : -1, next_player);
    _change_state(TurnState::WAITING_FOR_ROLL);
    apply_server_turn_timer(turn_timer_sec, strikes);
}

void TurnManager::apply_server_turn_timer(int deadline_sec, int strikes)
{
    if (!_board)
        return;
    if (deadline_sec > 0)
        _events.turn_timer_started.emit(deadline_sec);
    _events.turn_penalty_changed.emit(strikes);
}

void TurnManager::apply_server_player_left(int seat)
{
    if (!_board || runner_active || _state == TurnState::GAME_OVER)
        return;
    _ranking.remaining_players.remove(seat);
    if (_ranking.remaining_players.size() < 2)
        return; // the match is over
    _abandon_local_turn(true); // the planned moves may depend on the pawns that are removed
    if (!_board)
        return;
    const PawnList withdrawn = withdraw_pawns(seat, _board->all_pawns);
    for (const Pawn& pawn : withdrawn)
        _queue.enqueue(CaptiveReleaseEvent{pawn});
    if (withdrawn.empty() || _state != TurnState::WAITING_FOR_SELECTION || _awaiting_server_move)
        return;
    _clear_offer();
    _clear_selection();
    _enter_selection();
}

void TurnManager::apply_server_game_over(const Seats& ranking)
{
    if (!_board)
        return;
    _abandon_local_turn();
    if (_board)
        _announce_server_result(_seats_in_play(ranking));
}

Task<> TurnManager::_announce_server_result(Seats ranking)
{
    _ranking.finish_order = ranking;
    _change_state(TurnState::GAME_OVER);
    if (!co_await all_shown())
        co_return;
    if (!ranking.empty()) {
        _events.player_finished_ranked.emit(ranking[0], 1);
        _events.victory.emit(ranking[0]);
    }
    if (_board)
        _announce_end(ranking);
}

void TurnManager::apply_server_reject(std::string_view reason, int op, int)
{
    // Mistakes in the turn itself, which the player can correct. All other refusals mean that the turn came too late.
    static constexpr std::string_view BATCH_CONTENT_REJECTIONS[] = {"malformed_payload", "empty_batch",
        "too_many_moves", "unknown_die_id", "invalid_pawn", "illegal_move", "move_after_turn_end", "incomplete_turn"};
    if (_item_in_flight && (MatchIntents::is_item_intent(op) || reason.starts_with("item_"))) {
        _item_in_flight = false;
        _events.freestyle_state_changed.emit();
    }
    if (op == MatchIntents::INTENT_VALIDATE_TURN && _online_batch_sent)
        _abandon_local_turn(std::ranges::find(BATCH_CONTENT_REJECTIONS, reason) != std::end(BATCH_CONTENT_REJECTIONS));
    if (op == MatchIntents::INTENT_SELECT && _awaiting_server_move) {
        _clear_offer();
        _clear_selection();
        _auto_play_suppressed = true; // a forced move would only be refused again
        _enter_selection();
    }
}

bool TurnManager::_online_deferral_requested() const
{
    return merge_interchangeable_pawns && preferences.validate_moves_enabled && _setup.allows_move_validation();
}

void TurnManager::_begin_online_journal()
{
    if (!_board)
        return;
    _journal.emplace();
    _auto_play_suppressed = false;
    _validation_ui_announced = true;
    _send_validation_view();
}

void TurnManager::_send_validation_batch()
{
    _online_batch_sent = true;
    _server().send_validate_turn(_journal->to_intent_moves());
    _send_validation_view();
}

/// True if the server has applied exactly the next move that was played on this device.
bool TurnManager::_echo_matches_next_local_move(const Json& payload) const
{
    if (_journal->is_empty())
        return false;
    const MoveRecord& move = (*_journal)[0].move;
    const Json& result = dictionary_in(payload, "result");
    return int32_in(payload, "pawnId", -1) == move.pawn_id
        && std::ranges::equal(ints_in(payload, "dieIds"), move.die_ids)
        && int32_in(result, "newState", -1) == int(move.new_state)
        && int32_in(result, "newProgress", -1) == move.new_progress
        && int32_in(result, "capturedPawnId", -1) == (move.captured_ids.empty() ? -1 : move.captured_ids[0]);
}

void TurnManager::_confirm_echoed_move(const Json& payload)
{
    _journal->pop_first().announce(_events);
    _events.turn_penalty_changed.emit(int32_in(payload, "strikes"));
    if (!_journal)
        return; // the match was left
    if (_journal->is_empty())
        _finish_online_batch();
    else
        _send_validation_view();
}

void TurnManager::_finish_online_batch()
{
    _journal.reset();
    _online_batch_sent = false;
    _change_state(TurnState::TURN_ENDING);
    _close_validation_view();
    _events.turn_validated.emit(_turn.seat);
}

/// Undoes the moves that the server has not confirmed. With `reopen_input`, the player plays them again.
void TurnManager::_abandon_local_turn(bool reopen_input)
{
    if (!_journal)
        return;
    _online_batch_sent = false;
    _rewind_to(0);
    _journal.reset();
    if (!_board)
        return;
    if (!reopen_input) {
        _clear_offer();
        _close_validation_view();
        return;
    }
    _change_state(TurnState::WAITING_FOR_SELECTION);
    _begin_online_journal();
    _auto_play_suppressed = true;
    _enter_selection();
}

void TurnManager::apply_server_caught_up(int deadline_sec, int strikes)
{
    if (!_board || runner_active)
        return;
    _queue.catch_up(_board->all_pawns);
    _ask_again();
    if (deadline_sec > 0)
        apply_server_turn_timer(deadline_sec, strikes);
}

void TurnManager::restore_live_state(const Json& live)
{
    if (!_board)
        return;
    _take_pool(live);
    _turn.locked_pawn_ids.clear();
    for (const int id : ints_in(live, "lockedPawnIds"))
        _turn.locked_pawn_ids.add(id);
    _turn.double_six_active = bool_in(live, "doubleSixActive");
    _turn.roll_chain_count = int32_in(live, "rollChainCount");
    if (live.contains("remainingPlayers"))
        _ranking.remaining_players = _seats_in_play(ints_in(live, "remainingPlayers"));
    if (live.contains("finishOrder"))
        _ranking.finish_order = _seats_in_play(ints_in(live, "finishOrder"));
    _clear_selection();

    const std::string state = text_in(live, "turnState");
    _change_state(state == "WAITING_FOR_REROLL" ? TurnState::WAITING_FOR_REROLL
            : state == "WAITING_FOR_SELECTION"  ? TurnState::WAITING_FOR_SELECTION
            : state == "WAITING_FOR_ANSWER"     ? TurnState::TURN_ENDING
            : state == "GAME_OVER"              ? TurnState::GAME_OVER
                                                : TurnState::WAITING_FOR_ROLL);
    if (_state == TurnState::WAITING_FOR_SELECTION)
        _enter_selection();
    if (!_turn.pool.empty())
        _events.dice_pool_changed.emit(_turn.seat, _turn.pool);
    apply_server_turn_timer(int32_in(live, "turnTimerSec"), int32_in(live, "strikes"));
}
