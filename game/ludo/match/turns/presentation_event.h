#pragma once
#include "engine/base/json.h"
#include "game/ludo/match/turns/capture_info.h"
#include "game/ludo/match/turns/move_record.h"
#include <variant>

// What the board still has to show, in the order in which it was decided.

struct RollEvent {
    int player = -1;
    DieValues values;
    double seconds = 0; ///< how long it is shown
};

struct MoveEvent {
    Pawn pawn; ///< as it is after the move
    PawnState old_state = PawnState::MAISON;
    int old_progress = -1;
    int dice_value = 0; ///< the die, or the sum of several
    std::optional<CaptureInfo> capture; ///< the first victim
    bool forms_barrier = false;
    bool enters_home = false;
    bool finishes = false;
    bool direct = false; ///< the last leg to a place that the player chose
    bool transit = false; ///< a leg before that one
    int held_serial = -1; ///< of the journaled move, -1 for one that is final
};

/// A further victim of the move before.
struct ExtraCaptureEvent {
    CaptureInfo capture;
    Pawn capturing_pawn;
};

/// A hostage goes home, its captor having finished, or a pawn whose player has left.
struct CaptiveReleaseEvent {
    Pawn pawn;
};

struct UndoEvent {
    /// What the board has to change. When several moves are taken back at once, the first event carries all of it.
    std::vector<PawnChange> changes;
    UndoRecord record;
};

/// Events of a variant, each a record with a "type".
struct FreestyleEvents {
    Json events;
};

using PresentationEvent =
    std::variant<RollEvent, MoveEvent, ExtraCaptureEvent, CaptiveReleaseEvent, UndoEvent, FreestyleEvents>;
