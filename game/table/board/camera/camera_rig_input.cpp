/*
 * Passes the player's input on to whichever view is in use. One handler only records activity and
 * lets a press stop a gliding view. The other ends close-ups, has `_gestures` interpret the event,
 * and applies the result to the view before the camera is composed again.
 */
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/camera/camera_rig.h"

// How the rig responds to gestures.

using Kind = InputEvent::Kind;

void CameraRig::_on_any_input(const InputEvent& event)
{
    if (event.kind == Kind::MOVE && !event.is_held && !event.is_touch())
        return; // the mouse moves without a button held
    _active_at = _now();
    if (event.kind == Kind::RELEASE)
        _is_held = false;
    if (event.kind == Kind::PRESS)
        _press_caught_spin = _view().catch_glide();
    _wake();
}

void CameraRig::_on_free_input(const InputEvent& event)
{
    // A turn of the wheel or a pinch on a trackpad ends the close-up too, but only a press keeps
    // new ones away until the release.
    if (event.kind == Kind::PRESS || event.kind == Kind::WHEEL || event.kind == Kind::MAGNIFY)
        _yield_to_player(event.kind == Kind::PRESS);
    const bool is_from_above = _base_mode == MULTI_ORTHO;
    // Read even while adjusting is disabled, so that `_gestures` still knows which fingers and
    // buttons are down when it is enabled again.
    const Gesture gesture = _gestures.read(event, is_from_above ? PointerButton::LEFT : PointerButton::RIGHT);
    if (is_from_above && !_ortho_adjust_enabled)
        return;
    if (event.kind == Kind::WHEEL)
        _view().wheel(event.relative.y);
    _follow(gesture);
    // Capture the mouse while it turns the view, so that the turn doesn't end at the screen's edge.
    if (!is_from_above)
        _hold_pointer(_gestures.is_mouse_held());
}

void CameraRig::_follow(const Gesture& gesture)
{
    switch (gesture.kind) {
    case Gesture::NONE:
        return;
    case Gesture::BEGIN:
        return _view().begin_gesture(_now());
    case Gesture::DRAG:
        _view().drag(gesture.movement, 1 / _camera.units_at(_board_center()), _now());
        break;
    case Gesture::PINCH:
        _view().pinch(gesture.spread);
        break;
    case Gesture::END:
        // With reduced motion, even a fast swipe ends without a fling.
        _view().end_gesture(_now(), gesture.is_swipe && !Motion::reduced());
        break;
    }
    _compose();
}

void CameraRig::_hold_pointer(bool holds)
{
    // This runs for each event in the view from the side, so only a change reaches the device.
    if (std::exchange(_holds_pointer, holds) == holds)
        return;
    if (auto* device = find_service<Device>())
        device->capture_pointer(holds);
}

void CameraRig::_abort_gesture()
{
    // Fingers that are still down become unknown, so their later moves and releases are ignored
    // until they press again.
    _gestures = {};
    _is_held = false;
    _hold_pointer(false);
}

void CameraRig::set_ortho_adjust_enabled(bool enabled)
{
    _ortho_adjust_enabled = enabled;
    if (!enabled)
        _top.reset_adjustments();
    _compose();
}
