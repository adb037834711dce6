#pragma once
#include "game/ludo/rules/pawn.h"

/// A pawn as the board shows it at this moment. The match itself may already have continued.
struct ShownPawn : Pawn {
    /// The serial of the move that led here if it can still be undone: either `move_confirmed` or `move_undone` follows
    /// with the same serial. -1 if the move is final. See HeldProgress.
    int held_serial = -1;

    ShownPawn() = default;
    explicit ShownPawn(const Pawn& pawn, int serial = -1) : Pawn(pawn), held_serial(serial) { }
};
