/*
 * Draws the outline that belongs to a seat into a given rectangle, in a given colour.
 */
#include "game/widgets/kit/seat_sign.h"
#include "game/widgets/icons/outline.h"

void SeatSign::draw(Canvas& canvas, int seat, const Rect& rect, Color color)
{
    // Static, so the paths are built once, at the first call.
    static const Outline SIGNS[] = {
        Outline("O 12 12 8.5"),
        Outline("M 12 2.5 L 22 20 L 2 20 Z"),
        Outline("M 4.5 4.5 L 19.5 4.5 L 19.5 19.5 L 4.5 19.5 Z"),
        Outline("M 12 1.5 L 15 8.7 L 22.8 9.3 L 16.9 14.4 L 18.7 22 L 12 17.9 L 5.3 22 L 7.1 14.4 L 1.2 9.3 L 9 8.7 Z"),
    };
    // Seats outside 0 to 3 draw nothing.
    if (seat >= 0 && seat < int(std::size(SIGNS)))
        SIGNS[seat].draw(canvas, rect, color);
}
