#pragma once
#include "engine/base/geometry.h"

/// The distance from the place that the player aims at to their finger. A finger hides the cell beneath it, so the aim
/// is above the finger.
inline constexpr Vec2 AIM_TO_FINGER{0, 52};

/// Returns where the player aims while dragging something over the board.
inline Vec2 finger_aim(Vec2 pointer, bool is_touch)
{
    return is_touch ? pointer - AIM_TO_FINGER : pointer;
}
