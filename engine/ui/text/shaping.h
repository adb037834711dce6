#pragma once
#include "engine/ui/text/text_layout.h"
#include <cstdint>

/// A text converted to glyphs, on a single line. Measures are shares of the font size, so that the result can be used
/// for every size and width.
///
/// A character is what the player sees as one: a letter with its accents, an emoji with its skin tone.
struct ShapedText {
    /// Whether a line may break before a character. Words that are too long break anywhere but before CLINGS, which
    /// keeps punctuation with its word, even across a blank. RATHER_NOT: only if the line has no better gap.
    enum Break : std::uint8_t { NO_BREAK, CLINGS, RATHER_NOT, MAY_BREAK, MUST_BREAK };

    struct Character {
        float width = 0;
        std::uint32_t first_glyph = 0; ///< up to that of the next character
        std::uint32_t byte = 0; ///< where the character begins in the text
        std::uint8_t level = 0; ///< odd: written from right to left
        Break break_before = NO_BREAK;
        bool is_blank = false; ///< takes no space at the end of a line
        bool is_right_to_left_paragraph = false;
    };
    struct Glyph {
        Vec2 offset; ///< from the left end of its character on the baseline
        std::uint32_t id;
        std::int16_t face; ///< fonts::NONE: a placeholder
    };

    std::vector<Character> characters; ///< followed by one for the end of the text
    std::vector<Glyph> glyphs;
    int count() const { return int(characters.size()) - 1; }
};

/// Caches recent results. Only the weight in `marks` matters, not the colour.
std::shared_ptr<const ShapedText> shape(std::string_view text, const Font& font, std::span<const TextMark> marks = {});
