#pragma once
#include "engine/ui/draw/canvas.h"

/// The sign of a seat: who cannot tell the colours apart tells the shapes. Disc, triangle, square and star.
class SeatSign {
public:
    static void draw(Canvas& canvas, int seat, const Rect& rect, Color color);
};
