#pragma once
#include "engine/ui/draw/canvas.h"

/// The sign of a seat, in the interface as on the board: whoever cannot tell the colours apart tells the shapes. A
/// drop, a clover leaf, a heart and a sun.
class SeatSign {
public:
    static void draw(Canvas& canvas, int seat, const Rect& rect, Color color);
    /// About 2 across, its middle at 0.
    static std::vector<Vec2> outline(int seat);
};

/// A star whose tips are 1 away from its middle, and the corners between them `notch`.
std::vector<Vec2> star_outline(int tips, float notch);
