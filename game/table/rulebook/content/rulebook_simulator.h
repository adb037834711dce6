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
    Pawn mover; ///< as it was before
    std::vector<int> path; ///< cell by cell, counted from the mover's own start; as far as it would go when refused
    bool legal = false;
    int blocked_progress = -1; ///< the cell on that way which stops it
    bool overshoot = false; ///< refused since it would pass the centre

    // ROLL
    bool double_six = false;
    bool bust = false; ///< the turn is lost
};

/// The board after a step, and what there is to say about it.
struct RulebookFrame {
    struct PoolDie {
        int value;
        bool is_used;
    };

    std::string caption;
    std::string conclusion; ///< only with the last frame
    PawnList pawns;
    std::vector<PoolDie> pool; ///< every die of the turn, in the order in which they were rolled
    Ids locked; ///< pawns that have captured and stay where they are
    RulebookAnimation anim;
    Json verdict = Json::object(); ///< what came out, to be compared with what the example expects
};

/// Plays an example by the rules of the match: the book shows what the game does, whatever its author believed.
class RulebookSimulator {
public:
    /// The situation, then a frame for each step. A step that makes no sense changes nothing and says so in its verdict
    /// ("error").
    static std::vector<RulebookFrame> run(const RulebookExample& example, const MatchRules& rules = HOUSE_RULES);
};
