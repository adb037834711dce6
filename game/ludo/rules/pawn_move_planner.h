#pragma once
#include "game/ludo/rules/rule_engine.h"
#include "game/ludo/rules/seat_turn.h"

enum class SixPlan { NONE, EXIT, CAPTURE };

/// The move that a tap on a six makes while no pawn is selected.
struct SixChoice {
    SixPlan kind = SixPlan::NONE;
    int pawn_id = -1;
};

/// The dice that are spent if one die is played, and the result of the move.
struct DieChoicePlan {
    bool legal = false;
    std::string_view reason; ///< why the move isn't legal
    bool combined = false; ///< the move also uses dice that would otherwise be wasted
    Ids die_ids; ///< the chosen die, then those that would be wasted; empty if not legal
    MoveResult preview; ///< the result of the move that will be played
};

/// A place that a pawn can reach this turn, with one die or several.
struct Destination {
    int die_id = -1; ///< the die to play first
    Ids chain_die_ids; ///< the die to choose at each step
    Ids die_ids; ///< all dice spent, including those that would otherwise be wasted
    DieValues die_values;
    bool combined = false;
    bool chained = false; ///< more than one step
    PawnState new_state = PawnState::MAISON;
    int new_progress = -1;
    bool capture = false; ///< by the last step
    MoveResult preview; ///< of the last step
};

/// Turns the player's choice of a die or a pawn into a legal move. Locked pawns may not move again this turn.
/// `double_six_active`: a double six was rolled this turn, which can break a gate.
struct PawnMovePlanner {
    /// If a six can make several captures, plan_six() prefers the victim that has advanced least.
    static constexpr bool CAPTURE_PREFERS_LEAST_ADVANCED_VICTIM = true;

    /// Pawns with the same key are interchangeable: a die moves each of them in the same way.
    static std::string equivalence_key(const Pawn& pawn);
    /// Returns groups of interchangeable pawns, each sorted by id.
    static Few<Ids, 16> group_interchangeable(const Ids& pawn_ids, const PawnList& all_pawns);
    /// Returns the smallest id if all pawns are interchangeable, else -1.
    static int sole_option(const Ids& pawn_ids, const PawnList& all_pawns);

    static SixChoice plan_six(int seat, const PawnList& all_pawns, const Ids& locked_pawn_ids = {},
        bool double_six_active = false, const MatchRules& rules = TAMO_RULES);
    static DieChoicePlan plan_die_choice(int seat, const Pawn& pawn, const Die& chosen, const PawnList& all_pawns,
        const DicePool& dice_pool, const Ids& locked_pawn_ids = {}, bool double_six_active = false,
        const MatchRules& rules = TAMO_RULES);
    static DieChoicePlan plan_die_choice(
        const SeatTurn& turn, const Pawn& pawn, const Die& chosen, const DicePool& dice_pool);

    /// Returns all places that the pawn can reach this turn, each with the fewest dice needed.
    static std::vector<Destination> destinations_for_pawn(int seat, int pawn_id, const PawnList& all_pawns,
        const DicePool& dice_pool, const Ids& locked_pawn_ids = {}, bool double_six_active = false,
        const MatchRules& rules = TAMO_RULES);
    static const Destination* find_landing(const std::vector<Destination>& destinations, PawnState state, int progress);
    static std::string landing_key(PawnState state, int progress);
};
