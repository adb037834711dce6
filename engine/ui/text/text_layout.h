#pragma once
#include "engine/base/geometry.h"
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// A family of fonts by the name that the theme gives it ("text", "display", "icons"); every family falls back to
/// fonts for all scripts and to colour emoji.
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
    int most_lines = 0; ///< 0: as many as it takes
    bool ellipsis = true; ///< where text is cut
    bool operator==(const TextStyle&) const = default;
};

/// How a text looks from one of its bytes on, up to the next mark.
struct TextMark {
    std::size_t start = 0;
    std::optional<Color> color = {}; ///< else the one in which the text is drawn
    bool is_bold = false;
};

/// Text that is shaped, broken into lines and ready to be measured or drawn; works without any display, on the main
/// thread only.
class TextLayout {
public:
    /// `width` 0: as wide as the text. `marks` in the order of the text.
    TextLayout(std::string_view text, const TextStyle& style, float width = 0, std::span<const TextMark> marks = {});

    /// Of the text itself, which may be narrower than the width given.
    Vec2 size() const;
    int line_count() const;
    /// From one line to the next.
    float line_height() const;
    /// From the top of a line to its baseline.
    float ascent() const;
    float line_width(int line) const;
    /// Not all of it is seen.
    bool is_cut() const;

    // Carets, counted in characters as the player sees them (an emoji with its skin tone is one)
    int character_count() const;
    Rect caret(int character) const;
    int character_at(Vec2 point) const;
    /// The first character of a line; the count of all for the line after the last.
    int line_start(int line) const;
    /// Where a character begins in the text that was given, in bytes.
    std::size_t byte_at(int character) const;
    /// What lies behind the characters from `from` up to `to`, line by line.
    std::vector<Rect> selection(int from, int to) const;

    struct Glyphs;
    const std::shared_ptr<const Glyphs>& glyphs() const { return _glyphs; }

private:
    std::shared_ptr<const Glyphs> _glyphs;
};

/// Size of a single line.
Vec2 text_size(std::string_view text, const Font& font, float size);
float text_ascent(const Font& font, float size);
float text_line_height(const Font& font, float size);
