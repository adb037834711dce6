/*
 * Shows a text through a text block that does the layout and the drawing, unless a filter holds a
 * new text back.
 */
#include "engine/ui/widgets/label.h"

Label::Label(std::string text, std::string variation) : _block(*this, std::move(text))
{
    set_variation(std::move(variation));
}

void Label::set_text(std::string text)
{
    if (!_filter || !_filter(text))
        write(std::move(text));
}

void Label::set_text_vertical(Align align)
{
    _vertical = align;
    queue_redraw();
}

std::string Label::tooltip_text() const
{
    // A tooltip that has been set wins over the whole text, which is only offered when it is cut.
    return !tooltip().empty() ? shown(tooltip()) : layout().is_cut() ? shown_text() : "";
}

void Label::draw(Canvas& canvas)
{
    _block.draw(canvas, {{}, size()}, _vertical, theme_color("text"));
}
