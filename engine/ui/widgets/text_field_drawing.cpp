/*
 * Computes the geometry of a text field and draws it. The layout is built when first needed and
 * kept until the text, the theme or, with many lines, the width changes. A single line is laid out
 * without a width, so its alignment is added as an indent while drawing, and the pointer code has
 * to subtract the same indent. Caret, selection and text share the coordinates of the layout,
 * which draw() shifts by the scroll position.
 */
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/text_field.h"

TextStyle TextField::_style() const
{
    TextStyle style{.font = theme_font("text"), .size = theme_number("text_size"), .align = _text_align};
    style.wrap = has_many_lines() ? TextWrap::WORDS : TextWrap::NONE;
    // The field scrolls to what doesn't fit, so the layout must keep the whole text.
    style.ellipsis = false;
    return style;
}

const TextLayout& TextField::layout_at(float width) const
{
    const bool is_old = std::exchange(_layout_version, look_version()) != look_version();
    // The width doesn't matter to a single line, which therefore survives a resize.
    if (!_layout || is_old || (has_many_lines() && _layout_width != width)) {
        std::string text = _editor.shown_text();
        if (_is_masked) {
            std::string dots;
            // Writes one dot for each character, including those being composed, so that the
            // editor's positions also hold in the masked layout.
            for (int i = 0, count = TextLayout(text, {}).character_count(); i < count; i++)
                dots += "•";
            text = dots;
        }
        _layout.emplace(text, _style(), has_many_lines() ? std::max(width, 0.0f) : 0);
        _layout_width = width;
    }
    return *_layout;
}

const TextLayout& TextField::layout() const
{
    return layout_at(_text_rect().size.x);
}

// Reads _layout directly, because layout() calls this method and would never return.
Rect TextField::_text_rect() const
{
    Rect room{{margin().left, margin().top}, size() - margin().total()};
    // The space of the cross is kept free even while it is hidden, so the text doesn't jump when
    // the first letter is typed. In a field of 200 by 40 with margins of 10, the icon starts at
    // 170 and the area of the cross at 156, which leaves 146 for the text.
    if (_icon || _has_clear_button)
        room.size.x = (_has_clear_button ? _clear_rect() : _icon_rect().grown(4)).position.x - room.position.x;
    if (has_many_lines())
        return room;
    // A single line is centred vertically, and aligned horizontally if it fits.
    const float line =
        _layout ? _layout->line_height() : text_line_height(theme_font("text"), theme_number("text_size"));
    room.position.y += (room.size.y - line) / 2;
    room.size.y = line;
    return room;
}

float TextField::_indent() const
{
    // Many lines are laid out in a real width and are already aligned in it.
    if (has_many_lines() || _text_align == HorizontalAlign::LEFT)
        return 0;
    const float free = std::max(0.0f, _text_rect().size.x - layout().size().x);
    return _text_align == HorizontalAlign::CENTER ? free / 2 : free;
}

Rect TextField::_icon_rect() const
{
    const float side = size().y - margin().total().y;
    return {{size().x - margin().right - side, margin().top}, Vec2(side)};
}

Rect TextField::_clear_rect() const
{
    constexpr float FINGER = 48;
    const Rect icon = _icon_rect();
    // Grows an icon of 20 by 14 on each side to reach 48, and by the right margin at least, so
    // that the area extends to the edge of the field.
    return icon.grown(std::max(margin().right, (FINGER - icon.size.x) / 2));
}

float TextField::content_width() const
{
    return margin().total().x + theme_number("text_size") * 4;
}

float TextField::content_height(float) const
{
    return std::ceil(text_line_height(theme_font("text"), theme_number("text_size"))) + margin().total().y;
}

void TextField::draw(Canvas& canvas)
{
    canvas.box(theme_box(!_is_editable ? "disabled" : has_focus() ? "focus" : "normal"), {{}, size()});
    const Rect room = _text_rect();
    const Vec2 beyond(1, has_many_lines() ? 0 : 1); // no part of the lines above and below shows
    canvas.push_clip({room.position - beyond, room.size + 2.f * beyond});
    // Sits inside the clip, so two pops are needed; the cross and the icon are drawn after both
    // and aren't clipped or scrolled.
    canvas.push({.origin = room.position - _scroll + Vec2(_indent(), 0)});
    _draw_text(canvas);
    canvas.pop();
    canvas.pop();
    if (_shows_cross()) {
        const Vec2 center = _icon_rect().center();
        const Vec2 arm(5, 5), other(5, -5);
        const Color color = theme_color("placeholder");
        canvas.line(center - arm, center + arm, 2, color);
        canvas.line(center - other, center + other, 2, color);
    } else if (_icon)
        _icon.draw(canvas, _icon_rect(), theme_color("placeholder"));
}

void TextField::_draw_text(Canvas& canvas)
{
    const TextLayout& text = layout();
    // The layout includes composed text, so the placeholder disappears as soon as a composition
    // begins. It is aligned in its own width, hence the negative indent that cancels the one in
    // the origin.
    if (text.character_count() == 0 && !_placeholder.empty()) {
        TextStyle style = _style();
        style.ellipsis = true;
        const float width = _text_rect().size.x;
        canvas.layout(TextLayout(shown(_placeholder), style, width), {-_indent(), 0}, theme_color("placeholder"));
    }
    // Drawn before the text so that the letters stay on top.
    if (_editor.has_selection() && has_focus())
        for (const Rect& part : text.selection(_editor.selection_start(), _editor.selection_end()))
            canvas.rect(part, theme_color("selection"));
    canvas.layout(text, {}, theme_color("text"));
    // The text being composed is underlined.
    if (_editor.is_composing())
        for (const Rect& part : text.selection(_editor.caret(), _editor.shown_caret()))
            canvas.rect({{part.position.x, part.end().y - 2}, {part.size.x, 1.5f}}, theme_color("text"));
    if (_shows_caret) {
        const Rect caret = text.caret(_editor.shown_caret());
        canvas.rect({caret.position, {2, caret.size.y}}, theme_color("caret"));
    }
}
