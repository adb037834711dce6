/*
 * Chooses the side of the finger from the room available, and remembers it so that the pawn
 * doesn't flicker between both.
 */
#include "game/table/board/hand/carry_side.h"

Vec2 CarrySide::place(Vec2 finger, float offset, const Rect& room)
{
    const float above = finger.y - offset;
    const bool fits_above = above >= room.position.y;
    const bool fits_below = finger.y + offset <= room.end().y;
    if (side < 0)
        side = !fits_above && fits_below ? 1 : -1;
    else if (above >= room.position.y + CARRY_FLIP_BACK_MARGIN || (!fits_below && fits_above))
        side = -1;
    return glm::clamp(Vec2(finger.x, finger.y + float(side) * offset), room.position, room.end());
}
