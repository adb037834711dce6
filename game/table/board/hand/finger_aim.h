#pragma once
#include "engine/base/geometry.h"

/// How far above their finger the player aims, as a finger hides the cell beneath it.
inline constexpr Vec2 TOUCH_LIFT{0, 52};

/// Returns where the player aims while dragging something over the board.
inline Vec2 finger_aim(Vec2 pointer, bool is_touch)
{
    return is_touch ? pointer - TOUCH_LIFT : pointer;
}
