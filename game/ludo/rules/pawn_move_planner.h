#pragma once
#include "game/ludo/rules/rule_engine.h"
#include "game/ludo/rules/seat_turn.h"

enum class SixPlan { NONE, EXIT, CAPTURE };

/// What a tap on a six does while no pawn is chosen.
struct SixChoice {
    SixPlan kind = SixPlan::NONE;
    int pawn_id = -1;
};

/// What playing one die really spends and does.
struct DieChoicePlan {
    bool legal = false;
    std::string_view reason;
    bool combined = false; ///< dice that would be wasted are folded into the move
    Ids die_ids; ///< the chosen die first, then the folded ones; empty when not legal
    MoveResult preview; ///< of the move that will be played
};

/// A landing that a pawn can reach this turn, by one die or several.
struct Destination {
    int die_id = -1; ///< to play first
    Ids chain_die_ids; ///< the die to choose at each step
    Ids die_ids; ///< every die spent, folded ones included
    DieValues die_values;
    bool combined = false;
    bool chained = false; ///< more than one step
    PawnState new_state = PawnState::MAISON;
    int new_progress = -1;
    bool capture = false; ///< by the last step
    MoveResult preview; ///< of the last step
};

/// Turns what a player does into moves that the rules allow.
struct PawnMovePlanner {
    /// Of two sixes that capture, the one that costs the victim least is preferred.
    static constexpr bool CAPTURE_PREFERS_LEAST_ADVANCED_VICTIM = true;

    /// Pawns with one key are interchangeable: any move of one is the same move for the other.
    static std::string equivalence_key(const Pawn& pawn);
    /// Classes of interchangeable pawns, each by ascending id.
    static Few<Ids, 16> group_interchangeable(const Ids& pawn_ids, const PawnList& all_pawns);
    /// The smallest id when all are interchangeable, else -1.
    static int sole_option(const Ids& pawn_ids, const PawnList& all_pawns);

    static SixChoice plan_six(int seat, const PawnList& all_pawns, const Ids& locked_pawn_ids = {},
        bool double_six_active = false, const MatchRules& rules = HOUSE_RULES);
    static DieChoicePlan plan_die_choice(int seat, const Pawn& pawn, const Die& chosen, const PawnList& all_pawns,
        const DicePool& dice_pool, const Ids& locked_pawn_ids = {}, bool double_six_active = false,
        const MatchRules& rules = HOUSE_RULES);
    static DieChoicePlan plan_die_choice(
        const SeatTurn& turn, const Pawn& pawn, const Die& chosen, const DicePool& dice_pool);

    /// Each landing once, by the fewest dice.
    static std::vector<Destination> destinations_for_pawn(int seat, int pawn_id, const PawnList& all_pawns,
        const DicePool& dice_pool, const Ids& locked_pawn_ids = {}, bool double_six_active = false,
        const MatchRules& rules = HOUSE_RULES);
    static const Destination* find_landing(const std::vector<Destination>& destinations, PawnState state, int progress);
    static std::string landing_key(PawnState state, int progress);
};
