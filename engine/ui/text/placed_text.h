#pragma once
#include "engine/ui/text/text_layout.h"
#include <cstdint>

/// What a TextLayout made: every glyph in its place, in interface units from the upper left corner of the first line.
struct TextLayout::Glyphs {
    struct Glyph {
        Vec2 position; ///< on the baseline
        std::uint32_t id;
        std::int16_t face;
    };
    /// A change of colour.
    struct Coloring {
        std::uint32_t first_glyph = 0; ///< up to that of the next one
        std::optional<Color> color; ///< else the one in which the text is drawn
    };
    struct Line {
        int first = 0, end = 0; ///< characters; those that are cut or hang over its end included
        float x = 0, width = 0;
        bool is_right_to_left = false;
    };
    /// Where a character stands; its line tells how high.
    struct Span {
        float left = 0, width = 0;
        bool is_turned = false;
    };

    std::vector<Glyph> glyphs;
    std::vector<Coloring> colorings;
    std::vector<Line> lines;
    std::vector<Span> spans;
    std::vector<std::uint32_t> bytes; ///< where each character begins, and the end
    float size = 0;
    float ascent = 0;
    float line_height = 0;
    float line_step = 0; ///< from one line to the next
    float width = 0; ///< of the widest line
    float right = 0; ///< where the last line ends that does
    bool is_cut = false;
    float height() const { return line_height + float(lines.size() - 1) * line_step; }
};
