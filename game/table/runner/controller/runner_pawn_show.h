#pragma once
#include "engine/base/geometry.h"
#include "game/ludo/match/board_model.h"
#include "game/ludo/match/turns/match_presenter.h"
#include "game/ludo/runner_rules/runner_records.h"
#include <deque>
#include <functional>

class RunnerController;

/// Shows what happens to the pawns of a race: for each pawn one thing after the other, for all pawns at once. What it
/// comes to on the way is announced by the controller's signals.
///
/// A player's own move begins before the server has agreed to it. If it does not, the pawn goes back.
class RunnerPawnShow : public Node {
public:
    explicit RunnerPawnShow(RunnerController& controller) : _controller(controller) { }
    void setup(BoardModel& board, MatchPresenter* presenter);

    void show_move(const RunnerMoveRecord& move);
    void show_swallowed(const SwallowedPawn& pawn);
    /// What waits has been missed. Unless it is one thing alone, the pawn goes straight to where it stands by now.
    void catch_up();
    /// The pawn stands elsewhere, without a way there.
    void place(const Pawn& pawn);

    /// A wish is on its way to the server.
    void go_ahead(const RunnerMove& move, const std::string& action);
    /// The server's answer; a move that it has granted is shown right after.
    void note_answer(const std::string& action, bool is_granted);
    /// The server answers no more wishes of this cycle.
    void forget_wishes();

    bool is_playing() const;
    bool is_playing(int pawn_id) const { return _of(pawn_id).is_playing; }

private:
    struct PawnScenes {
        std::deque<std::function<Task<>()>> waiting;
        bool is_playing = false;
        RunnerPlace shown; ///< where it stands after all that has begun
        std::string ahead; ///< the wish that it has begun to carry out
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
