#pragma once
#include "engine/base/random.h"
#include "game/ludo/rules/rule_engine.h"
#include "game/ludo/rules/seat_turn.h"
#include <optional>

enum class AiDifficulty { RANDOM, GREEDY, HEURISTIC };

/// A die, the pawn that could play it, and what that would do.
struct AiCandidate {
    int die_id = -1;
    int value = 0;
    Pawn pawn;
    MoveResult preview;
};

/// How computer players choose. Only the random difficulty draws from `random`.
struct AiStrategy {
    /// Nothing when no die can be played.
    static std::optional<AiCandidate> choose_die_and_pawn(AiDifficulty difficulty, int seat, const PawnList& all_pawns,
        const DicePool& dice_pool, const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules,
        Random& random);
    static std::optional<AiCandidate> choose_die_and_pawn(
        AiDifficulty difficulty, const SeatTurn& turn, const DicePool& dice_pool, Random& random);

    static double score_greedy(const AiCandidate& candidate);
    static double score_heuristic(const AiCandidate& candidate, const PawnList& all_pawns, const MatchRules& rules);
    /// The share of die values, 0 to 1, by which another seat could capture the pawn if it stood where `move` ends.
    static double capture_risk_after(
        int pawn_id, int seat, const PawnList& all_pawns, const MoveResult& move, const MatchRules& rules);
};
