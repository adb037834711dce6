#pragma once
#include "game/ludo/runner_rules/runner_session.h"

/// A computer racer. Asked again and again while a cycle is open, it names one thing to do each time.
struct RunnerAi {
    /// It would rather wait than play a worse move.
    static constexpr double MIN_MOVE_SCORE = -20;

    struct Action {
        enum Kind { WAIT, MOVE, MINE };
        Kind kind = WAIT;
        int die = -1;
        int pawn = -1; ///< of a move
        int progress = -1; ///< where it leads
        int cell = -1; ///< of a mine, on the ring
    };
    static Action choose_action(const RunnerSession& session, int seat, const PawnList& pawns);

    // `wave_front`, -1 for none, is that of the moving seat; at the end of the cycle it comes `wave_speed` nearer.
    static std::optional<RunnerMove> choose_move(
        const RunnerSession::Moves& moves, const PawnList& pawns, int wave_front = -1, int wave_speed = 0);
    static double score_move(const RunnerMove& move, const PawnList& pawns, int wave_front = -1, int wave_speed = 0);

    struct MineCell {
        int cell = -1; ///< on the ring, -1 when no mine would hit anybody
        double threat = 0; ///< how likely opponents are to land there
    };
    static MineCell best_mine_cell(const RunnerSession& session, int seat, const PawnList& pawns);
};
