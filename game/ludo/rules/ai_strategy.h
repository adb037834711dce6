#pragma once
#include "engine/base/random.h"
#include "game/ludo/rules/rule_engine.h"
#include "game/ludo/rules/seat_turn.h"
#include <optional>

enum class AiDifficulty { RANDOM, GREEDY, HEURISTIC };

/// A die, a pawn that could play it, and the result of that move.
struct AiCandidate {
    int die_id = -1;
    int value = 0;
    Pawn pawn;
    MoveResult preview;
};

/// Chooses the moves of computer players. Only AiDifficulty::RANDOM uses `random`.
struct AiStrategy {
    /// Returns nothing if no die can be played.
    static std::optional<AiCandidate> choose_die_and_pawn(AiDifficulty difficulty, int seat, const PawnList& all_pawns,
        const DicePool& dice_pool, const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules,
        Random& random);
    static std::optional<AiCandidate> choose_die_and_pawn(
        AiDifficulty difficulty, const SeatTurn& turn, const DicePool& dice_pool, Random& random);

    static double score_greedy(const AiCandidate& candidate);
    static double score_heuristic(const AiCandidate& candidate, const PawnList& all_pawns, const MatchRules& rules);
    /// Returns the share (0 to 1) of die values with which another seat could capture the pawn after `move`.
    static double capture_risk_after(
        int pawn_id, int seat, const PawnList& all_pawns, const MoveResult& move, const MatchRules& rules);
};
