#pragma once
#include "engine/base/geometry.h"

/// Holds a carried pawn away from the finger, which would hide it: above it, or below where there is no room.
struct CarrySide {
    /// So much more room has to be above before it goes back there.
    static constexpr float CARRY_FLIP_BACK_MARGIN = 24;

    int side = -1; ///< -1: above, 1: below

    /// Within `room`.
    Vec2 place(Vec2 finger, float offset, const Rect& room);
};
