#pragma once
#include "engine/base/geometry.h"

/// Where somebody aims who carries a thing over the board: a finger hides the cell beneath it, so it aims above itself.
inline Vec2 finger_aim(Vec2 pointer, bool is_touch)
{
    constexpr float ABOVE = 52;
    return pointer - Vec2(0, is_touch ? ABOVE : 0);
}
