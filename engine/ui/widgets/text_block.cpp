/*
 * Measures and draws the text of a widget through one lazily filled cache. Setters end in
 * _changed(), which makes the cache stale and tells the owner; the next question about the text
 * rebuilds it in _updated_cache() from the owner's theme and translation. The cache holds a single
 * layout, so a reference from at() lasts only until another width is asked for or the cache is
 * reset.
 */
#include "engine/ui/widgets/text_block.h"
#include "engine/ui/draw/canvas.h"

TextBlock::TextBlock(Control& owner, std::string text, HorizontalAlign align)
    : _owner(owner),
      _text(std::move(text)),
      _style{.align = align}
{
}

void TextBlock::set_text(std::string text)
{
    // Equal text with marks still has to be replaced, because the marks of earlier runs must go.
    if (_text == text && _marks.empty())
        return;
    _text = std::move(text);
    _marks.clear();
    _changed();
}

void TextBlock::append(const TextRun& run)
{
    _marks.push_back({_text.size(), run.color, run.is_bold});
    _text += run.text;
    _changed();
}

void TextBlock::set_align(HorizontalAlign align)
{
    _style.align = align;
    _changed();
}

void TextBlock::set_wrap(TextWrap wrap)
{
    _style.wrap = wrap;
    _changed();
}

void TextBlock::set_most_lines(int count)
{
    _style.most_lines = count;
    _changed();
}

void TextBlock::set_cut(bool cut)
{
    _may_be_cut = cut;
    _changed();
}

void TextBlock::_changed()
{
    // Makes the comparison in _updated_cache() fail, provided that look_version() is never 0.
    _cache.version = 0;
    _owner.content_changed();
    _owner.queue_redraw();
}

/// Returns the cached measurements, after resetting them if the text, the widget's theme or the language has changed.
TextBlock::Cache& TextBlock::_updated_cache() const
{
    if (_cache.version == _owner.look_version())
        return _cache;
    _cache = {.version = _owner.look_version()};
    _style.font = _owner.theme_font("text");
    _style.size = _owner.theme_number("text_size");
    _style.line_spacing = _owner.theme_number("line_spacing");
    // Each run is translated separately.
    std::size_t start = 0;
    const auto show_up_to = [&](std::size_t end) {
        _cache.text += _owner.shown(_text.substr(start, end - start));
        start = end;
    };
    // Copies the mark, since its start has to move to the translated text: after "Hi " shown as
    // "Salut ", 3 becomes 6.
    for (TextMark mark : _marks) {
        show_up_to(mark.start);
        mark.start = _cache.text.size();
        _cache.marks.push_back(mark);
    }
    show_up_to(_text.size());
    return _cache;
}

const TextLayout& TextBlock::_laid_out(float width) const
{
    Cache& cache = _updated_cache();
    if (!cache.layout || cache.layout_width != width) {
        TextStyle style = _style;
        if (width == 0)
            style.wrap = TextWrap::NONE;
        cache.layout.emplace(cache.text, style, width, cache.marks);
        cache.layout_width = width;
    }
    return *cache.layout;
}

float TextBlock::_width() const
{
    Cache& cache = _updated_cache();
    if (cache.width < 0)
        cache.width = _laid_out(0).size().x;
    return cache.width;
}

const TextLayout& TextBlock::at(float width) const
{
    // A text that may neither wrap nor be cut stays on one line, even if it is wider than the
    // room.
    const bool may_be_narrower = _style.wrap != TextWrap::NONE || _may_be_cut;
    return _laid_out(may_be_narrower && width > 0 && width < _width() ? width : 0);
}

void TextBlock::draw(Canvas& canvas, const Rect& room, Align vertical, Color color) const
{
    const TextLayout& text = at(room.size.x);
    Vec2 free = room.size - text.size();
    // A text that was laid out in a given width is already aligned in it.
    const bool is_aligned = _cache.layout_width > 0 || _style.align == HorizontalAlign::LEFT;
    // With 40 free beside an unwrapped text, the centred one moves by 20 and the right-aligned one
    // by 40.
    free.x *= is_aligned ? 0 : _style.align == HorizontalAlign::CENTER ? 0.5f : 1;
    free.y *= vertical == Align::START ? 0 : vertical == Align::END ? 1 : 0.5f;
    canvas.layout(
        text, room.position + free, color, _owner.theme_number("outline_size"), _owner.theme_color("outline"));
}
