/*
 * Draws a rounded board with a gradient from light to dark wood, a bright rim and a thin dark line
 * inside it.
 */
#include "game/lobby/table_top.h"
#include "engine/ui/draw/canvas.h"

void TableTop::draw(Canvas& canvas)
{
    constexpr float ROUNDING = 26, RIM = 5;
    const Color light = Color::hex("#A8683A"), dark = Color::hex("#6E3D22"), rim = Color::hex("#D99A55");
    StyleBox wood = StyleBox::flat(light, ROUNDING);
    wood.has_gradient = true;
    wood.fill_below = dark;
    canvas.box(wood, {{}, size()});
    canvas.rounded_outline({{}, size()}, ROUNDING, RIM, rim);
    // Inset by 5 + 2 = 7 on each side; the radius shrinks equally, to 19, so the corners stay
    // parallel.
    canvas.rounded_outline({Vec2(RIM + 2), size() - 2 * (RIM + 2)}, ROUNDING - RIM - 2, 1.5f, dark.with_alpha(0.7f));
}
