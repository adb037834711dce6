#pragma once
#include "engine/scene/input.h"
#include "game/table/board/hand/net_tap_detector.h"
#include "game/table/board/hand/offer_marks.h"

class PawnController;
class PawnLongPress;

/// Knows which pawns can be selected, and what a press on the board hits: a pawn to select or drag, a landing, a pawn
/// that can't move, or nothing. Listeners of the pawn controller's signals decide what follows.
class PawnSelection : public Node {
public:
    /// How far beside a pawn a press still counts for it, in interface units. For a thumb this also holds for landings.
    static constexpr float THUMB_REACH = 24, MOUSE_REACH = 10;

    explicit PawnSelection(PawnController& pawns);

    /// Pawns can only be dragged, and never open the dice menu.
    bool drag_only = false;

    void request_selection(const Ids& pawn_ids);
    /// Removes the marks of selectable pawns while the selected pawn moves, which stays marked.
    void suspend_offer();
    void clear_offer();
    void set_active_pawn_visual(int pawn_id);
    int selected_pawn_id() const { return _selected; }
    /// Shows the ring again after the selected pawn has jumped to another place.
    void renew_ring();
    /// Announces that a pawn was selected, unless it already is.
    void activate_pawn(int pawn_id);

    /// Returns the pawn under a point of the screen, or -1 for none.
    int raycast_pawn_at(Vec2 screen_position) const;

private:
    void ready() override;
    void _dim_others();
    bool _press(const InputEvent& event);
    void _on_missed_tap(Vec2 place);
    std::vector<Vec3> _outline_of_offer() const;
    void _press_offered(int pawn_id, const InputEvent& event);
    float _distance_to(int pawn_id, Vec2 screen_position) const;
    bool _press_behind(int hit, const InputEvent& event);
    int _selectable_on_cell_of(int pawn_id) const;
    bool _press_near(const InputEvent& event, int hit);

    PawnController& _pawns;
    PawnLongPress& _long_press;
    OfferMarks _marks;
    Ids _offered;
    int _selected = -1;
    NetTapDetector _missed_taps;
};
