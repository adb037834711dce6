/*
 * Remembers at most one press and compares later events with it. A touch that strays is dropped
 * for good, whereas a mouse may wander as long as it is released near the press.
 */
#include "game/table/board/hand/net_tap_detector.h"
#include <glm/geometric.hpp>

bool NetTapDetector::feed(const InputEvent& event, const std::function<bool()>& may_start)
{
    const bool is_other_button = !event.is_touch() && event.button != PointerButton::LEFT;
    const bool is_own = _press && event.finger == _press->finger;
    const bool is_near = _press && glm::distance(event.position, _press->place) <= MOVE_TOLERANCE_PX;
    switch (event.kind) {
    case InputEvent::Kind::PRESS:
        if (is_other_button)
            return false;
        // With a second finger it is a gesture, not a tap.
        _press = {};
        // `may_start` is asked only now, so a tap still counts if the answer changes before the
        // release.
        if (event.is_tap_down() && may_start())
            _press = {event.finger, event.position};
        return false;
    case InputEvent::Kind::MOVE:
        if (event.is_touch() && !(is_own && is_near))
            _press = {};
        return false;
    case InputEvent::Kind::RELEASE:
        if (!is_own || is_other_button)
            return false;
        _press = {};
        return is_near && !event.is_cancelled;
    default:
        return false;
    }
}
