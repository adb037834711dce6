#pragma once
#include "engine/base/geometry.h"
#include "game/ludo/match/board_model.h"
#include "game/ludo/match/turns/match_presenter.h"
#include "game/ludo/runner_rules/runner_records.h"
#include <deque>
#include <functional>

class RunnerController;

/// Animates the pawns in a race: one event after the other for each pawn, but all pawns at the same time. Emits the
/// controller's signals for what happens to a pawn on its way.
///
/// The player's own moves start before the server has granted them. If it refuses, the pawn goes back.
class RunnerPawnShow : public Node {
public:
    explicit RunnerPawnShow(RunnerController& controller) : _controller(controller) { }
    void setup(BoardModel& board, MatchPresenter* presenter);

    void show_move(const RunnerMoveRecord& move);
    void show_swallowed(const SwallowedPawn& pawn);
    /// Call after missed events have arrived all at once. Pawns with several waiting animations skip them and go
    /// straight to their current place.
    void catch_up();
    /// Moves a pawn to its place without animation.
    void place(const Pawn& pawn);

    /// Starts to show a move that was requested from the server as `action`.
    void go_ahead(const RunnerMove& move, const std::string& action);
    /// Call with the server's answer, and after that `show_move` for a granted move.
    void note_answer(const std::string& action, bool is_granted);
    /// Call if the server won't answer any more requests of this cycle.
    void forget_requests();

    bool is_playing() const;
    bool is_playing(int pawn_id) const { return _of(pawn_id).is_playing; }

private:
    struct PawnScenes {
        std::deque<std::function<Task<>()>> waiting;
        bool is_playing = false;
        RunnerPlace shown; ///< place after all animations that have started
        std::string ahead; ///< the request that is shown before its answer
        bool is_granted = false;
    };
    PawnScenes& _of(int pawn_id) { return _pawns[std::size_t(pawn_id)]; }
    const PawnScenes& _of(int pawn_id) const { return _pawns[std::size_t(pawn_id)]; }
    void _queue(int pawn_id, std::function<Task<>()> scene);
    Task<> _play(int pawn_id);
    Task<> _return(int pawn_id);

    Task<> _hop(int pawn_id, RunnerPlace to, int steps, bool is_players);
    Task<> _show_move(RunnerMoveRecord move, bool has_hopped);
    Task<> _send_home(int pawn_id, int from_progress);
    Task<> _show_swallowed(SwallowedPawn swallowed);
    Vec3 _position(int seat, int pawn_id, const RunnerPlace& place) const;

    RunnerController& _controller;
    Weak<BoardModel> _board;
    Weak<MatchPresenter> _presenter;
    std::array<PawnScenes, PawnList::CAPACITY> _pawns;
};
