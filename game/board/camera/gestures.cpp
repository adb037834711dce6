/*
 * Translates pointer events into gestures, with separate state for the mouse button and for the
 * fingers on the screen. One finger drags, more of them pinch, and END comes only when the last
 * one lifts.
 */
#include "game/board/camera/gestures.h"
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
        return _is_mouse_held ? Gesture{Gesture::DRAG, event.relative} : Gesture();
    // Ignores a press while already held and a release without a press: both make the two sides
    // equal.
    if (event.button != button || _is_mouse_held == (event.kind == Kind::PRESS))
        return {};
    _is_mouse_held = event.kind == Kind::PRESS;
    return {_is_mouse_held ? Gesture::BEGIN : Gesture::END};
}

Gesture Gestures::_read_touch(const InputEvent& event)
{
    const auto finger = std::ranges::find(_fingers, event.finger, &Finger::index);
    const bool is_known = finger != _fingers.end();
    if (event.kind == Kind::PRESS) {
        if (is_known)
            return {};
        _fingers.push_back({event.finger, event.position});
        // A third finger is tracked but begins nothing.
        return {_fingers.size() <= 2 ? Gesture::BEGIN : Gesture::NONE};
    }
    if (!is_known)
        return {};
    if (event.kind == Kind::RELEASE) {
        _fingers.erase(finger);
        return {_fingers.empty() ? Gesture::END : Gesture::NONE, {}, 0, event.is_cancelled};
    }
    // Measured before the finger's place is overwritten: fingers 100 apart that move to 130 give
    // 30. A third finger's move gives 0.
    const float spread = _spread();
    const Vec2 before = std::exchange(finger->place, event.position);
    if (_fingers.size() == 1)
        return {Gesture::DRAG, event.position - before};
    return {Gesture::PINCH, {}, _spread() - spread};
}

/// How far apart the first two fingers are.
float Gestures::_spread() const
{
    return _fingers.size() < 2 ? 0 : glm::distance(_fingers[0].place, _fingers[1].place);
}
