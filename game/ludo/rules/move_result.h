#pragma once
#include "game/ludo/rules/pawn.h"
#include <cstdint>
#include <string_view>

/// What one move would do, or why it may not be played. A refusal has `reason` and perhaps `blocking_ring_index`; all
/// else is as below.
struct MoveResult {
    std::string_view reason; ///< empty when legal, else one of the fixed texts of the rules
    bool legal = false;
    bool capture = false;
    bool forms_barrier = false; ///< the pawn ends beside another of its seat, barriers being enabled
    bool enters_home = false; ///< from the ring into the lane or to the centre
    bool finishes = false;
    bool gate_break = false; ///< out of the yard through an enemy barrier, which it captures; takes a second six
    int captured_pawn = -1; ///< id of the first victim, -1 for none
    int new_progress = -1;
    PawnState new_state = PawnState::MAISON;
    int blocking_ring_index = -1; ///< the barrier on the ring that refuses the move
    Few<std::int8_t, 15> extra_captured_pawns; ///< ids of the other victims, in board order

    /// The ids of all victims, the first one first.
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
