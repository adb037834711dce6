#pragma once
#include "game/ludo/rules/pawn.h"
#include <cstdint>
#include <string_view>

/// The result of a move, or why it is not legal. In that case only `reason` and perhaps `blocking_ring_index` are set.
struct MoveResult {
    std::string_view reason; ///< empty if legal, else a code such as "needs_six_to_enter"
    bool legal = false;
    bool capture = false;
    bool forms_barrier = false; ///< the pawn shares its cell with another of its seat, and barriers are enabled
    bool enters_home = false; ///< from the ring into the lane or to the centre
    bool finishes = false;
    bool gate_break = false; ///< leaves the yard and captures the enemy barrier on the start cell; spends a second six
    int captured_pawn = -1; ///< id of the first victim, -1 for none
    int new_progress = -1;
    PawnState new_state = PawnState::MAISON;
    int blocking_ring_index = -1; ///< the cell of the barrier that blocks the move, -1 for none on the ring
    Few<std::int8_t, 15> extra_captured_pawns; ///< ids of the other victims, in board order

    /// Returns the ids of all victims, beginning with `captured_pawn`.
    Ids victims() const
    {
        Ids all;
        if (capture)
            all.add(captured_pawn);
        for (const int id : extra_captured_pawns)
            all.add(id);
        return all;
    }
};
