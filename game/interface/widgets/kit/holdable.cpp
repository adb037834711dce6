/*
 * Passes a press on as its beginning, moves and end, each a copy of the event with its position
 * converted to interface coordinates.
 */
#include "game/interface/widgets/kit/holdable.h"

bool Holdable::pointer_event(const InputEvent& event)
{
    InputEvent reported = event;
    reported.position = to_interface() * event.position;
    if (event.is_tap_down())
        return press_begins(reported);
    if (event.kind == InputEvent::Kind::MOVE && event.is_held)
        press_moved.emit(reported);
    else if (event.is_tap_up())
        press_ended.emit(reported);
    return false;
}
