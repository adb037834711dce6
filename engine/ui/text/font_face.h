#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

struct hb_font_t;
struct FT_FaceRec_;

/// A face of a font file: its characters, their widths and their outlines. Measures are shares of the font size.
class FontFace {
public:
    /// Returns null if the file isn't a font.
    static std::unique_ptr<FontFace> open(const std::filesystem::path& file, int index);
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    bool has(char32_t character) const { return glyph_of(character) != 0; }
    /// Returns 0 if the face doesn't have the character.
    std::uint32_t glyph_of(char32_t character) const;
    /// Returns the character that has this name in the font, or 0 if there is none. Icon fonts name their characters.
    char32_t character_named(std::string_view name) const;
    float advance(std::uint32_t glyph) const;
    /// The width of the widest digit.
    float digit_width() const { return _digit_width; }

    float ascent() const { return _ascent; }
    float descent() const { return _descent; }
    float line_height() const { return _ascent + _descent + _line_gap; }

    /// For shaping. Its positions are integers, with `UNIT` for the font size.
    hb_font_t* shaper() const { return _shaper; }
    static constexpr float UNIT = 65536;
    /// For drawing. Opened at the first call; null if that fails.
    FT_FaceRec_* outlines() const;

private:
    FontFace() = default;

    std::filesystem::path _file;
    int _index = 0;
    hb_font_t* _shaper = nullptr;
    mutable FT_FaceRec_* _outlines = nullptr;
    mutable bool _has_tried_outlines = false;
    float _ascent = 0, _descent = 0, _line_gap = 0;
    float _digit_width = 0;
};
