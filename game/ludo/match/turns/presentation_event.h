#pragma once
#include "engine/base/json.h"
#include "game/ludo/match/turns/capture_info.h"
#include "game/ludo/match/turns/move_record.h"
#include <variant>

// The events that the board has yet to show, in the order in which they were decided.

struct RollEvent {
    int player = -1;
    DieValues values;
    double seconds = 0; ///< how long it is shown
};

struct MoveEvent {
    Pawn pawn; ///< the pawn after the move
    PawnState old_state = PawnState::MAISON;
    int old_progress = -1;
    int dice_value = 0; ///< the die, or the sum of several
    std::optional<CaptureInfo> capture; ///< the first victim
    bool forms_barrier = false;
    bool enters_home = false;
    bool finishes = false;
    bool direct = false; ///< the last step to a place that the player chose
    bool transit = false; ///< an earlier step to such a place, shown without an animation
    int held_serial = -1; ///< serial of the move in the journal, -1 if the move is final
};

/// Another victim of the previous move.
struct ExtraCaptureEvent {
    CaptureInfo capture;
    Pawn capturing_pawn;
};

/// A pawn that returns to its yard: a released hostage, or a pawn whose player has left.
struct CaptiveReleaseEvent {
    Pawn pawn;
};

struct UndoEvent {
    /// The pawns that the board has to move. If several moves are undone at once, the first event contains all changes.
    std::vector<PawnChange> changes;
    UndoRecord record;
};

/// The events of a variant, each an object with a "type".
struct FreestyleEvents {
    Json events;
};

using PresentationEvent =
    std::variant<RollEvent, MoveEvent, ExtraCaptureEvent, CaptiveReleaseEvent, UndoEvent, FreestyleEvents>;
