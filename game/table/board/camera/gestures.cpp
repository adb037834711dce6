/*
 * Reduces mouse and touch events to one stream of gestures. Both paths share `_press`, `_drag` and
 * `_release`, which hold back BEGIN while the press may still be a tap. Between BEGIN and END come
 * DRAG, or PINCH while several fingers are down.
 */
#include "game/table/board/camera/gestures.h"
#include "game/table/board/board_roll_trigger.h"
#include <algorithm>
#include <glm/geometric.hpp>

using Kind = InputEvent::Kind;

Gesture Gestures::read(const InputEvent& event, PointerButton mouse_button)
{
    if (!event.is_pointer())
        return {};
    return event.is_touch() ? _read_touch(event) : _read_mouse(event, mouse_button);
}

Gesture Gestures::_read_mouse(const InputEvent& event, PointerButton button)
{
    if (event.kind == Kind::MOVE)
        return _is_mouse_held ? _drag(event.relative) : Gesture();
    // Skips other buttons, a second press while the button is held, and a release without a press.
    if (event.button != button || _is_mouse_held == (event.kind == Kind::PRESS))
        return {};
    _is_mouse_held = event.kind == Kind::PRESS;
    return _is_mouse_held ? _press(button == PointerButton::LEFT) : _release(event.is_cancelled);
}

Gesture Gestures::_read_touch(const InputEvent& event)
{
    const auto finger = std::ranges::find(_fingers, event.finger, &Finger::index);
    const bool is_known = finger != _fingers.end();
    if (event.kind == Kind::PRESS) {
        if (is_known)
            return {};
        _fingers.push_back({event.finger, event.position});
        // A second finger rules out a tap and begins at once. Further fingers are tracked but
        // begin nothing.
        return _fingers.size() <= 2 ? _press(_fingers.size() == 1) : Gesture();
    }
    if (!is_known)
        return {};
    if (event.kind == Kind::RELEASE) {
        _fingers.erase(finger);
        // The gesture lasts until the last finger is lifted, so a pinch can go on as a drag with
        // the finger that remains.
        return _fingers.empty() ? _release(event.is_cancelled) : Gesture();
    }
    // Must be measured before the finger's place is updated. If the distance grows from 100 to
    // 130, the pinch reports 30.
    const float spread = _spread();
    const Vec2 before = std::exchange(finger->place, event.position);
    if (_fingers.size() == 1)
        return _drag(event.position - before);
    return {Gesture::PINCH, {}, _spread() - spread};
}

Gesture Gestures::_press(bool may_be_tap)
{
    _travel = {};
    _is_swipe = false;
    _has_begun = !may_be_tap;
    return {_has_begun ? Gesture::BEGIN : Gesture::NONE};
}

Gesture Gestures::_drag(Vec2 movement)
{
    // Adds up directions, not lengths, so trembling by 3 to the right and 3 back comes to 0.
    _travel += movement;
    _is_swipe |= glm::length(_travel) > BoardRollTrigger::CLICK_MOVE_TOLERANCE_PX;
    if (_has_begun)
        return {Gesture::DRAG, movement};
    // The movement that crosses the tolerance only begins the gesture and isn't passed on, so the
    // view starts without a jump.
    _has_begun = _is_swipe;
    return {_has_begun ? Gesture::BEGIN : Gesture::NONE};
}

Gesture Gestures::_release(bool is_cancelled)
{
    // A tap never began, so it has no END either.
    if (!std::exchange(_has_begun, false))
        return {};
    return {.kind = Gesture::END, .is_swipe = _is_swipe && !is_cancelled};
}

/// Returns the distance between the first two fingers, or 0 if there is only one.
float Gestures::_spread() const
{
    return _fingers.size() < 2 ? 0 : glm::distance(_fingers[0].place, _fingers[1].place);
}
