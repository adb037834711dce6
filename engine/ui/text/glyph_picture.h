#pragma once
#include "engine/images/image.h"
#include "engine/ui/text/font_face.h"

/// One glyph as pixels: white with its coverage as opacity, or in its own colours.
struct GlyphPicture {
    Image image;
    Vec2 corner{0}; ///< the upper left one, seen from where the pen stands on the baseline
    bool has_colors = false;
};

struct GlyphLook {
    float pixels = 16; ///< the font size
    float outline = 0; ///< above 0: the line of that width along the edge, and all within
    float shift = 0; ///< to the right, by a part of a pixel
    bool is_upright = true; ///< its flat edges fall between pixels
    bool operator==(const GlyphLook&) const = default;
};

/// Empty for a blank, and for a face that cannot be drawn.
GlyphPicture draw_glyph(const FontFace& face, std::uint32_t glyph, const GlyphLook& look);
