#pragma once
#include "game/ludo/rules/pawn.h"

/// A pawn as the board shows it at this moment; the match itself may have moved on.
struct ShownPawn : Pawn {
    /// The move behind this may still be undone: the serial by which `move_confirmed` or `move_undone` will settle it.
    /// -1 when it is final. See HeldProgress.
    int held_serial = -1;

    ShownPawn() = default;
    explicit ShownPawn(const Pawn& pawn, int serial = -1) : Pawn(pawn), held_serial(serial) { }
};
