#pragma once
#include "engine/scene/node.h"
#include "game/ludo/match/turns/capture_info.h"
#include "game/ludo/match/turns/move_record.h"
#include "game/ludo/match/turns/shown_pawn.h"

/// The movement of a pawn on the board.
struct PawnMotion {
    ShownPawn pawn; ///< the pawn after the movement
    PawnState old_state = PawnState::MAISON;
    int old_progress = -1;
    int dice_value = 0;
    std::optional<CaptureInfo> capture;
    bool animate = true; ///< false: the pawn is placed there at once
    bool direct = false; ///< in one movement instead of a hop for each cell
};

/// Interface for the class that shows the match. The turn engine decides what happens; the presenter shows it and
/// reports which pawn the player touches.
///
/// Each task ends with its animation. Without a presenter, showing takes no time.
class MatchPresenter : public Node {
public:
    // Animations
    virtual Task<> move_pawn_visual(PawnMotion motion) = 0;
    virtual Task<> capture_pawn_visual(CaptureInfo capture) = 0;
    /// Moves pawns back. `primary_pawn_id` is the pawn whose move was undone, -1 for none.
    virtual Task<> undo_move_visual(std::vector<PawnChange> changes, int primary_pawn_id) = 0;
    /// Moves the pawns straight to where they are now, because the moves that led there were missed.
    virtual Task<> catch_up_visual(PawnList pawns) { co_return; }
    /// Places the hostages of the seat at once, without an animation.
    virtual void refresh_capture_zone(int captor_id) = 0;

    // Marks on the pawns that can be selected
    virtual void request_selection(int seat, const Ids& pawn_ids) = 0;
    /// Call while a move is played. Only the active pawn stays marked.
    virtual void suspend_offer() = 0;
    virtual void clear_offer() = 0;
    /// -1 for none.
    virtual void set_active_pawn_visual(int pawn_id) = 0;

    Signal<int> pawn_activated; ///< id of the pawn that the player has selected
    Signal<> pawn_deactivated;
    /// Emitted when the player touches a pawn that can't be selected.
    Signal<int> pawn_click_rejected;
};
