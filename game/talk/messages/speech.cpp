/*
 * Measures and draws a message bubble from one cached layout. show() drops that layout when the
 * words or the look change, and size_within() creates it again for the width that the parent
 * offers. draw() uses the latest layout and creates none itself, so until size_within() has been
 * called after a change, only the panel appears.
 */
#include "game/talk/messages/speech.h"
#include "engine/base/text.h"
#include "engine/ui/draw/canvas.h"

void Speech::show(Words words, const Look& look)
{
    // Equal content keeps the layout, so showing the same message repeatedly costs no new
    // measuring.
    if (words == _words && look == _look)
        return;
    _words = std::move(words);
    _look = look;
    _layout.reset();
    content_changed();
    queue_redraw();
}

Vec2 Speech::size_within(float widest) const
{
    // The theme's version is part of the check because fonts and sizes come from the theme, and
    // may change while the width stays the same.
    if (!_layout || _layout->widest != widest || _layout->version != look_version())
        _layout = _lay_out(widest);
    return _layout->size;
}

Speech::Layout Speech::_lay_out(float widest) const
{
    constexpr float NARROWEST = 24, TIME_GAP = 8;
    // The minimum keeps the wrapping width positive even if the padding takes up all of the
    // offered width.
    const float room = std::max(widest - _look.padding.total().x, NARROWEST);
    const auto line = [&](const std::string& text, std::string_view role) {
        return TextLayout(text, {.font = theme_font("text", role), .size = theme_number("text_size", role)}, room);
    };
    const TextStyle style{.font = theme_font("text", "ChatText"),
        .size = _look.text_size,
        .line_spacing = theme_number("line_spacing", "ChatText"),
        .wrap = TextWrap::WORDS};
    Layout layout{widest, look_version(), line(_words.author, "ChatAuthor"), {_words.text, style, room},
        line(_words.time, "ChatMeta")};
    const TextLayout& text = layout.text;
    // An empty author still has a layout, but must not take up a line.
    layout.author_height = _words.author.empty() ? 0 : layout.author.size().y;
    Vec2 inside(std::max(text.size().x, layout.author.size().x), layout.author_height + text.size().y);
    if (!_words.time.empty()) {
        const int last = text.line_count() - 1;
        const float beside = text.line_width(last) + TIME_GAP + layout.time.size().x;
        // With a width of 300 and the default padding, room is 276. A last line of 200 and a time
        // of 40 need 200 + 8 + 40 = 248 and fit side by side; a last line of 240 needs 288, so the
        // time goes below.
        const bool is_below = _look.is_time_below || beside > room;
        inside.x = std::max(inside.x, is_below ? layout.time.size().x : beside);
        // The time ends at the right edge of the content. Beside the text, the difference of the
        // ascents puts both on the same baseline although their fonts differ in size.
        layout.time_place = {inside.x - layout.time.size().x,
            is_below ? inside.y
                     : layout.author_height + float(last) * text.line_height() + text.ascent() - layout.time.ascent()};
        inside.y += is_below ? layout.time.size().y : 0;
    }
    layout.size = glm::ceil(inside + _look.padding.total());
    return layout;
}

void Speech::draw(Canvas& canvas)
{
    canvas.box(theme_box("panel"), {{}, size()});
    if (!_layout)
        return;
    // Many accents on one letter would extend over other messages.
    const bool is_heaped = text_length(_words.text) > 3 * _layout->text.character_count();
    if (is_heaped)
        canvas.push_clip({{}, size()});
    _draw_text(canvas, *_layout);
    if (is_heaped)
        canvas.pop();
}

void Speech::_draw_text(Canvas& canvas, const Layout& layout) const
{
    constexpr float FAINT = 0.62f;
    const Vec2 from(_look.padding.left, _look.padding.top);
    if (!_words.author.empty())
        canvas.layout(layout.author, from, _look.author.value_or(theme_color("text", "ChatAuthor")));
    canvas.layout(
        layout.text, from + Vec2(0, layout.author_height), _look.text.value_or(theme_color("text", "ChatText")));
    // If the look sets its own text colour, the time is a fainter shade of it, as the theme's
    // colour may not suit that bubble.
    if (!_words.time.empty())
        canvas.layout(layout.time, from + layout.time_place,
            _look.text ? _look.text->with_alpha(FAINT) : theme_color("text", "ChatMeta"));
}
