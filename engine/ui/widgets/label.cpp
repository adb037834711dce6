#include "engine/ui/widgets/label.h"
#include "engine/ui/draw/canvas.h"

Label::Label(std::string text, std::string variation) : _text(std::move(text))
{
    set_variation(std::move(variation));
}

void Label::set_text(std::string text)
{
    if (!_filter || !_filter(text))
        write(std::move(text));
}

void Label::write(std::string text)
{
    if (_text != text) {
        _text = std::move(text);
        _text_changed();
    }
}

void Label::set_wrap(TextWrap wrap)
{
    _style.wrap = wrap;
    _text_changed();
}

void Label::set_most_lines(int count)
{
    _style.most_lines = count;
    _text_changed();
}

void Label::set_cut(bool cut)
{
    _may_be_cut = cut;
    _text_changed();
}

void Label::set_text_align(HorizontalAlign horizontal, Align vertical)
{
    _style.align = horizontal;
    _vertical = vertical;
    _text_changed();
}

void Label::_text_changed()
{
    _block_version = 0;
    content_changed();
    queue_redraw();
}

const TextBlock& Label::_block() const
{
    if (std::exchange(_block_version, look_version()) == look_version())
        return _made_block;
    TextStyle style = _style;
    style.font = theme_font("text");
    style.size = theme_number("text_size");
    style.line_spacing = theme_number("line_spacing");
    _made_block.set(shown_text(), style, _may_be_cut);
    return _made_block;
}

std::string Label::tooltip_text() const
{
    return !tooltip().empty() ? shown(tooltip()) : layout().is_cut() ? shown_text() : "";
}

void Label::draw(Canvas& canvas)
{
    _block().draw(
        canvas, {{}, size()}, _vertical, {theme_color("text"), theme_number("outline_size"), theme_color("outline")});
}
