#pragma once
#include "game/ludo/rules/board_config.h"
#include "game/ludo/rules/dice_pool.h"
#include "game/ludo/rules/match_rules.h"
#include "game/ludo/rules/move_result.h"
#include <string>
#include <vector>

/// A pawn that may move, and what its move would do.
struct LegalTarget {
    Pawn pawn;
    MoveResult preview;
};

struct FinishVerdict {
    bool game_over = false;
    Seats ranking; ///< empty while the match goes on
};

/// The one authority on what a pawn may do. Holds nothing: every answer follows from the arguments. Lists of pawns that
/// come back are copies, in board order; a move's pawn is an entry of `all_pawns`.
struct RuleEngine {
    // Where pawns stand; -1 where there is no such place.
    static int get_ring_index(const Pawn& pawn);
    static int get_home_lane_index(const Pawn& pawn);
    static int get_start_tile_index(int seat);
    /// The ring cell just behind the seat's start cell. Its own pawns never stand there: they turn off one cell before.
    static int get_home_entry_ring_index(int seat);
    static bool is_finished(const Pawn& pawn) { return pawn.state == PawnState::FINI; }
    static PawnList get_pawns_on_ring_index(int ring_index, const PawnList& all_pawns);
    static PawnList get_pawns_on_home_lane_cell(const Pawn& pawn, const PawnList& all_pawns);
    /// Those who share the pawn's cell, itself included; none in a yard, at a captor's or at the centre.
    static PawnList get_stack_at(const Pawn& pawn, const PawnList& all_pawns);

    // Protection and barriers.
    static bool is_safe_ring_index(int ring_index, const MatchRules& rules = HOUSE_RULES);
    static bool is_protected_ring_index(int ring_index, const MatchRules& rules = HOUSE_RULES);
    /// -1 for no barrier. Of several on one cell, the one whose seat comes first in board order.
    static int get_barrier_owner_at(int ring_index, const PawnList& all_pawns, const MatchRules& rules = HOUSE_RULES);
    static bool is_barrier_at(int ring_index, const PawnList& all_pawns, const MatchRules& rules = HOUSE_RULES);
    static bool is_home_lane_barrier_at(
        int seat, int home_progress, const PawnList& all_pawns, const MatchRules& rules = HOUSE_RULES);

    // Captures.
    static bool can_capture_at(int ring_index, const PawnList& victims, const MatchRules& rules = HOUSE_RULES);
    static PawnState capture_destination_state(const MatchRules& rules = HOUSE_RULES);
    /// A capture outside a move.
    static void capture_pawn_by_effect(Pawn& victim, int captor_seat, const MatchRules& rules = HOUSE_RULES);

    // One die on one pawn. `double_six_active`: a double six was rolled this turn, so that a gate can be broken.
    static MoveResult try_move(const Pawn& pawn, int die_value, const PawnList& all_pawns,
        bool double_six_active = false, const MatchRules& rules = HOUSE_RULES);
    /// Moves the pawn and its victims when the move is legal.
    static MoveResult apply_move(Pawn& pawn, int die_value, PawnList& all_pawns, bool double_six_active = false,
        const MatchRules& rules = HOUSE_RULES);

    // Several dice spent as one move: nothing is captured on the way.
    static MoveResult try_combined_dice_move(
        const Pawn& pawn, const DieValues& values, const PawnList& all_pawns, const MatchRules& rules = HOUSE_RULES);
    static MoveResult apply_combined_dice_move(
        Pawn& pawn, const DieValues& values, PawnList& all_pawns, const MatchRules& rules = HOUSE_RULES);
    static MoveResult try_combined_move(
        const Pawn& pawn, int a, int b, const PawnList& all_pawns, const MatchRules& rules = HOUSE_RULES);
    static MoveResult apply_combined_move(
        Pawn& pawn, int a, int b, PawnList& all_pawns, const MatchRules& rules = HOUSE_RULES);

    // A whole pool. Locked pawns may not move again this turn.
    static Few<LegalTarget, 16> get_legal_target_pawns(int seat, const PawnList& all_pawns, int die_value,
        const Ids& locked_pawn_ids = {}, bool double_six_active = false, const MatchRules& rules = HOUSE_RULES);
    static bool has_any_legal_move(int seat, const PawnList& all_pawns, const DieValues& values,
        const Ids& locked_pawn_ids = {}, bool double_six_active = false, const MatchRules& rules = HOUSE_RULES);
    static bool is_dice_value_unusable(int seat, const PawnList& all_pawns, int die_value,
        const Ids& locked_pawn_ids = {}, bool double_six_active = false, const MatchRules& rules = HOUSE_RULES);
    static Ids get_playable_die_ids_for_pawn(const Pawn& pawn, const PawnList& all_pawns, const DicePool& dice_pool,
        const Ids& locked_pawn_ids = {}, bool double_six_active = false, const MatchRules& rules = HOUSE_RULES);
    static Ids get_selectable_pawn_ids(int seat, const PawnList& all_pawns, const DicePool& dice_pool,
        const Ids& locked_pawn_ids = {}, bool double_six_active = false, const MatchRules& rules = HOUSE_RULES);
    /// Those of the other dice that no pawn of the seat could play any more after `chosen_value` on that pawn. Ask it
    /// for a legal move.
    static Ids find_wasted_die_ids(int seat, const PawnList& all_pawns, int pawn_id, int chosen_value,
        const DicePool& other_dice, const Ids& locked_pawn_ids = {}, bool double_six_active = false,
        const MatchRules& rules = HOUSE_RULES);
    /// The wasted die when there is exactly one, else -1.
    static int find_wasted_die_id(int seat, const PawnList& all_pawns, int pawn_id, int chosen_value,
        const DicePool& other_dice, const Ids& locked_pawn_ids = {}, bool double_six_active = false,
        const MatchRules& rules = HOUSE_RULES);

    // Rolls.
    static bool grants_reroll(const DieValues& roll, const MatchRules& rules = HOUSE_RULES);
    /// `chain_count`: the rolls of this turn, this one included.
    static bool busts_roll_chain(const DieValues& roll, int chain_count, const MatchRules& rules = HOUSE_RULES);

    // Hostages and the end.
    static PawnList get_captives_of(int seat, const PawnList& all_pawns);
    /// Sends them back to their own yards and returns them as they now are.
    static PawnList release_captives_of(int seat, PawnList& all_pawns);
    static int count_finished_pawns(int seat, const PawnList& all_pawns);
    static bool has_player_won(int seat, const PawnList& all_pawns);
    /// The first of the seats that has won, -1 for none.
    static int check_victory(const PawnList& all_pawns, const Seats& seats);
    /// To be asked once the finisher has moved from the remaining seats to the finish order.
    static FinishVerdict resolve_finish(
        const Seats& finish_order, const Seats& remaining_seats, const MatchRules& rules = HOUSE_RULES);

    // Positions made by hand. The texts are for the player; a valid entry gives an empty one.
    static bool is_progress_valid_for_state(PawnState state, int progress);
    static std::string validate_scenario_pawn(const Pawn& entry);
    static std::vector<std::string> validate_scenario(const PawnList& all_pawns);
};
