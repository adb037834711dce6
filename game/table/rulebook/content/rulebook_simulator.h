#pragma once
#include "game/ludo/rules/match_rules.h"
#include "game/table/rulebook/content/rulebook_records.h"

/// What a step shows on the board.
struct RulebookAnimation {
    enum Type { NONE, MOVE, ROLL, OPTIONS, PAWN_DICE, END_CHECK };

    Type type = NONE;
    DieValues values; ///< MOVE: played or tried; ROLL: rolled; PAWN_DICE: those that the pawn may play
    Ids pawn_ids; ///< MOVE: captured; OPTIONS: those that may play; PAWN_DICE: the pawn

    // MOVE
    Pawn mover; ///< before the move
    std::vector<int> path; ///< each cell, counted from the mover's own start; also of a refused move
    bool legal = false;
    int blocked_progress = -1; ///< the cell on the path that blocks the move
    bool overshoot = false; ///< refused because the pawn would pass the centre

    // ROLL
    bool double_six = false;
    bool bust = false; ///< the turn is lost
};

/// The board after a step, with its text.
struct RulebookFrame {
    struct PoolDie {
        int value;
        bool is_used;
    };

    std::string caption;
    std::string conclusion; ///< only with the last frame
    PawnList pawns;
    std::vector<PoolDie> pool; ///< every die of the turn, in the order in which they were rolled
    Ids locked; ///< pawns that have captured and can't move again in this turn
    RulebookAnimation anim;
    Json verdict = Json::object(); ///< the outcome, for tests to compare with `expect`
};

/// Plays an example by the rules of the match, so that the book shows what the game really does.
class RulebookSimulator {
public:
    /// Returns the situation, then a frame for each step. An impossible step changes nothing and puts an "error" into
    /// its verdict.
    static std::vector<RulebookFrame> run(const RulebookExample& example, const MatchRules& rules = TAMO_RULES);
};
