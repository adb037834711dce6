#pragma once
#include "game/ludo/rules/board_config.h"
#include "game/ludo/rules/dice_pool.h"
#include "game/ludo/rules/match_rules.h"
#include "game/ludo/rules/move_result.h"
#include <string>
#include <vector>

/// A pawn that may move, and the result of its move.
struct LegalTarget {
    Pawn pawn;
    MoveResult preview;
};

struct FinishVerdict {
    bool game_over = false;
    Seats ranking; ///< empty while the match goes on
};

/// Decides which moves are legal and what they do. It has no state: results depend only on the arguments. Lists of
/// pawns are returned as copies, in board order. The pawn to move must be an entry of `all_pawns`.
struct RuleEngine {
    // The places of pawns, -1 if there is no such place.
    static int get_ring_index(const Pawn& pawn);
    static int get_home_lane_index(const Pawn& pawn);
    static int get_start_tile_index(int seat);
    /// Returns the ring cell just before the seat's start cell. The seat's own pawns never reach it: they turn into
    /// their lane one cell earlier.
    static int get_home_entry_ring_index(int seat);
    static bool is_finished(const Pawn& pawn) { return pawn.state == PawnState::FINI; }
    static PawnList get_pawns_on_ring_index(int ring_index, const PawnList& all_pawns);
    static PawnList get_pawns_on_home_lane_cell(const Pawn& pawn, const PawnList& all_pawns);
    /// Returns all pawns on the pawn's cell, including itself. Empty for a pawn in a yard, captured or at the centre.
    static PawnList get_stack_at(const Pawn& pawn, const PawnList& all_pawns);

    // Protection and barriers.
    static bool is_safe_ring_index(int ring_index, const MatchRules& rules = TAMO_RULES);
    static bool is_protected_ring_index(int ring_index, const MatchRules& rules = TAMO_RULES);
    /// Returns -1 if there is no barrier. If several seats have one on the cell, returns the first in board order.
    static int get_barrier_owner_at(int ring_index, const PawnList& all_pawns, const MatchRules& rules = TAMO_RULES);
    static bool is_barrier_at(int ring_index, const PawnList& all_pawns, const MatchRules& rules = TAMO_RULES);
    static bool is_home_lane_barrier_at(
        int seat, int home_progress, const PawnList& all_pawns, const MatchRules& rules = TAMO_RULES);

    // Captures.
    static bool can_capture_at(int ring_index, const PawnList& victims, const MatchRules& rules = TAMO_RULES);
    static PawnState capture_destination_state(const MatchRules& rules = TAMO_RULES);
    /// Captures the pawn without judging a move, for example because of an item.
    static void capture_pawn_by_effect(Pawn& victim, int captor_seat, const MatchRules& rules = TAMO_RULES);

    // Moves of one pawn by one die. `double_six_active`: a double six was rolled this turn, which can break a gate.
    static MoveResult try_move(const Pawn& pawn, int die_value, const PawnList& all_pawns,
        bool double_six_active = false, const MatchRules& rules = TAMO_RULES);
    /// Moves the pawn and its victims if the move is legal.
    static MoveResult apply_move(Pawn& pawn, int die_value, PawnList& all_pawns, bool double_six_active = false,
        const MatchRules& rules = TAMO_RULES);

    // Several dice played as one move, which captures nothing on the way.
    static MoveResult try_combined_dice_move(
        const Pawn& pawn, const DieValues& values, const PawnList& all_pawns, const MatchRules& rules = TAMO_RULES);
    static MoveResult apply_combined_dice_move(
        Pawn& pawn, const DieValues& values, PawnList& all_pawns, const MatchRules& rules = TAMO_RULES);
    static MoveResult try_combined_move(
        const Pawn& pawn, int a, int b, const PawnList& all_pawns, const MatchRules& rules = TAMO_RULES);
    static MoveResult apply_combined_move(
        Pawn& pawn, int a, int b, PawnList& all_pawns, const MatchRules& rules = TAMO_RULES);

    // All dice of a turn. Locked pawns may not move again this turn.
    static Few<LegalTarget, 16> get_legal_target_pawns(int seat, const PawnList& all_pawns, int die_value,
        const Ids& locked_pawn_ids = {}, bool double_six_active = false, const MatchRules& rules = TAMO_RULES);
    static bool has_any_legal_move(int seat, const PawnList& all_pawns, const DieValues& values,
        const Ids& locked_pawn_ids = {}, bool double_six_active = false, const MatchRules& rules = TAMO_RULES);
    static bool is_dice_value_unusable(int seat, const PawnList& all_pawns, int die_value,
        const Ids& locked_pawn_ids = {}, bool double_six_active = false, const MatchRules& rules = TAMO_RULES);
    static Ids get_playable_die_ids_for_pawn(const Pawn& pawn, const PawnList& all_pawns, const DicePool& dice_pool,
        const Ids& locked_pawn_ids = {}, bool double_six_active = false, const MatchRules& rules = TAMO_RULES);
    static Ids get_selectable_pawn_ids(int seat, const PawnList& all_pawns, const DicePool& dice_pool,
        const Ids& locked_pawn_ids = {}, bool double_six_active = false, const MatchRules& rules = TAMO_RULES);
    /// Returns the ids of the `other_dice` that no pawn of the seat could play after the pawn has moved by
    /// `chosen_value`. That move must be legal.
    static Ids find_wasted_die_ids(int seat, const PawnList& all_pawns, int pawn_id, int chosen_value,
        const DicePool& other_dice, const Ids& locked_pawn_ids = {}, bool double_six_active = false,
        const MatchRules& rules = TAMO_RULES);
    /// Returns the id of the wasted die if there is exactly one, else -1.
    static int find_wasted_die_id(int seat, const PawnList& all_pawns, int pawn_id, int chosen_value,
        const DicePool& other_dice, const Ids& locked_pawn_ids = {}, bool double_six_active = false,
        const MatchRules& rules = TAMO_RULES);

    // Rolls.
    static bool grants_reroll(const DieValues& roll, const MatchRules& rules = TAMO_RULES);
    /// True if the roll is one extra roll too many, which ends the turn. `chain_count` is the number of rolls this
    /// turn, including this one.
    static bool busts_roll_chain(const DieValues& roll, int chain_count, const MatchRules& rules = TAMO_RULES);

    // Hostages and the end.
    static PawnList get_captives_of(int seat, const PawnList& all_pawns);
    /// Sends the captives back to their own yards and returns them in their new state.
    static PawnList release_captives_of(int seat, PawnList& all_pawns);
    static int count_finished_pawns(int seat, const PawnList& all_pawns);
    static bool has_player_won(int seat, const PawnList& all_pawns);
    /// Returns the first of the seats that has won, or -1.
    static int check_victory(const PawnList& all_pawns, const Seats& seats);
    /// Call after moving the seat that has finished from the remaining seats to the finish order.
    static FinishVerdict resolve_finish(
        const Seats& finish_order, const Seats& remaining_seats, const MatchRules& rules = TAMO_RULES);

    // Positions entered by hand. The messages are shown to the player; an empty one means that the entry is valid.
    static bool is_progress_valid_for_state(PawnState state, int progress);
    static std::string validate_scenario_pawn(const Pawn& entry);
    static std::vector<std::string> validate_scenario(const PawnList& all_pawns);
};
