#pragma once
#include "game/ludo/rules/pawn.h"

/// What a capture did to one pawn.
struct CaptureInfo {
    Pawn captured_pawn; ///< as it is afterwards: a hostage, or in its yard
    PawnState old_state = PawnState::RING;
    int old_progress = -1;
    Ids sibling_captured_ids; ///< victims of the same move that are shown after this one
};
