/*
 * Runs a gesture from press to drop. A press on a pawn or landing starts it through `_begin`;
 * movement beyond the threshold turns a pawn press into a drag, and `process` then moves the copy
 * in each frame. `_end_gesture` clears the shared state, so callers save what they still need. A
 * drop asks the deciding source to play the move; the copy then fades, flies back, or waits until
 * the pawn takes it over through `take_direct_handoff`. Events of the game refresh the landings or
 * call the copy back.
 */
#include "game/table/board/hand/pawn_drag_controller.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "game/ludo/match/game_events.h"
#include "game/table/board/hand/drag_die_badge.h"
#include "game/table/board/input_order.h"
#include "game/table/board/pawns/pawn_controller.h"

PawnDragController::PawnDragController(PawnController& pawns)
    : _pawns(pawns),
      _markers(add<MoveDestinationMarkers>()),
      _turn(pawns)
{
    set_name("PawnDrag");
    _markers.set_name("MoveDestinationMarkers");
}

void PawnDragController::ready()
{
    auto& events = service<GameEvents>();
    events.active_pawn_changed.connect(this, &PawnDragController::queue_refresh);
    events.turn_state_changed.connect(this, &PawnDragController::queue_refresh);
    events.presentation_busy_changed.connect(this, &PawnDragController::queue_refresh);
    events.dice_pool_changed.connect(this, &PawnDragController::queue_refresh);
    // If the server has refused the move, the player chooses again.
    events.pawns_offered.connect(this, &PawnDragController::abort_handoff);
    // If the game asks about a cell on the way, the pawn stands there for now.
    events.freestyle_choice_requested.connect(this, &PawnDragController::abort_handoff);
    events.freestyle_portal_requested.connect(this, &PawnDragController::abort_handoff);
    // A drag in progress and a copy that waits for its pawn are different states, so both are
    // ended.
    const auto end_turn = [this] {
        cancel();
        abort_handoff();
        queue_refresh();
    };
    events.turn_ended.connect(this, end_turn);
    events.game_over.connect(this, end_turn);
    const auto listen = [this](const InputEvent& event) { return event.is_pointer() && _on_input(event); };
    tree().input().listen(*this, Input::FIRST, listen, input_order::DRAG);
}

// ---------------------------------------------------------------------------------------------------------------------
// Presses

void PawnDragController::_begin(Gesture gesture, int pawn_id, const InputEvent& press)
{
    // A new press removes a copy that is still flying back or waiting, so that there is at most
    // one.
    _drop_copy();
    _aim(-1);
    _gesture = gesture;
    _pawn = pawn_id;
    _finger = press.finger;
    _press_point = _pointer = press.position;
    _carry_side = {};
}

void PawnDragController::begin_pawn_press(int pawn_id, const InputEvent& press)
{
    if (press.kind == InputEvent::Kind::PRESS)
        _begin(PAWN_PRESS, pawn_id, press);
}

// Refuses a pawn that has no place to go back to, so that the caller can treat the press
// otherwise. The candidate lets `_on_release` tell this press from one made through
// `begin_pawn_press`.
bool PawnDragController::begin_undo_press(int pawn_id, const InputEvent& press)
{
    if (press.kind != InputEvent::Kind::PRESS || _decider().drag_returns(pawn_id).empty())
        return false;
    _undo_candidate = pawn_id;
    _begin(PAWN_PRESS, pawn_id, press);
    return true;
}

bool PawnDragController::begin_destination_press(const InputEvent& press, int hit_pawn_id)
{
    return press.kind == InputEvent::Kind::PRESS && _press_landing(_landing_at(press.position, hit_pawn_id), press);
}

bool PawnDragController::begin_press_behind(int hit_pawn_id, const InputEvent& press, float reach)
{
    const PawnFigure* hit = _pawns.get_pawn_body(hit_pawn_id);
    const int index = _landing_at(press.position, -1);
    if (!hit || index < 0 || press.kind != InputEvent::Kind::PRESS)
        return false;
    const Vec3 landing = _destinations[std::size_t(index)].world;
    const bool stands_there = cells_between(landing, hit->position()) < 0.5f;
    return !stands_there && glm::distance(_eye()->project(landing), press.position) < reach
        && _press_landing(index, press);
}

bool PawnDragController::begin_near_destination_press(const InputEvent& press, float reach)
{
    const Camera* eye = _eye();
    int nearest = -1;
    // `reach` shrinks to the distance of the nearest landing so far, so a later one must be nearer
    // still.
    for (int i = 0; eye && i < int(_destinations.size()); i++)
        if (const float distance = glm::distance(eye->project(_destinations[std::size_t(i)].world), press.position);
            distance < reach) {
            nearest = i;
            reach = distance;
        }
    return _press_landing(nearest, press);
}

bool PawnDragController::_press_landing(int index, const InputEvent& press)
{
    if (index < 0)
        return false;
    _begin(DESTINATION_PRESS, _shown_pawn, press);
    // Kept as a copy, since the list may be rebuilt before the release.
    _pressed_landing = _destinations[std::size_t(index)];
    // `_begin` has just cleared the hover, so this must follow it.
    _markers.set_hover(index);
    return true;
}

/// Returns the gesture that has ended. A dragged copy stays where it is.
PawnDragController::Gesture PawnDragController::_end_gesture()
{
    const Gesture ended = std::exchange(_gesture, NONE);
    _pawn = -1;
    _pressed_landing = {};
    set_process(false);
    _aim(-1);
    if (ended == PAWN_PRESS || ended == DRAGGING) {
        _undo_candidate = -1;
        queue_refresh();
    }
    return ended;
}

void PawnDragController::cancel()
{
    if (_gesture == NONE || _end_gesture() != DRAGGING)
        return;
    // The finger is still down. Its further movements are swallowed, or they would reach the
    // camera in the middle of a gesture.
    _spent_finger = _finger;
    if (_carried)
        _carried->fly_back();
}

void PawnDragController::reset()
{
    // Unlike `cancel`, this removes copy and marks at once, without flying back or fading.
    _drop_copy();
    _end_gesture();
    _undo_candidate = _shown_pawn = -1;
    _destinations.clear();
    _markers.clear_markers(true);
}

// ---------------------------------------------------------------------------------------------------------------------
// While pressed

bool PawnDragController::_on_input(const InputEvent& event)
{
    using Kind = InputEvent::Kind;
    // Movements of all fingers are held back until the spent finger sends something else, normally
    // its release.
    if (_spent_finger >= 0) {
        if (event.kind == Kind::MOVE)
            return true;
        if (event.finger == _spent_finger)
            _spent_finger = -1;
    }
    if (_gesture == NONE) {
        if (event.kind == Kind::MOVE && !event.is_touch() && !_destinations.empty())
            _markers.set_hover(destination_index_at(event.position));
        return false;
    }
    if (event.kind == Kind::PRESS) {
        // A second finger or another mouse button ends the gesture. The press itself is passed on,
        // so that others can use it.
        if (event.finger > 0 || (!event.is_touch() && event.button != PointerButton::LEFT))
            cancel();
        return false;
    }
    if (event.finger != _finger)
        return false;
    if (event.kind == Kind::MOVE)
        return _on_move(event);
    if (event.is_touch() || event.button == PointerButton::LEFT)
        _on_release(event);
    return false;
}

bool PawnDragController::_is_near_press(Vec2 point) const
{
    return glm::distance(point, _press_point) <= float(_pawns.board_tuning.drag_start_threshold);
}

/// Returns true to keep the movement from the camera.
bool PawnDragController::_on_move(const InputEvent& event)
{
    _pointer = event.position;
    const bool is_near = _is_near_press(_pointer);
    if (_gesture == DESTINATION_PRESS) {
        // A press on the selected pawn's head also hits the landing behind it, but may be the start of a drag.
        const bool is_on_pawn = _pawns.raycast_pawn_at(_press_point) == _pawn;
        // The movement began beside the pawn, so the press is dropped and the camera may have it.
        if (!is_near && !is_on_pawn)
            _end_gesture();
        if (is_near || !is_on_pawn)
            return is_on_pawn;
        // Falls through to the next test, so that the same movement already starts the drag.
        _gesture = PAWN_PRESS;
    }
    if (_gesture == PAWN_PRESS && !is_near)
        _start_drag();
    return true;
}

/// A thumb may slip off the landing, but not onto another one.
bool PawnDragController::_is_released_on(const DragOffer& landing, const InputEvent& release) const
{
    const auto is_it = [&](int index) {
        return index >= 0 && landing.is_same_landing(_destinations[std::size_t(index)]);
    };
    // A touch that ends over no landing still counts, while a mouse must end on the pressed one.
    const int index = destination_index_at(release.position);
    const int behind = _landing_at(release.position, -1); // even if a pawn stands before it
    return is_it(index) || is_it(behind) || (release.is_touch() && index < 0);
}

void PawnDragController::_on_release(const InputEvent& event)
{
    const bool is_tap = !event.is_cancelled && _is_near_press(event.position);
    const int pawn = _pawn;
    const int undo_candidate = _undo_candidate;
    const auto landing = _pressed_landing;
    // Picked before `_end_gesture`, which forgets the aim on which the hysteresis depends. The
    // place comes from the release itself, as the pointer may have moved since the last frame.
    const int target = _gesture == DRAGGING && !event.is_cancelled ? _pick(_place_carried(event.position)) : -1;
    switch (_end_gesture()) {
    case DRAGGING:
        _drop(target);
        break;
    case DESTINATION_PRESS:
        if (is_tap && _is_released_on(*landing, event))
            _decider().drag_play(pawn, *landing);
        break;
    case PAWN_PRESS:
        if (is_tap && undo_candidate >= 0)
            _tap_returning_pawn(undo_candidate, event.position);
        break;
    case NONE:
        break;
    }
}

/// The pawn can only be dragged back. A tap on it can still mean that the selected pawn should join it.
void PawnDragController::_tap_returning_pawn(int pawn_id, Vec2 place)
{
    // Another pawn must be selected for a tap to mean joining; the selected pawn cannot join
    // itself.
    const int index = _shown_pawn != pawn_id ? _landing_at(place, pawn_id) : -1;
    if (index < 0)
        return undo_press_tapped.emit(pawn_id);
    // A copy, so that the offer stays valid if the list is rebuilt while the move is played.
    const DragDestination landing = _destinations[std::size_t(index)];
    _decider().drag_play(_shown_pawn, landing);
}

// ---------------------------------------------------------------------------------------------------------------------
// Carrying

void PawnDragController::_start_drag()
{
    // Saved because `_end_gesture` resets `_pawn`. The tests below catch a refresh that ended the
    // gesture or shows another pawn.
    const int pawn = _pawn;
    if (_shown_pawn != pawn)
        _refresh();
    PawnFigure* figure = _pawns.get_pawn_body(pawn);
    if (_gesture != PAWN_PRESS || _shown_pawn != pawn || !figure) {
        if (_gesture != NONE)
            _end_gesture();
        return;
    }
    _gesture = DRAGGING;
    _show(pawn, _destinations_of(pawn));
    _carried = add<CarriedPawn>(*figure, _pawns.board_tuning);
    set_process(true);
}

void PawnDragController::process(double seconds)
{
    if (_gesture != DRAGGING || !_carried)
        return;
    _carry_point = _place_carried(_pointer);
    // The choice is made from the unpulled position. If the pull came first, it would hold the
    // pawn at the landing and distort the distances.
    _aim(_pick(_carry_point));
    auto target = _point_on_board(_carry_point, _carried->start.y);
    if (!target)
        return;
    if (const int index = get_target_index(); index >= 0)
        target = _landing_aim().pulled(*target, _destinations[std::size_t(index)].world);
    _carried->follow(*target + UP * CarriedPawn::LIFT_HEIGHT, seconds);
}

// `target` is an index into `_destinations`, which must not be rebuilt between `_pick` and here. A
// negative one sends the copy back.
void PawnDragController::_drop(int target)
{
    if (!_carried)
        return;
    if (target < 0)
        return _carried->fly_back();
    const int pawn = _carried->pawn_id;
    const DragDestination landing = _destinations[std::size_t(target)];
    if (!_pawns.board_tuning.direct_move_enabled) {
        _carried->ghost_origin(false);
        if (_decider().drag_play(pawn, landing))
            return _carried->fade_at(landing.world);
        _carried->ghost_origin(true);
        return _carried->fly_back();
    }
    // The pawn may take over the copy before `drag_play` returns.
    _handoff_pawn = pawn;
    const bool is_accepted = _decider().drag_play(pawn, landing);
    // If the pawn took the copy or the move was aborted during the call, there is nothing left to
    // do.
    if (_handoff_pawn != pawn || !_carried)
        return;
    // An accepted copy is lowered and waits there for its pawn or for `abort_handoff`.
    if (is_accepted)
        _carried->lower_to(landing.world);
    else
        abort_handoff();
}

std::optional<PawnDragController::Handoff> PawnDragController::take_direct_handoff(int pawn_id)
{
    if (!has_handoff(pawn_id) || !_carried)
        return {};
    // Read before `_drop_copy` lets go of the copy. The handoff works once: a second call finds
    // nothing.
    const Handoff handoff{_carried->position(), _carried->scale().x};
    _drop_copy();
    return handoff;
}

void PawnDragController::abort_handoff()
{
    // Clearing the number first makes further calls do nothing, so several events may call this
    // for the same move.
    if (std::exchange(_handoff_pawn, -1) >= 0 && _carried)
        _carried->fly_back();
}

void PawnDragController::_drop_copy()
{
    _handoff_pawn = -1;
    if (_carried)
        _carried->queue_free();
    _carried = {};
}
