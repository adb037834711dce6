#pragma once
#include "engine/base/geometry.h"

/// Returns where the player aims while dragging something over the board. A finger hides the cell beneath it, so the
/// aim is above the finger.
inline Vec2 finger_aim(Vec2 pointer, bool is_touch)
{
    constexpr float ABOVE = 52;
    return pointer - Vec2(0, is_touch ? ABOVE : 0);
}
