#pragma once
#include "engine/scene/node.h"
#include "game/ludo/match/turns/capture_info.h"
#include "game/ludo/match/turns/move_record.h"
#include "game/ludo/match/turns/shown_pawn.h"

/// A pawn on its way.
struct PawnMotion {
    ShownPawn pawn; ///< as it is when it has arrived
    PawnState old_state = PawnState::MAISON;
    int old_progress = -1;
    int dice_value = 0;
    std::optional<CaptureInfo> capture;
    bool animate = true; ///< false: it stands there at once
    bool direct = false; ///< in one movement instead of a hop for each cell
};

/// Whoever shows the match. The turn engine decides; this makes it visible and reports which pawn a player touches.
///
/// A motion is over when its task ends. Without a presenter all is shown in no time.
class MatchPresenter : public Node {
public:
    // What has happened
    virtual Task<> move_pawn_visual(PawnMotion motion) = 0;
    virtual Task<> capture_pawn_visual(CaptureInfo capture) = 0;
    /// Brings pawns back; `primary_pawn_id` is the one whose move was undone, -1 for none.
    virtual Task<> undo_move_visual(std::vector<PawnChange> changes, int primary_pawn_id) = 0;
    /// Nobody has seen what led there: the pawns go straight to where they stand by now.
    virtual Task<> catch_up_visual(PawnList pawns) { co_return; }
    /// Puts the hostages of that seat on their places at once.
    virtual void refresh_capture_zone(int captor_id) = 0;

    // What may be chosen
    virtual void request_selection(int seat, const Ids& pawn_ids) = 0;
    /// While a move is played: only the active pawn stays marked.
    virtual void suspend_offer() = 0;
    virtual void clear_offer() = 0;
    /// -1 for none.
    virtual void set_active_pawn_visual(int pawn_id) = 0;

    Signal<int> pawn_activated;
    Signal<> pawn_deactivated;
    /// A pawn that is not on offer was touched.
    Signal<int> pawn_click_rejected;
};
