/*
 * Builds box styles in small steps: bordered() starts from a flat box, lit(), paper() and
 * focus_ring() start from bordered(), and padded(), raised() and stacked() change or combine
 * finished boxes. Boxes travel by value, so a caller's box stays as it was.
 */
#include "game/interface/theme/ingredients.h"
#include "engine/ui/draw/canvas.h"

StyleBox lit(Color fill, float radius)
{
    StyleBox box = bordered(fill, ink::MOONLIGHT.with_alpha(0.22f), radius, 1);
    box.has_gradient = true;
    box.fill_below = fill.darkened(0.12f);
    return box;
}

StyleBox bordered(Color fill, Color line, float radius, float width)
{
    StyleBox box = StyleBox::flat(fill, radius);
    box.border = Sides::all(width);
    box.border_color = line;
    return box;
}

StyleBox padded(StyleBox box, const Sides& margin)
{
    box.margin = margin;
    return box;
}

StyleBox paper(Color fill, Color edge, float depth)
{
    StyleBox box = bordered(fill, ink::DARK, 16, 3);
    box.shadow_offset = {0, depth};
    box.shadow_color = edge;
    return box;
}

StyleBox raised(StyleBox box, float size, float offset, float opacity)
{
    box.shadow_size = size;
    box.shadow_offset = {0, offset};
    box.shadow_color = {0, 0, 0, opacity};
    return box;
}

StyleBox focus_ring(float radius)
{
    // The corner radius grows by the same 3 as the box, which keeps the ring even around the
    // corners: a radius of 14 becomes 17.
    StyleBox box = bordered(ink::NONE, ink::WHITE.with_alpha(0.9f), radius + 3, 3);
    box.expand = Sides::all(3);
    return box;
}

StyleBox stacked(std::vector<StyleBox> boxes)
{
    // Copied before the vector moves into the closure; the list must hold at least one box.
    StyleBox box = boxes.back();
    box.paint = [boxes = std::move(boxes)](Canvas& canvas, const Rect& rect) {
        for (const StyleBox& one : boxes)
            canvas.box(one, rect);
    };
    return box;
}
