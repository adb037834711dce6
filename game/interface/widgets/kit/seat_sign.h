#pragma once
#include "engine/ui/draw/canvas.h"

/// The sign of a seat, in the interface and on the board: a drop, a clover leaf, a heart or a sun. It is for players
/// who can't tell the colours apart.
class SeatSign {
public:
    static void draw(Canvas& canvas, int seat, const Rect& rect, Color color);
    /// About 2 wide and high, with its centre at 0.
    static std::vector<Vec2> outline(int seat);
};

/// A star whose tips are at the distance 1 from its centre, and the corners between them at the distance `notch`.
std::vector<Vec2> star_outline(int tips, float notch);
