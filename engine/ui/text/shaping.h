#pragma once
#include "engine/ui/text/text_layout.h"
#include <cstdint>

/// A text as its fonts write it on one endless line. Measures are shares of the font size, so that one shaping serves
/// every size and every width.
///
/// A character is what the player sees as one: a letter with its accents, an emoji with its skin tone.
struct ShapedText {
    /// Words that are too long break anywhere, but not before what CLINGS: punctuation to its word, across the blank
    /// between. RATHER_NOT: only where a line has no better gap.
    enum Break : std::uint8_t { NO_BREAK, CLINGS, RATHER_NOT, MAY_BREAK, MUST_BREAK };

    struct Character {
        float width = 0;
        std::uint32_t first_glyph = 0; ///< up to that of the next character
        std::uint32_t byte = 0; ///< where it begins in the text
        std::uint8_t level = 0; ///< odd: written from right to left
        Break break_before = NO_BREAK;
        bool is_blank = false; ///< takes no room at the end of a line
        bool is_right_to_left_paragraph = false;
    };
    struct Glyph {
        Vec2 offset; ///< from the left end of its character on the baseline
        std::uint32_t id;
        std::int16_t face; ///< fonts::NONE: a stand-in
    };

    std::vector<Character> characters; ///< and one more for the end
    std::vector<Glyph> glyphs;
    int count() const { return int(characters.size()) - 1; }
};

/// Remembers what it shaped lately. Of `marks`, the weight counts.
std::shared_ptr<const ShapedText> shape(std::string_view text, const Font& font, std::span<const TextMark> marks = {});
