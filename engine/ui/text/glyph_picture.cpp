/*
 * Draws a single glyph with FreeType into an image and notes where its upper left corner lies
 * relative to the pen. Scalable faces go through an outline, which is shifted, optionally stroked,
 * rendered to coverage and merged into the opacity of a white image. Other faces supply a coloured
 * bitmap, which is converted and scaled. FreeType measures upwards from the baseline while images
 * count downwards, so vertical positions change sign on the way. Drawing changes the size and the
 * loaded glyph of the face, which every caller with the same font shares.
 */
#include "engine/ui/text/glyph_picture.h"
#include "engine/images/edit.h"
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

/// Colour fonts contain pictures of a single size, which are scaled to the size that is needed.
static GlyphPicture _draw_colored(FT_Face face, std::uint32_t glyph, float pixels)
{
    GlyphPicture picture;
    // FreeType returns 0 for success, so any other value ends in an empty picture.
    if (FT_Select_Size(face, 0) || FT_Load_Glyph(face, glyph, FT_LOAD_COLOR))
        return picture;
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA || bitmap.width == 0 || bitmap.rows == 0)
        return picture;
    Image image(int(bitmap.width), int(bitmap.rows));
    for (int y = 0; y < image.height; y++)
        for (int x = 0; x < image.width; x++) {
            // `pitch` is the distance between rows in bytes, which may exceed width * 4.
            const unsigned char* from = bitmap.buffer + y * bitmap.pitch + x * 4;
            std::uint8_t* to = image.at(x, y);
            to[3] = from[3];
            // FreeType's colours are in the order BGRA and already multiplied by opacity; this
            // reverses both. At opacity 128, a stored 64 becomes 64 * 255 / 128 = 127. Fully
            // transparent pixels are skipped, since they would divide by zero.
            for (int c = 0; c < 3 && from[3]; c++)
                to[c] = std::uint8_t(std::min(255, from[2 - c] * 255 / from[3]));
        }
    // With a bitmap made for 128 pixels per em and a wanted size of 32, the scale is 0.25, so 136
    // columns become 34.
    const float scale = pixels / float(face->size->metrics.y_ppem);
    picture.corner = glm::round(Vec2(face->glyph->bitmap_left, -face->glyph->bitmap_top) * scale);
    picture.image = resized(image, std::max(1, int(std::lround(float(image.width) * scale))),
        std::max(1, int(std::lround(float(image.height) * scale))));
    picture.has_colors = true;
    return picture;
}

namespace {

struct Coverage {
    int left = 0, top = 0, right = 0, bottom = 0; ///< relative to the pen, with y pointing down
    // One byte per pixel without padding, `right - left` to a row; empty if nothing was drawn.
    std::vector<std::uint8_t> rows;
};

}

/// Takes ownership of the glyph.
static Coverage _render(FT_Glyph glyph)
{
    Coverage found;
    // On success, the call frees the outline and puts the bitmap in `glyph`; on failure, `glyph`
    // is unchanged. Either way, exactly one glyph is left for FT_Done_Glyph.
    if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true)) {
        const auto& drawn = *reinterpret_cast<FT_BitmapGlyph>(glyph);
        const FT_Bitmap& bitmap = drawn.bitmap;
        // A bitmap with top 10 and 12 rows covers -10 up to 2, so two rows lie below the baseline.
        found = {drawn.left, -drawn.top, drawn.left + int(bitmap.width), -drawn.top + int(bitmap.rows), {}};
        for (unsigned y = 0; y < bitmap.rows; y++)
            found.rows.insert(found.rows.end(), bitmap.buffer + int(y) * bitmap.pitch,
                bitmap.buffer + int(y) * bitmap.pitch + bitmap.width);
    }
    FT_Done_Glyph(glyph);
    return found;
}

/// Renders a stroke along the edge. Together with the letter itself, it makes one shape without gaps.
static Coverage _render_outline(FT_Glyph glyph, float width)
{
    FT_Stroker stroker = nullptr;
    if (FT_Stroker_New(glyph->library, &stroker))
        return {};
    // The stroker takes a radius in 64ths of a pixel, hence half the width times 64. A width of 2
    // gives 64: one pixel to either side of the edge.
    FT_Stroker_Set(stroker, FT_Fixed(width * 32), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph line = nullptr;
    // The stroke replaces the glyph it is given, so it works on a copy; the caller still needs the
    // original for the letter.
    const bool is_drawn = !FT_Glyph_Copy(glyph, &line) && !FT_Glyph_Stroke(&line, stroker, true);
    FT_Stroker_Done(stroker);
    if (is_drawn)
        return _render(line);
    // Reached with a copy only if stroking failed; _render would otherwise have freed it.
    if (line)
        FT_Done_Glyph(line);
    return {};
}

// `corner` must not lie right of or below the coverage, and the image must be large enough to hold
// it, as pixels are addressed without a check.
static void _add_coverage(const Coverage& coverage, Vec2 corner, Image& image)
{
    const int width = coverage.right - coverage.left;
    for (int y = coverage.top; y < coverage.bottom; y++)
        for (int x = coverage.left; x < coverage.right; x++) {
            const int share = coverage.rows[std::size_t((y - coverage.top) * width + x - coverage.left)];
            std::uint8_t& opacity = image.at(x - int(corner.x), y - int(corner.y))[3];
            // Multiplies what both layers let through, so overlaps grow denser without passing
            // 255: 128 over 128 gives 255 - 127 * 127 / 255 = 192.
            opacity = std::uint8_t(255 - (255 - opacity) * (255 - share) / 255);
        }
}

GlyphPicture draw_glyph(const FontFace& font, std::uint32_t id, const GlyphLook& look)
{
    const FT_Face face = font.outlines();
    if (!face)
        return {};
    if (!FT_IS_SCALABLE(face))
        return _draw_colored(face, id, look.pixels);

    const int flags = FT_LOAD_NO_BITMAP | (look.is_upright ? FT_LOAD_TARGET_LIGHT : FT_LOAD_NO_HINTING);
    FT_Glyph glyph = nullptr;
    // At 72 dpi a point is a pixel, and sizes are in 64ths: 16 pixels become 1024.
    if (FT_Set_Char_Size(face, 0, FT_F26Dot6(look.pixels * 64), 72, 72) || FT_Load_Glyph(face, id, flags)
        || face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return {};
    // Must precede FT_Get_Glyph, which copies the outline. A shift of 0.25 is 16 units.
    FT_Outline_Translate(&face->glyph->outline, FT_Pos(look.shift * 64), 0);
    if (FT_Get_Glyph(face->glyph, &glyph))
        return {};
    // The stroke has to be made first, because _render frees the glyph.
    const Coverage line = look.outline > 0 ? _render_outline(glyph, look.outline) : Coverage{};
    const Coverage letter = _render(glyph);
    if (letter.rows.empty())
        return {};

    GlyphPicture picture;
    // Without a stroke, the zeros of an empty Coverage must not count as an edge, or the corner of
    // a letter that starts at 2 would move to 0.
    const int left = line.rows.empty() ? letter.left : std::min(letter.left, line.left);
    const int top = line.rows.empty() ? letter.top : std::min(letter.top, line.top);
    picture.corner = {left, top};
    picture.image = Image(std::max(letter.right, line.right) - left, std::max(letter.bottom, line.bottom) - top);
    for (std::size_t i = 0; i < picture.image.pixels.size(); i += 4)
        std::fill_n(&picture.image.pixels[i], 3, std::uint8_t(255));
    _add_coverage(letter, picture.corner, picture.image);
    if (!line.rows.empty())
        _add_coverage(line, picture.corner, picture.image);
    return picture;
}
