#pragma once
#include "engine/base/geometry.h"

/// Keeps a dragged pawn away from the finger, which would hide it: above the finger, or below it if there is no room.
struct CarrySide {
    /// How much spare room there has to be above the finger before the pawn returns there.
    static constexpr float CARRY_FLIP_BACK_MARGIN = 24;

    int side = -1; ///< -1: above, 1: below

    /// Returns the pawn's position, which is within `room`. `offset` is its distance from the finger.
    Vec2 place(Vec2 finger, float offset, const Rect& room);
};
