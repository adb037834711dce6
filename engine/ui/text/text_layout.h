#pragma once
#include "engine/base/geometry.h"
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// A font family, by its name in the theme ("text", "display", "icons"). Every family falls back to fonts for all
/// scripts and to colour emoji.
struct Font {
    std::string family = "text";
    bool bold = false;
    bool tabular_digits = false;
    bool operator==(const Font&) const = default;
};

enum class HorizontalAlign { LEFT, CENTER, RIGHT };
enum class TextWrap { NONE, WORDS, ANYWHERE };

struct TextStyle {
    Font font;
    float size = 18;
    float line_spacing = 0;
    HorizontalAlign align = HorizontalAlign::LEFT;
    TextWrap wrap = TextWrap::NONE;
    int most_lines = 0; ///< 0: no limit
    bool ellipsis = true; ///< shown where text is cut
    bool operator==(const TextStyle&) const = default;
};

/// How a text looks from the byte `start` up to the next mark.
struct TextMark {
    std::size_t start = 0;
    std::optional<Color> color = {}; ///< unset: the colour in which the text is drawn
    bool is_bold = false;
};

/// A text that has been shaped and broken into lines, ready to be measured or drawn. Works without a display. May only
/// be used on the main thread.
class TextLayout {
public:
    /// `width` 0: as wide as the text. `marks` are sorted by `start`.
    TextLayout(std::string_view text, const TextStyle& style, float width = 0, std::span<const TextMark> marks = {});

    /// The size of the text itself, which may be narrower than the given width.
    Vec2 size() const;
    int line_count() const;
    /// The distance from one line to the next.
    float line_height() const;
    /// From the top of a line to its baseline.
    float ascent() const;
    float line_width(int line) const;
    /// True if not all of the text is visible.
    bool is_cut() const;

    // Carets. Positions are counted in characters as the player sees them: an emoji with its skin tone is one.
    int character_count() const;
    Rect caret(int character) const;
    int character_at(Vec2 point) const;
    /// The index of the line's first character. For the line after the last one, the number of characters.
    int line_start(int line) const;
    /// The byte where a character begins in the original text.
    std::size_t byte_at(int character) const;
    /// The rectangles behind the characters from `from` up to `to`, line by line.
    std::vector<Rect> selection(int from, int to) const;

    struct Glyphs;
    const std::shared_ptr<const Glyphs>& glyphs() const { return _glyphs; }

private:
    std::shared_ptr<const Glyphs> _glyphs;
};

/// The size of a text on a single line.
Vec2 text_size(std::string_view text, const Font& font, float size);
float text_ascent(const Font& font, float size);
float text_line_height(const Font& font, float size);
