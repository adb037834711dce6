#pragma once
#include "game/ludo/rules/pawn.h"
#include <vector>

/// A place to which the player can drag a pawn.
struct DragOffer {
    PawnState new_state = PawnState::MAISON;
    int new_progress = -1;
    DieValues die_values; ///< the dice that lead there
    bool captures = false;
    bool forms_barrier = false;
    int undo_index = -1; ///< for a place where the pawn stood earlier in the turn: the first move to undo; else -1

    bool is_same_landing(const DragOffer& other) const
    {
        return new_state == other.new_state && new_progress == other.new_progress;
    }
};

/// Decides where pawns may be dragged: the turn engine, or a variant that has its own rules of play. The source calls
/// `queue_refresh` of the drag controller when its answers change, and `abort_handoff` when it later refuses a move
/// that it has accepted.
class DragSource {
public:
    virtual ~DragSource() = default;

    /// Returns the pawn whose landings are shown, or -1 for none.
    virtual int drag_active_pawn_id() const = 0;
    /// Returns each landing once.
    virtual std::vector<DragOffer> drag_destinations(int pawn_id) const = 0;
    /// Returns the places where the pawn has been this turn, and to which it may go back.
    virtual std::vector<DragOffer> drag_returns(int) const { return {}; }
    /// Plays a move. Returns false if it is refused, and nothing has changed.
    virtual bool drag_play(int pawn_id, const DragOffer& landing) = 0;
    /// Returns false if the source marks its landings itself.
    virtual bool drag_shows_markers() const { return true; }
};
