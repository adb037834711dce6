/*
 * Turns a shaped text into lines and placed glyphs. The constructor does all the work: it shapes
 * the text, records the font's measures, breaks the lines and then places them. Until _place runs,
 * widths are shares of the font size; there they become pixels. Breaking decides which characters
 * a line has and whether it ends in an ellipsis, and placing goes through the same lines to set
 * their x, the spans of the characters and the glyphs. Everything collects in one shared result,
 * which typeset takes out once at the end.
 */
#include "engine/ui/text/typesetter.h"
#include "engine/ui/text/shaping.h"

namespace {

/// Breaks a shaped text into lines and positions every glyph.
class Typesetter {
public:
    Typesetter(std::string_view text, const TextStyle& style, float width, std::span<const TextMark> marks)
        : _style(style),
          _marks(marks),
          _text(shape(text, style.font, marks)),
          _limit(width > 0 ? width / style.size + TOLERANCE : std::numeric_limits<float>::infinity()),
          _made(std::make_shared<TextLayout::Glyphs>())
    {
        _measure();
        _break_lines();
        _place(width);
    }
    std::shared_ptr<const TextLayout::Glyphs> take() { return std::move(_made); }

private:
    using Line = TextLayout::Glyphs::Line;
    /// Rounding errors must not break the text of a label that is exactly as wide as its text.
    static constexpr float TOLERANCE = 0.01f;

    void _measure();
    void _break_lines();
    int _line_end(int first) const;
    int _end_of_part(int first, int end) const;
    Line _line(int first, int end) const;
    void _cut(Line& line);
    int _visible_end(int first, int end) const;

    void _place(float width);
    void _place_line(Line& line, float y);
    float _place_character(int character, float x, float y);
    void _color_from(int character);
    void _place_ellipsis(float x, float y);
    std::vector<int> _visual_order(int first, int end) const;

    const ShapedText::Character& _at(int character) const { return _text->characters[std::size_t(character)]; }

    // Only a reference: the style must outlive the typesetter, which typeset ensures by using it
    // within a single expression.
    const TextStyle& _style;
    const std::span<const TextMark> _marks;
    const std::shared_ptr<const ShapedText> _text;
    const float _limit; ///< the width available to a line, as a share of the font size
    std::shared_ptr<const ShapedText> _ellipsis;
    float _ellipsis_width = 0;
    // One entry for each line made, telling _place whether to add the ellipsis.
    std::vector<bool> _cut_lines;
    std::shared_ptr<TextLayout::Glyphs> _made;
};

}

void Typesetter::_measure()
{
    _made->size = _style.size;
    _made->ascent = text_ascent(_style.font, _style.size);
    _made->line_height = text_line_height(_style.font, _style.size);
    _made->line_step = _made->line_height + _style.line_spacing;
    // Includes the end entry. Characters that are cut off are never placed and keep an empty span.
    _made->spans.resize(_text->characters.size());
    for (const auto& character : _text->characters)
        _made->bytes.push_back(character.byte);
}

/// Returns where the line ends: before the first character that doesn't fit, or rather at the last gap before it.
int Typesetter::_line_end(int first) const
{
    // A gap equal to `first` means that none has been found yet.
    int gap = first, poor_gap = first;
    float width = 0;
    for (int i = first; i < _text->count(); i++) {
        const auto& character = _at(i);
        if (i > first && character.break_before == ShapedText::MUST_BREAK)
            return i;
        if (character.break_before == ShapedText::MAY_BREAK)
            gap = i;
        if (character.break_before == ShapedText::RATHER_NOT)
            poor_gap = i;
        width += character.width;
        // Blanks never cause a break themselves, they hang over the edge. With a limit of 4.01 and
        // widths of 1, "aa bb" overflows at the last letter and breaks before the first "b",
        // leaving the blank on the first line.
        if (_style.wrap == TextWrap::NONE || character.is_blank || width <= _limit)
            continue;
        // An ordinary gap wins over a poor one even if the poor one comes later, so "il y a 4
        // joueurs" rather breaks before the "4" than after it.
        if (_style.wrap == TextWrap::WORDS && std::max(gap, poor_gap) > first)
            return gap > first ? gap : poor_gap;
        // Takes at least one character, however narrow the line, or _break_lines would never get
        // on.
        return _end_of_part(first, std::max(i, first + 1));
    }
    return _text->count();
}

/// Returns where a word that is too long breaks if no more than the characters up to `end` fit.
int Typesetter::_end_of_part(int first, int end) const
{
    int part_end = end;
    // The next line must not begin with a blank or a clinging sign. If five characters of "abcd !"
    // fit, this steps back from "!" over the blank to "d", which gives "abc" and "d !". If nothing
    // would be left, the original end stands.
    while (part_end > first && (_at(part_end).break_before == ShapedText::CLINGS || _at(part_end).is_blank))
        part_end--;
    if (part_end > first)
        end = part_end;
    // Blanks after the break stay on this line instead of opening the next.
    while (end < _text->count() && _at(end).is_blank && _at(end).break_before != ShapedText::MUST_BREAK)
        end++;
    return end;
}

// Returns the end of the line without its trailing blanks, or `first` if there is nothing else.
// Line ends count as blanks too.
int Typesetter::_visible_end(int first, int end) const
{
    while (end > first && _at(end - 1).is_blank)
        end--;
    return end;
}

/// Blanks count, except where the line is wrapped at them.
Typesetter::Line Typesetter::_line(int first, int end) const
{
    const bool is_broken = end < _text->count() && _at(end).break_before != ShapedText::MUST_BREAK;
    Line line{first, end};
    for (int i = first; i < (is_broken ? _visible_end(first, end) : end); i++)
        line.width += _at(i).width;
    // An empty line after a final line end starts at the end entry, so it takes the direction of
    // the last character. In an empty text that index is 0, the end entry itself.
    line.is_right_to_left = _at(std::min(first, std::max(0, _text->count() - 1))).is_right_to_left_paragraph;
    return line;
}

void Typesetter::_break_lines()
{
    int first = 0;
    bool has_more = true;
    while (has_more) {
        const int end = _line_end(first);
        Line line = _line(first, end);
        // After "ab\n" an empty line is still to come, as the end entry has a forced break. That
        // empty line has end == first, which stops the loop. An empty text still gets one line.
        has_more = end < _text->count() || (end > first && _at(end).break_before == ShapedText::MUST_BREAK);
        // With most_lines at 0 this is never true, so the number of lines is unlimited.
        const bool is_last = int(_made->lines.size()) + 1 == _style.most_lines;
        const bool is_too_wide = _style.wrap == TextWrap::NONE && line.width > _limit;
        _made->is_cut |= is_too_wide || (is_last && has_more);
        const bool has_ellipsis = _style.ellipsis && (is_too_wide || (is_last && has_more));
        if (has_ellipsis)
            _cut(line);
        _made->lines.push_back(line);
        _cut_lines.push_back(has_ellipsis);
        has_more &= !is_last;
        // Not line.end, which _cut may have changed: without wrapping, the next line starts after
        // the part that was cut off.
        first = end;
    }
}

/// Cuts the line to what fits before the ellipsis, including a part of a word that would have gone to the next line.
void Typesetter::_cut(Line& line)
{
    // Shaped at the first cut only, as many texts need none.
    if (!_ellipsis) {
        _ellipsis = shape("…", _style.font);
        _ellipsis_width = _ellipsis->characters.front().width;
    }
    int end = line.first;
    float width = _ellipsis_width;
    // The first character may carry the forced break that began this line, so it is exempt. If not
    // even the ellipsis fits, the line consists of it alone.
    while (end < _text->count() && (end == line.first || _at(end).break_before != ShapedText::MUST_BREAK)
        && width + _at(end).width <= _limit)
        width += _at(end++).width;
    // The ellipsis follows the last letter directly: "abc defg" with a limit of 5.01 and widths of
    // 1 takes "abc " first and becomes "abc…" with width 4.
    const int visible_end = _visible_end(line.first, end);
    while (end > visible_end)
        width -= _at(--end).width;
    line.end = end;
    line.width = width;
}

// ---------------------------------------------------------------------------------------------------------------------

void Typesetter::_place(float width)
{
    float widest = 0;
    for (Line& line : _made->lines)
        widest = std::max(widest, line.width *= _style.size);
    _made->width = widest;
    _made->glyphs.reserve(_text->glyphs.size());
    // Without a given width, lines are aligned within the widest one.
    const float room = width > 0 ? width : widest;
    const float share = _style.align == HorizontalAlign::LEFT ? 0 : _style.align == HorizontalAlign::CENTER ? 0.5f : 1;
    float y = _made->ascent;
    for (std::size_t i = 0; i < _made->lines.size(); i++, y += _made->line_step) {
        Line& line = _made->lines[i];
        // A line of 120 in a room of 200 starts at 0, 40 or 80. The width of a cut line already
        // includes its ellipsis.
        line.x = (room - line.width) * share;
        _made->right = std::max(_made->right, line.x + line.width);
        _place_line(line, y);
        if (_cut_lines[i])
            _place_ellipsis(line.is_right_to_left ? line.x : line.x + line.width - _ellipsis_width * _style.size, y);
    }
}

/// Returns the characters in visual order, from the left: runs of each bidi level are reversed, the innermost first.
std::vector<int> Typesetter::_visual_order(int first, int end) const
{
    std::vector<int> order(std::size_t(end - first));
    int highest = 0;
    for (int i = first; i < end; i++) {
        order[std::size_t(i - first)] = i;
        highest = std::max<int>(highest, _at(i).level);
    }
    // With levels 1 2 2, as for a Hebrew letter and the number 12, level 2 first turns the digits
    // round and level 1 then everything, so the digits read 12 again, left of the letter.
    for (int level = highest; level > 0; level--)
        for (auto from = order.begin(); from != order.end();) {
            const auto is_inside = [&](int character) { return _at(character).level >= level; };
            from = std::find_if(from, order.end(), is_inside);
            const auto to = std::find_if_not(from, order.end(), is_inside);
            std::reverse(from, to);
            from = to;
        }
    return order;
}

void Typesetter::_place_line(Line& line, float y)
{
    // Blanks at the end stand, or hang over the edge, on the side where reading ends.
    const int end = _visible_end(line.first, line.end);
    float x = line.x;
    if (line.is_right_to_left) {
        x += line.width;
        // Steps back from the right edge by the visible characters, which leaves the room for
        // blanks or the ellipsis on the left.
        for (int i = line.first; i < end; i++)
            x -= _at(i).width * _style.size;
        float left = x;
        for (int i = end; i < line.end; i++)
            _place_character(i, left -= _at(i).width * _style.size, y);
    }
    for (const int character : _visual_order(line.first, end))
        x = _place_character(character, x, y);
    if (!line.is_right_to_left)
        for (int i = end; i < line.end; i++)
            x = _place_character(i, x, y);
}

// Records the character's span, adds its glyphs and returns the x where the next one to the right
// begins.
float Typesetter::_place_character(int character, float x, float y)
{
    const auto& shaped = _at(character);
    const float width = shaped.width * _style.size;
    _made->spans[std::size_t(character)] = {x, width, (shaped.level & 1) != 0};
    if (!_marks.empty())
        _color_from(character);
    // The end entry supplies the limit for the last character.
    for (std::uint32_t i = shaped.first_glyph; i < _at(character + 1).first_glyph; i++) {
        const auto& glyph = _text->glyphs[i];
        _made->glyphs.push_back({Vec2(x, y) + glyph.offset * _style.size, glyph.id, glyph.face});
    }
    return x + width;
}

/// Glyphs that are placed from now on have the colour of `character`.
void Typesetter::_color_from(int character)
{
    // Finds the last mark that starts at or before the character, for which the marks must be
    // sorted. With starts 0 and 5, byte 5 already belongs to the second.
    const auto after = std::ranges::upper_bound(_marks, _at(character).byte, {}, &TextMark::start);
    const std::optional<Color> color = after == _marks.begin() ? std::nullopt : std::prev(after)->color;
    auto& colorings = _made->colorings;
    // Only changes are stored, each with the index of the first glyph it applies to.
    if (color != (colorings.empty() ? std::nullopt : colorings.back().color))
        colorings.push_back({std::uint32_t(_made->glyphs.size()), color});
}

void Typesetter::_place_ellipsis(float x, float y)
{
    // Adds no colouring, so the ellipsis has the colour of the character placed just before it.
    for (const auto& glyph : _ellipsis->glyphs)
        _made->glyphs.push_back({Vec2(x, y) + glyph.offset * _style.size, glyph.id, glyph.face});
}

std::shared_ptr<const TextLayout::Glyphs> typeset(
    std::string_view text, const TextStyle& style, float width, std::span<const TextMark> marks)
{
    return Typesetter(text, style, width, marks).take();
}
