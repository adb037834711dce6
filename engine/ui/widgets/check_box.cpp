#include "engine/ui/widgets/check_box.h"
#include "engine/ui/draw/canvas.h"

CheckBox::CheckBox(std::string text) : Button(std::move(text))
{
    set_toggle(true);
    set_text_align(HorizontalAlign::LEFT);
}

float CheckBox::beside_text() const
{
    return theme_number("box_size") + (block().is_empty() ? 0 : theme_number("gap"));
}

void CheckBox::draw(Canvas& canvas)
{
    const Sides margin = theme_box("normal").margin;
    const float side = theme_number("box_size");
    const Rect box{{margin.left, (size().y - side) / 2}, Vec2(side)};
    canvas.box(state_box(), {{}, size()});
    const float faded = is_disabled() ? 0.45f : 1;
    StyleBox look = theme_box(is_on() ? "box_on" : "box");
    look.fill.a *= faded;
    look.border_color.a *= faded;
    canvas.box(look, box);
    if (is_on()) {
        const Vec2 tick[] = {box.position + side * Vec2(0.25f, 0.52f), box.position + side * Vec2(0.43f, 0.7f),
            box.position + side * Vec2(0.76f, 0.32f)};
        canvas.polyline(tick, side * 0.12f, theme_color("tick"));
    }
    const float text = box.end().x + theme_number("gap");
    draw_text(canvas, {{text, margin.top}, {size().x - text - margin.right, size().y - margin.total().y}});
    draw_focus(canvas);
}
