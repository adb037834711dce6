/*
 * Turns the server's messages into changes of the mirrored session, the board's pawns, the pending
 * requests and the animations, then emits the signals that the display listens to. Where a message
 * changes the session, it does so before the signals, so that a listener already reads the new
 * race. A request leaves the pending list when the server answers it, or with all others when a
 * new cycle or a full state arrives.
 */
#include "game/ludo/rules/as_json.h"
#include "game/table/runner/controller/runner_controller.h"

// Messages from the server.

/// Returns false if no such request is pending.
bool RunnerController::_remove_request(const std::string& action)
{
    return std::erase_if(_pending, [&](const Request& request) { return request.action == action; }) > 0;
}

void RunnerController::_forget_requests()
{
    _pending.clear();
    _show.forget_requests();
}

void RunnerController::apply_server_cycle(const Json& message)
{
    _forget_requests();
    session.mirror_cycle(message, _received_ms(message));
    cycle_opened.emit(session.cycle, session.dice);
    state_changed.emit();
}

void RunnerController::apply_server_move(const Json& message)
{
    const RunnerMoveRecord move = runner_move_in(message);
    if (!board_manager || !BoardConfig::is_seat(move.seat))
        return;
    session.mirror_move(move, board_manager->all_pawns);
    if (move.seat == local_seat) {
        _remove_request(move.action);
        // The grant must be noted before the move is shown, because `show_move` uses that mark to
        // leave out a hop that has already been played.
        _show.note_answer(move.action, true);
    }
    if (pawn_by_id(move.pawn))
        _after_move(move);
}

void RunnerController::apply_server_state(const Json& message)
{
    const std::int64_t received = _received_ms(message);
    if (const Json& config = dictionary_in(message, "config"); !config.empty())
        session.config = RunnerSession::parse_config(config);
    const int cycle = session.cycle;
    session.restore_public(dictionary_in(message, "state"), received);
    _pending.clear();
    for (const Pawn& sent : pawns_in(message, "allPawns")) {
        Pawn* pawn = board_manager ? board_manager->get_pawn_by_id(sent.id) : nullptr;
        if (!pawn || (pawn->state == sent.state && pawn->progress == sent.progress))
            continue;
        // Only state and progress come from the message; id and owner stay those of the board's
        // pawn. Pawns that are unknown here or out of range are skipped, and the rest of the list
        // still applies.
        const Pawn moved{.id = pawn->id, .player = pawn->player, .state = sent.state, .progress = sent.progress};
        if (!BoardConfig::is_in_range(moved))
            continue;
        *pawn = moved;
        _show.place(moved);
    }
    // Within the same open cycle, the server will still answer the requests. Otherwise, only the pawns whose moves it
    // hasn't granted go back.
    if (phase() != RunnerSession::PHASE_OPEN || session.cycle != cycle)
        _show.forget_requests();
    // Emits once for each closed cycle, even if the state is sent again. With 2 as the last closed
    // cycle, a waiting state of cycle 3 emits since 3 > 2 and stores 3; the same state again
    // compares 3 > 3 and stays silent.
    if (phase() == RunnerSession::PHASE_WAITING && session.cycle > std::exchange(_last_closed_cycle, session.cycle))
        cycle_closed.emit(session.cycle);
    state_changed.emit();
}

void RunnerController::apply_server_reject(const std::string& reason, const std::string& action)
{
    _show.note_answer(action, false);
    // A refusal whose id is no longer pending is dropped, for example when a new cycle has already
    // cleared the list. One without an id is reported in any case.
    if (!_remove_request(action) && !action.empty())
        return;
    move_rejected.emit(reason);
    state_changed.emit();
}

void RunnerController::apply_server_mine(const Json& message)
{
    const RunnerMineRecord mine = runner_mine_in(message);
    if (!BoardConfig::is_seat(mine.seat))
        return;
    session.mirror_mine(mine);
    if (mine.seat == local_seat)
        _remove_request(mine.action);
    mine_placed.emit(mine);
    state_changed.emit();
}

void RunnerController::apply_server_wave(const Json& message)
{
    if (!board_manager)
        return;
    _show.forget_requests();
    _after_wave(session.mirror_wave(message, board_manager->all_pawns));
    state_changed.emit();
}

void RunnerController::apply_game_over(const Seats& ranking)
{
    _finish(ranking);
}
