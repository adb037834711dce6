/*
 * Plays the animations of each pawn from a queue of its own, so that one pawn's events follow each
 * other while different pawns move at the same time. The board may be ahead of the picture:
 * `shown` holds the place where the started animations leave a pawn, and once its queue is empty
 * and no request is shown ahead, the pawn is brought to its place on the board. A requested move
 * hops at once. Its answer either marks the hop as done, so that `show_move` leaves it out, or
 * sends the pawn back.
 */
#include "game/table/runner/controller/runner_pawn_show.h"
#include "engine/base/flow.h"
#include "game/table/board/hand/pawn_drag_controller.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/runner/controller/runner_controller.h"

static Pawn _placed(const Pawn& pawn, const RunnerPlace& place)
{
    return {.id = pawn.id, .player = pawn.player, .state = place.state, .progress = place.progress};
}

static RunnerPlace _place_of(const Pawn& pawn)
{
    return {pawn.state, pawn.progress};
}

void RunnerPawnShow::setup(BoardModel& board, MatchPresenter* presenter)
{
    _board = board;
    _presenter = presenter;
    // The pawns' places at the start count as shown, so the first animation knows where it begins.
    // Ids index `_pawns` directly and must lie between 0 and `PawnList::CAPACITY` - 1.
    for (const Pawn& pawn : board.all_pawns)
        _of(pawn.id).shown = _place_of(pawn);
}

// Queue

void RunnerPawnShow::_queue(int pawn_id, std::function<Task<>()> scene)
{
    if (!_presenter || !_board || !_board->get_pawn_by_id(pawn_id))
        return;
    _of(pawn_id).waiting.push_back(std::move(scene));
    // A running `_play` picks up the new scene by itself. Starting a second one would animate the
    // same pawn twice at the same time.
    if (!_of(pawn_id).is_playing)
        _play(pawn_id);
}

Task<> RunnerPawnShow::_play(int pawn_id)
{
    PawnScenes& pawn = _of(pawn_id);
    const Raised playing(pawn.is_playing);
    while (!pawn.waiting.empty()) {
        // The scene is taken out of the queue before it plays, so `catch_up` can clear the queue
        // and `_queue` can add to it during the animation.
        const auto scene = std::move(pawn.waiting.front());
        pawn.waiting.pop_front();
        const Task<> playing_scene = scene();
        co_await ended(playing_scene);
        // Both are weak references and may have gone while the animation was running.
        if (!_presenter || !_board)
            co_return;
        // While a request is shown ahead, the pawn stays on the requested cell, although the board
        // doesn't have it there yet. Returning it now would undo the hop before the server has
        // answered.
        if (pawn.waiting.empty() && pawn.ahead.empty())
            co_await _return(pawn_id);
    }
}

void RunnerPawnShow::catch_up()
{
    // A single waiting scene is still played. For a cleared queue, `_play` ends after the running
    // scene and returns the pawn to its place on the board; the signals of the skipped scenes are
    // not emitted.
    for (PawnScenes& pawn : _pawns)
        if (pawn.waiting.size() > 1)
            pawn.waiting.clear();
}

bool RunnerPawnShow::is_playing() const
{
    return std::ranges::any_of(_pawns, [](const PawnScenes& pawn) { return pawn.is_playing; });
}

/// Moves the pawn to its place on the board, unless it is already shown there.
Task<> RunnerPawnShow::_return(int pawn_id)
{
    const Pawn pawn = *_board->get_pawn_by_id(pawn_id);
    RunnerPlace& shown = _of(pawn_id).shown;
    if (shown == _place_of(pawn))
        co_return;
    // Built before `shown` is overwritten, because `shown` is a reference to the stored place and
    // the change needs the old one.
    const PawnChange change{_placed(pawn, shown), pawn};
    shown = _place_of(pawn);
    co_await _presenter->undo_move_visual({change}, pawn_id);
}

void RunnerPawnShow::place(const Pawn& pawn)
{
    // A pawn in motion is left alone, as `_play` compares it with the board when its queue runs
    // empty.
    if (!_presenter || is_playing(pawn.id))
        return;
    const RunnerPlace from = std::exchange(_of(pawn.id).shown, _place_of(pawn));
    _presenter->move_pawn_visual(
        {.pawn = ShownPawn(pawn), .old_state = from.state, .old_progress = from.progress, .animate = false});
}

// Before the server has answered

void RunnerPawnShow::go_ahead(const RunnerMove& move, const std::string& action)
{
    // A second move of the same pawn may depend on the result of the first.
    if (!_of(move.pawn).ahead.empty())
        return;
    // Set before the hop is queued. Otherwise `_play` could find no request at the end of the hop
    // and send the pawn back.
    _of(move.pawn).ahead = action;
    _queue(move.pawn, [this, move] { return _hop(move.pawn, {move.state, move.progress}, move.value, true); });
}

void RunnerPawnShow::note_answer(const std::string& action, bool is_granted)
{
    for (int id = 0; id < PawnList::CAPACITY; id++) {
        PawnScenes& pawn = _of(id);
        // An empty `ahead` means that no request is shown. Without the first check, an empty id
        // would match all those pawns.
        if (action.empty() || pawn.ahead != action)
            continue;
        pawn.ahead.clear();
        pawn.is_granted = is_granted;
        // The hop may have ended long ago, with no `_play` left to correct the pawn, so the way
        // back is queued as a scene of its own.
        if (!is_granted)
            _queue(id, [this, id] { return _return(id); });
    }
}

void RunnerPawnShow::forget_requests()
{
    // The id is passed as a copy, because `note_answer` clears `ahead` and then goes on comparing
    // the id with the other pawns.
    for (const PawnScenes& pawn : _pawns)
        note_answer(std::string(pawn.ahead), false);
}

// Animations

void RunnerPawnShow::show_move(const RunnerMoveRecord& move)
{
    // An unknown id must not reach `_of`, which indexes the array without a check.
    if (!_board || !_board->get_pawn_by_id(move.pawn))
        return;
    // The mark is taken when the move is queued, not when it plays, so that it can't be used again
    // for the pawn's next move.
    const bool has_hopped = std::exchange(_of(move.pawn).is_granted, false);
    _queue(move.pawn, [this, move, has_hopped] { return _show_move(move, has_hopped); });
}

void RunnerPawnShow::show_swallowed(const SwallowedPawn& pawn)
{
    _queue(pawn.pawn, [this, pawn] { return _show_swallowed(pawn); });
}

Vec3 RunnerPawnShow::_position(int seat, int pawn_id, const RunnerPlace& place) const
{
    // A board that isn't a `BoardManager` can't give world positions; the signals then carry the
    // origin.
    const auto* board = dynamic_cast<const BoardManager*>(_board.get());
    return board ? board->cell_world_position(_placed({.id = pawn_id, .player = seat}, place)) : Vec3(0);
}

/// `is_players` is true for a move that a player has chosen. The player may already have dragged the pawn there.
Task<> RunnerPawnShow::_hop(int pawn_id, RunnerPlace to, int steps, bool is_players)
{
    const auto* pawns = dynamic_cast<const PawnController*>(_presenter.get());
    const RunnerPlace from = std::exchange(_of(pawn_id).shown, to);
    co_await _presenter->move_pawn_visual({.pawn = ShownPawn(_placed(*_board->get_pawn_by_id(pawn_id), to)),
        .old_state = from.state,
        .old_progress = from.progress,
        .dice_value = steps,
        .direct = is_players && pawns && pawns->get_drag_controller().has_handoff(pawn_id)});
}

Task<> RunnerPawnShow::_send_home(int pawn_id, int from_progress)
{
    _of(pawn_id).shown = {};
    co_await _presenter->capture_pawn_visual({.captured_pawn = _placed(*_board->get_pawn_by_id(pawn_id), {}),
        .old_state = PawnState::RING,
        .old_progress = from_progress});
}

// Follows the pawn through its move in order: landing, bonus, turbo, then arrival or mine. `last`
// is the place reached so far, so the bonus is reported at the landing cell but the mine at the
// cell after the turbo. A hop that was shown ahead covers only the landing; the turbo is still
// played here.
Task<> RunnerPawnShow::_show_move(RunnerMoveRecord move, bool has_hopped)
{
    if (!has_hopped)
        co_await _hop(move.pawn, move.landed, move.value, true);
    RunnerPlace last = move.landed;
    if (move.bonus != NO_BONUS)
        _controller.bonus_taken.emit(move.seat, move.pawn, move.bonus, _position(move.seat, move.pawn, last));
    if (move.turbo) {
        last = *move.turbo;
        co_await _hop(move.pawn, last, RunnerSession::TURBO_STEPS, false);
    }
    const Vec3 place = _position(move.seat, move.pawn, last);
    if (move.finished_pawn)
        _controller.pawn_arrived.emit(move.seat, move.pawn, place);
    if (move.mine >= 0 && move.shielded)
        _controller.mine_shielded.emit(move.seat, move.mine, place);
    else if (move.mine >= 0) {
        _controller.mine_exploded.emit(move.seat, move.mine, place);
        co_await _send_home(move.pawn, last.progress);
    }
}

Task<> RunnerPawnShow::_show_swallowed(SwallowedPawn swallowed)
{
    const auto& [seat, pawn_id, progress, shielded] = swallowed;
    // Emitted before the pawn is sent home, with the ring cell where the wave reached it. A
    // shielded pawn stays there.
    _controller.pawn_swallowed.emit(seat, pawn_id, shielded, _position(seat, pawn_id, {PawnState::RING, progress}));
    if (!shielded)
        co_await _send_home(pawn_id, progress);
}
