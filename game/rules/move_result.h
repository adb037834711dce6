#pragma once
#include "game/rules/pawn.h"
#include <string_view>

/// What one move would do, or why it may not be played. A refusal has `reason` and perhaps `blocking_ring_index`; all
/// else is as below.
struct MoveResult {
    bool legal = false;
    std::string_view reason; ///< empty when legal, else one of the fixed texts of RuleEngine
    bool capture = false;
    int captured_pawn = -1; ///< id of the first victim, -1 for none
    bool forms_barrier = false; ///< the pawn ends beside another of its seat, barriers being enabled
    bool enters_home = false; ///< from the ring into the lane or to the centre
    bool finishes = false;
    int new_progress = -1;
    PawnState new_state = PawnState::MAISON;
    int blocking_ring_index = -1; ///< the barrier on the ring that refuses the move
    Ids extra_captured_pawns; ///< the other victims, in board order
    bool gate_break = false;
};
