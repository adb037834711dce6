#pragma once
#include "engine/ui/text/text_layout.h"
#include <cstdint>

/// The result of a TextLayout: the position of every glyph, in interface units from the upper left corner of the first
/// line.
struct TextLayout::Glyphs {
    struct Glyph {
        Vec2 position; ///< on the baseline
        std::uint32_t id; ///< the glyph's number within the face
        std::int16_t face; ///< for `fonts::face`, or `fonts::NONE`
    };
    /// A change of colour.
    struct Coloring {
        std::uint32_t first_glyph = 0; ///< applies up to the next change
        std::optional<Color> color; ///< unset: the colour in which the text is drawn
    };
    struct Line {
        int first = 0, end = 0; ///< characters, including blanks beyond the end of the line
        float x = 0, width = 0;
        bool is_right_to_left = false;
    };
    /// The horizontal position of a character. Its line determines the vertical one.
    struct Span {
        float left = 0, width = 0;
        bool is_turned = false; ///< the character belongs to text that is read from right to left
    };

    std::vector<Glyph> glyphs;
    std::vector<Coloring> colorings;
    std::vector<Line> lines;
    std::vector<Span> spans; ///< by character
    std::vector<std::uint32_t> bytes; ///< where each character begins in the text, and the end of the text
    float size = 0;
    float ascent = 0;
    float line_height = 0;
    float line_step = 0; ///< the distance from one line to the next
    float width = 0; ///< of the widest line
    float right = 0; ///< where the line ends that extends furthest
    bool is_cut = false; ///< some of the text doesn't fit
    float height() const { return line_height + float(lines.size() - 1) * line_step; }
};
