#pragma once
#include "game/ludo/runner_rules/runner_session.h"

/// Chooses the actions of computer players in a race. Each call returns one action; call it repeatedly during a cycle.
struct RunnerAi {
    /// A computer player waits for better dice instead of playing a move with a lower score.
    static constexpr double MIN_MOVE_SCORE = -20;

    struct Action {
        enum Kind { WAIT, MOVE, MINE };
        Kind kind = WAIT;
        int die = -1; ///< its index in RunnerSession::dice_for
        int pawn = -1; ///< of a move
        int progress = -1; ///< where the move leads
        int cell = -1; ///< the ring cell of a mine
    };
    static Action choose_action(const RunnerSession& session, int seat, const PawnList& pawns);

    // `wave_front` is the progress of the seat's wave, -1 for none. It grows by `wave_speed` when the cycle ends.
    static std::optional<RunnerMove> choose_move(
        const RunnerSession::Moves& moves, const PawnList& pawns, int wave_front = -1, int wave_speed = 0);
    static double score_move(const RunnerMove& move, const PawnList& pawns, int wave_front = -1, int wave_speed = 0);

    struct MineCell {
        int cell = -1; ///< ring cell, -1 if a mine would hit nobody
        double threat = 0; ///< how likely opponents are to land there
    };
    static MineCell best_mine_cell(const RunnerSession& session, int seat, const PawnList& pawns);
};
