#pragma once
#include "engine/scene/input.h"
#include "game/table/board/hand/carried_pawn.h"
#include "game/table/board/hand/carry_side.h"
#include "game/table/board/hand/landing_aim.h"
#include "game/table/board/hand/move_destination_markers.h"
#include "game/table/board/hand/turn_drag_source.h"

class Camera;
class DragDieBadge;
class PawnController;

/// Lets the player drag a pawn to a landing, tap the landing instead, or drag the pawn back to where it was before.
///
/// Presses come from PawnSelection, which knows what they hit. A dropped pawn is played at once: its copy stays where
/// it was released until the pawn takes over and lands from there.
class PawnDragController : public Node {
public:
    enum Gesture {
        NONE,
        PAWN_PRESS, ///< on a pawn, which is not dragged yet
        DRAGGING,
        DESTINATION_PRESS, ///< on a landing, to be released there
    };

    explicit PawnDragController(PawnController& pawns);

    /// Sets the source that decides in place of the turn engine, until it is destroyed.
    template <class Source> void set_source(Source& source)
    {
        _source_life = Weak<Object>(source);
        _source = &source;
        queue_refresh();
    }
    /// Call when the possible moves have changed. They are read once, at the end of the frame.
    void queue_refresh();

    // Presses
    void begin_pawn_press(int pawn_id, const InputEvent& press);
    /// For a pawn that can't move forward. Returns false if it can't go back either.
    bool begin_undo_press(int pawn_id, const InputEvent& press);
    /// Returns false if there is no landing. `hit_pawn_id` is the pawn that the press hit.
    bool begin_destination_press(const InputEvent& press, int hit_pawn_id = -1);
    /// The same for a landing that is partly hidden by the pawn, if it is closer to the press than `reach` on the
    /// screen.
    bool begin_press_behind(int hit_pawn_id, const InputEvent& press, float reach);
    /// The same for the nearest landing within `reach` on the screen: a thumb covers more than its target.
    bool begin_near_destination_press(const InputEvent& press, float reach);
    /// Ends the gesture. A dragged pawn flies back.
    void cancel();
    /// Removes everything at once.
    void reset();
    /// A pawn that can only go back was tapped instead of dragged.
    Signal<int> undo_press_tapped;

    // A dropped copy that the pawn takes over
    struct Handoff {
        Vec3 position;
        float scale;
    };
    /// Removes the copy and returns where it was. Returns nothing if the pawn was not dropped.
    std::optional<Handoff> take_direct_handoff(int pawn_id);
    bool has_handoff(int pawn_id) const { return pawn_id >= 0 && pawn_id == _handoff_pawn; }
    bool is_waiting_for_handoff(int pawn_id) const { return has_handoff(pawn_id); }
    /// Call if the move is refused after all.
    void abort_handoff();

    // Current state
    Gesture get_gesture() const { return _gesture; }
    const DragDestinations& get_destinations() const { return _destinations; }
    /// Returns the landing below the dragged pawn, or -1 for none.
    int get_target_index() const;
    /// Returns the landing under a point of the screen, or -1 for none.
    int destination_index_at(Vec2 screen_point) const;
    /// The same for a point of the board.
    int destination_index_at_point(Vec3 point) const;
    CarriedPawn* get_carried_proxy() const { return _carried.get(); }
    MeshInstance* get_shadow() const { return _carried ? _carried->shadow() : nullptr; }
    /// True if the pawn is half transparent because its copy is dragged.
    bool is_origin_ghosted(int pawn_id) const
    {
        return _carried && _carried->pawn_id == pawn_id && _carried->is_origin_ghosted();
    }
    Vec2 get_carry_screen_position() const { return _carry_point; }
    int get_carry_side() const { return _carry_side.side; }
    int get_haptic_ticks() const { return _haptic_ticks; }
    MoveDestinationMarkers& get_markers() const { return _markers; }
    DragDieBadge* get_badge() const { return _badge.get(); }

private:
    void ready() override;
    void process(double seconds) override;

    // pawn_drag_controller.cpp: gestures
    bool _on_input(const InputEvent& event);
    bool _is_near_press(Vec2 point) const;
    bool _is_released_on(const DragOffer& landing, const InputEvent& release) const;
    bool _on_move(const InputEvent& event);
    void _on_release(const InputEvent& event);
    void _tap_returning_pawn(int pawn_id, Vec2 place);
    void _begin(Gesture gesture, int pawn_id, const InputEvent& press);
    bool _press_landing(int index, const InputEvent& press);
    Gesture _end_gesture();
    void _start_drag();
    void _drop(int target);
    void _drop_copy();

    // pawn_drag_landings.cpp: possible landings
    DragSource& _decider();
    int _offered_pawn();
    DragDestinations _destinations_of(int pawn_id);
    DragDestination _destination(const Pawn& pawn, const DragOffer& offer) const;
    void _refresh();
    void _show(int pawn_id, DragDestinations destinations);
    float _dot_scale() const;
    int _landing_at(Vec2 screen_point, int hit_pawn_id) const;

    // pawn_drag_carrying.cpp: where the pointer aims
    const Camera* _eye() const;
    Rect _visible_board() const;
    Rect _carry_room() const;
    std::optional<Vec3> _point_on_board(Vec2 screen_point, float height) const;
    Vec2 _place_carried(Vec2 pointer);
    LandingAim _landing_aim() const;
    int _pick(Vec2 carry_point) const;
    void _aim(int index);
    void _update_badge();
    Vec2 _badge_place(const Camera& eye, Vec3 landing, Vec2 size) const;

    PawnController& _pawns;
    MoveDestinationMarkers& _markers;
    TurnDragSource _turn;
    DragSource* _source = nullptr;
    Weak<Object> _source_life;

    int _shown_pawn = -1;
    DragDestinations _destinations;

    Gesture _gesture = NONE;
    int _pawn = -1;
    int _undo_candidate = -1;
    Vec2 _press_point{0}, _pointer{0};
    int _finger = -1; ///< that began the gesture; -1 for the mouse
    int _spent_finger = -1; ///< its drag was cancelled: the finger can't move the board until it is lifted
    std::optional<DragOffer> _pressed_landing;

    Weak<CarriedPawn> _carried;
    int _handoff_pawn = -1;
    CarrySide _carry_side;
    Vec2 _carry_point{0};
    std::optional<DragOffer> _aimed;
    int _haptic_ticks = 0;
    Weak<DragDieBadge> _badge;
};
