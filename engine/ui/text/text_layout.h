#pragma once
#include "engine/base/geometry.h"
#include <memory>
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

/// Text that is shaped, broken into lines and ready to be measured or drawn; works without any display.
class TextLayout {
public:
    /// `width` 0: as wide as the text.
    TextLayout(std::string_view text, const TextStyle& style, float width = 0);
    ~TextLayout();
    TextLayout(TextLayout&&) noexcept;
    TextLayout& operator=(TextLayout&&) noexcept;

    Vec2 size() const;
    int line_count() const;
    float line_height() const;
    float ascent() const;
    float line_width(int line) const;
    bool is_cut() const;

    // Carets, counted in characters as the player sees them (an emoji with its skin tone is one)
    int character_count() const;
    Rect caret(int character) const;
    int character_at(Vec2 point) const;

    struct Glyphs;
    const Glyphs& glyphs() const { return *_glyphs; }

private:
    std::unique_ptr<Glyphs> _glyphs;
};

/// Size of a single line.
Vec2 text_size(std::string_view text, const Font& font, float size);
float text_ascent(const Font& font, float size);
float text_line_height(const Font& font, float size);
