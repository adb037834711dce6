/*
 * Turns one line of text into a standalone image. draw_text lays the text out, sizes a picture
 * with a margin and passes the glyphs to _draw_glyphs, first thickened in the outline colour if
 * there is an outline, then plain on top. Each glyph is drawn, tinted and blended in turn.
 */
#include "engine/ui/text/text_picture.h"
#include "engine/images/edit.h"
#include "engine/ui/text/fonts.h"
#include "engine/ui/text/glyph_picture.h"
#include "engine/ui/text/placed_text.h"

static void _tint(GlyphPicture& picture, Color color)
{
    const float parts[] = {color.r, color.g, color.b, color.a};
    // A picture with colours of its own keeps them and only has its alpha scaled.
    for (std::size_t i = 0; i < picture.image.pixels.size(); i++)
        if (!picture.has_colors || i % 4 == 3)
            picture.image.pixels[i] =
                std::uint8_t(std::lround(float(picture.image.pixels[i]) * std::clamp(parts[i % 4], 0.f, 1.f)));
}

static void _draw_glyphs(Image& ground, const TextLayout::Glyphs& text, Vec2 corner, Color color, float outline)
{
    for (const auto& glyph : text.glyphs) {
        if (glyph.face == fonts::NONE)
            continue;
        const Vec2 pen = corner + glyph.position;
        // The fraction of the pen's x goes into the drawing of the glyph, its whole pixels into
        // the place where it is blended.
        GlyphPicture picture = draw_glyph(fonts::face(glyph.face), glyph.id,
            {.pixels = text.size, .outline = outline, .shift = pen.x - std::floor(pen.x)});
        _tint(picture, color);
        const Vec2 at = glm::floor(pen) + picture.corner;
        if (!picture.image.is_empty())
            blend(ground, picture.image, int(at.x), int(at.y));
    }
}

Image draw_text(std::string_view text, const Font& font, float size, Color color, float outline, Color outline_color)
{
    const TextLayout line(text, {.font = font, .size = size});
    // Letters may extend beyond their line. A transparent margin keeps the edges soft if the picture is drawn rotated.
    const float rim = std::ceil(outline / 2 + size * 0.1f) + 1;
    // With size 24 and outline 3, rim is ceil(1.5 + 2.4) + 1 = 5, so the picture gets 10 pixels
    // more than the line each way.
    const Vec2 room = glm::ceil(line.size() + 2 * rim);
    Image picture(int(room.x), int(room.y));
    if (outline > 0)
        _draw_glyphs(picture, *line.glyphs(), Vec2(rim), outline_color, outline);
    _draw_glyphs(picture, *line.glyphs(), Vec2(rim), color, 0);
    return picture;
}
