#include "engine/ui/widgets/text_block.h"
#include "engine/ui/draw/canvas.h"

void TextBlock::set(std::string text, const TextStyle& style, bool may_be_cut)
{
    _text = std::move(text);
    _style = style;
    _may_be_cut = may_be_cut;
    _line.reset();
    _lines.reset();
}

const TextLayout& TextBlock::_on_one_line() const
{
    if (!_line) {
        TextStyle style = _style;
        style.wrap = TextWrap::NONE;
        _line.emplace(_text, style);
    }
    return *_line;
}

const TextLayout& TextBlock::at(float width) const
{
    const TextLayout& line = _on_one_line();
    if ((_style.wrap == TextWrap::NONE && !_may_be_cut) || line.size().x <= width)
        return line;
    if (!_lines || _lines_width != width) {
        _lines.emplace(_text, _style, std::max(width, 1.0f));
        _lines_width = width;
    }
    return *_lines;
}

void TextBlock::draw(Canvas& canvas, const Rect& room, Align vertical, const Ink& ink) const
{
    const TextLayout& text = at(room.size.x);
    Vec2 free = room.size - text.size();
    // What was laid out in the width is aligned in it already.
    const bool is_aligned = !_line || &text != &*_line || _style.align == HorizontalAlign::LEFT;
    free.x *= is_aligned ? 0 : _style.align == HorizontalAlign::CENTER ? 0.5f : 1;
    free.y *= vertical == Align::START ? 0 : vertical == Align::END ? 1 : 0.5f;
    canvas.layout(text, room.position + free, ink.color, ink.outline, ink.outline_color);
}
