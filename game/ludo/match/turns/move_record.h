#pragma once
#include "game/ludo/rules/few.h"
#include "game/ludo/rules/pawn.h"
#include <vector>

/// A move as recorded in the TurnJournal.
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

/// A pawn that is moved back to an earlier place.
struct PawnChange {
    Pawn from;
    Pawn to;
};

/// A move that was undone.
struct UndoRecord : MoveRecord {
    std::vector<PawnChange> changes;
    int serial = -1;
};
