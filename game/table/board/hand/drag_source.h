#pragma once
#include "game/ludo/rules/pawn.h"
#include <vector>

/// A place that a pawn can be brought to by hand.
struct DragOffer {
    PawnState new_state = PawnState::MAISON;
    int new_progress = -1;
    DieValues die_values; ///< that lead there
    bool captures = false;
    bool forms_barrier = false;
    int undo_index = -1; ///< above -1 it stood there earlier in the turn: the first move that going back undoes

    bool is_same_landing(const DragOffer& other) const
    {
        return new_state == other.new_state && new_progress == other.new_progress;
    }
};

/// Whoever decides where pawns may be brought: the turn engine, or a variant that has its own rules of play. It calls
/// `queue_refresh` of the drag controller when its answers change, and `abort_handoff` when it refuses later what it
/// has accepted.
class DragSource {
public:
    virtual ~DragSource() = default;

    /// The pawn whose landings are shown, -1 for none.
    virtual int drag_active_pawn_id() const = 0;
    /// Each landing once.
    virtual std::vector<DragOffer> drag_destinations(int pawn_id) const = 0;
    /// Where it has been this turn and may go back to.
    virtual std::vector<DragOffer> drag_returns(int) const { return {}; }
    /// False: refused, nothing has changed.
    virtual bool drag_play(int pawn_id, const DragOffer& landing) = 0;
    /// False when it marks its landings itself.
    virtual bool drag_shows_markers() const { return true; }
};
