#pragma once
#include "game/ludo/rules/few.h"
#include "game/ludo/rules/pawn.h"
#include <vector>

/// A move as the journal remembers it.
struct MoveRecord {
    int player = -1;
    int pawn_id = -1;
    Ids die_ids; ///< the dice that were chosen, in order
    DieValues values;
    bool forms_barrier = false;
    bool enters_home = false;
    bool finishes = false;
    Ids captured_ids;
    PawnState new_state = PawnState::MAISON;
    int new_progress = -1;
};

/// A pawn that goes back to where it was.
struct PawnChange {
    Pawn from;
    Pawn to;
};

/// A move that was taken back.
struct UndoRecord : MoveRecord {
    std::vector<PawnChange> changes;
    int serial = -1;
};
