/*
 * Draws an icon with its function or, failing that, with its texture.
 */
#include "engine/ui/icon.h"
#include "engine/ui/draw/canvas.h"

void Icon::draw(Canvas& canvas, const Rect& rect, Color color) const
{
    if (paint)
        paint(canvas, rect, color);
    else if (texture)
        canvas.picture(texture, rect, color);
}
