/*
 * Answers questions about a finished layout: its size, its carets, the character under a point and
 * the rectangles of a selection. The constructor has `typeset` do the work, and the methods only
 * read the shared result. Characters are stored in reading order, but their spans give visual
 * positions, so code that deals with edges has to respect each character's direction. The free
 * functions at the end measure text or a font without keeping a layout.
 */
#include "engine/ui/text/text_layout.h"
#include "engine/ui/text/fonts.h"
#include "engine/ui/text/typesetter.h"

TextLayout::TextLayout(std::string_view text, const TextStyle& style, float width, std::span<const TextMark> marks)
    : _glyphs(typeset(text, style, width, marks))
{
}

Vec2 TextLayout::size() const
{
    return {_glyphs->width, _glyphs->height()};
}

int TextLayout::line_count() const
{
    return int(_glyphs->lines.size());
}

float TextLayout::line_height() const
{
    // This is the step between lines, spacing included; carets and selections use the
    // `line_height` of the glyphs for their height instead.
    return _glyphs->line_step;
}

float TextLayout::ascent() const
{
    return _glyphs->ascent;
}

float TextLayout::line_width(int line) const
{
    return _glyphs->lines[std::size_t(line)].width;
}

bool TextLayout::is_cut() const
{
    return _glyphs->is_cut;
}

int TextLayout::character_count() const
{
    // `spans` has one more entry, for the end of the text.
    return int(_glyphs->spans.size()) - 1;
}

int TextLayout::line_start(int line) const
{
    return line < line_count() ? _glyphs->lines[std::size_t(line)].first : character_count();
}

std::size_t TextLayout::byte_at(int character) const
{
    // Positions outside the text are moved to its start or end; the last entry of `bytes` is the
    // end.
    return _glyphs->bytes[std::size_t(std::clamp(character, 0, character_count()))];
}

static int _line_of(const TextLayout::Glyphs& glyphs, int character)
{
    const auto after = std::ranges::upper_bound(glyphs.lines, character, {}, &TextLayout::Glyphs::Line::first);
    return std::max(0, int(after - glyphs.lines.begin()) - 1);
}

/// The x position of a caret before `character`, or after the last character of the line.
static float _edge(const TextLayout::Glyphs& glyphs, const TextLayout::Glyphs::Line& line, int character)
{
    // The caret stands on the side where reading begins, which is the right one for a turned
    // character.
    if (character < line.end) {
        const auto& span = glyphs.spans[std::size_t(character)];
        return span.is_turned ? span.left + span.width : span.left;
    }
    // A line without characters has no span to go by, so the direction of the line decides.
    if (line.end == line.first)
        return line.is_right_to_left ? line.x + line.width : line.x;
    // After the last character, the sides are swapped: the caret stands where reading ends.
    const auto& last = glyphs.spans[std::size_t(line.end) - 1];
    return last.is_turned ? last.left : last.left + last.width;
}

Rect TextLayout::caret(int character) const
{
    character = std::clamp(character, 0, character_count());
    const int line = _line_of(*_glyphs, character);
    return {{_edge(*_glyphs, _glyphs->lines[std::size_t(line)], character), float(line) * _glyphs->line_step},
        {0, _glyphs->line_height}};
}

int TextLayout::character_at(Vec2 point) const
{
    const int line = std::clamp(int(point.y / _glyphs->line_step), 0, line_count() - 1);
    const auto& where = _glyphs->lines[std::size_t(line)];
    // The end of a wrapped line is the start of the next one.
    const int last = line == line_count() - 1 ? where.end : std::max(where.first, where.end - 1);
    int nearest = where.first;
    float distance = std::numeric_limits<float>::infinity();
    // Tries every caret position instead of searching, because positions needn't rise from left to
    // right where directions mix. At equal distance the earlier character wins.
    for (int i = where.first; i <= last; i++)
        if (const float away = std::abs(_edge(*_glyphs, where, i) - point.x); away < distance) {
            nearest = i;
            distance = away;
        }
    return nearest;
}

std::vector<Rect> TextLayout::selection(int from, int to) const
{
    std::vector<Rect> parts;
    for (int i = 0; i < line_count(); i++) {
        const auto& line = _glyphs->lines[std::size_t(i)];
        std::vector<Rect> row;
        // Limits the selection to this line; an empty or reversed range yields nothing.
        for (int character = std::max(from, line.first); character < std::min(to, line.end); character++) {
            const auto& span = _glyphs->spans[std::size_t(character)];
            row.push_back({{span.left, float(i) * _glyphs->line_step}, {span.width, _glyphs->line_height}});
        }
        // Neighbours are merged. Where text directions mix, a selection may consist of several pieces.
        std::ranges::sort(row, {}, [](const Rect& part) { return part.position.x; });
        // `part > 0` keeps a row from merging with the line above. Spans 0 to 10 and 10 to 18
        // become one piece, while one that starts at 30 begins another; the tolerance of 0.01
        // absorbs rounding.
        for (std::size_t part = 0; part < row.size(); part++)
            if (part > 0 && row[part].position.x - parts.back().end().x < 0.01f)
                parts.back() = parts.back().merged(row[part]);
            else
                parts.push_back(row[part]);
    }
    return parts;
}

// ---------------------------------------------------------------------------------------------------------------------

namespace {

// The defaults apply when the family has no usable face, so that lines still have a height.
struct LineMeasures {
    float ascent = 1, height = 1.25f;
};

}

/// As shares of the font size.
static LineMeasures _line_measures(const Font& font)
{
    const int family = fonts::family(font);
    if (family == fonts::NONE)
        return {};
    const FontFace& face = fonts::face(family);
    const float gap = face.line_height() - face.ascent() - face.descent();
    return {face.ascent() + gap / 2, face.line_height()};
}

Vec2 text_size(std::string_view text, const Font& font, float size)
{
    return TextLayout(text, {.font = font, .size = size}).size();
}

// Needs no layout, as it depends only on the family's face: a share of 0.95 at size 20 gives 19.
float text_ascent(const Font& font, float size)
{
    return _line_measures(font).ascent * size;
}

float text_line_height(const Font& font, float size)
{
    return _line_measures(font).height * size;
}
