#pragma once
#include "engine/images/image.h"
#include "engine/ui/text/font_face.h"

/// A glyph as an image: white with its coverage as opacity, or in its own colours.
struct GlyphPicture {
    Image image;
    Vec2 corner{0}; ///< the upper left one, relative to the pen on the baseline
    bool has_colors = false;
};

struct GlyphLook {
    float pixels = 16; ///< the font size
    float outline = 0; ///< above 0: adds a stroke of this width along the edge
    float shift = 0; ///< to the right, as a fraction of a pixel
    bool is_upright = true; ///< aligns flat edges to pixels
    bool operator==(const GlyphLook&) const = default;
};

/// Returns an empty picture for a blank and for a face that can't be drawn.
GlyphPicture draw_glyph(const FontFace& face, std::uint32_t glyph, const GlyphLook& look);
