/*
 * Draws surfaces: panels with the theme's box, and a fill of one colour. The panel that fits its
 * children adds the box's margins when it measures and takes the same margins off when it places
 * them, so both sides have to change together.
 */
#include "engine/ui/widgets/panel.h"
#include "engine/ui/draw/canvas.h"

Panel::Panel(std::string variation)
{
    set_variation(std::move(variation));
    set_pointer_mode(PointerMode::STOP);
}

void Panel::draw(Canvas& canvas)
{
    canvas.box(theme_box("panel"), {{}, size()});
}

PanelBox::PanelBox(std::string variation)
{
    set_variation(std::move(variation));
    set_pointer_mode(PointerMode::STOP);
}

float PanelBox::content_width() const
{
    return widest_minimum() + theme_box("panel").margin.total().x;
}

float PanelBox::content_natural_width() const
{
    return widest_natural() + theme_box("panel").margin.total().x;
}

float PanelBox::content_height(float width) const
{
    const Vec2 margins = theme_box("panel").margin.total();
    // The children are measured at the width they will really get: with margins of 8 on each side,
    // 84 of 100.
    return highest_for(width - margins.x) + margins.y;
}

void PanelBox::arrange()
{
    const Sides margin = theme_box("panel").margin;
    // All children get the same rectangle, so several of them lie on top of each other.
    for (Control* part : parts())
        put(*part, {{margin.left, margin.top}, size() - margin.total()});
}

void PanelBox::draw(Canvas& canvas)
{
    canvas.box(theme_box("panel"), {{}, size()});
}

void ColorFill::set_color(Color color)
{
    if (std::exchange(_color, color) != color)
        queue_redraw();
}

void ColorFill::draw(Canvas& canvas)
{
    canvas.rect({{}, size()}, _color);
}
