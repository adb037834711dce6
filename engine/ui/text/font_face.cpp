/*
 * Reads a font through HarfBuzz for metrics, glyphs and advances, and through FreeType only once
 * outlines are asked for. The HarfBuzz font is scaled to UNIT and results are divided by it, so
 * measures are for a font size of 1.
 */
#include "engine/ui/text/font_face.h"
#include "engine/base/log.h"
#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ot.h>
#include <hb.h>

static FT_Library _free_type()
{
    // Lives as long as the program, like the faces.
    static FT_Library library = [] {
        FT_Library result = nullptr;
        return FT_Init_FreeType(&result) ? nullptr : result;
    }();
    return library;
}

std::unique_ptr<FontFace> FontFace::open(const std::filesystem::path& file, int index)
{
    hb_blob_t* blob = hb_blob_create_from_file_or_fail(file.c_str());
    if (!blob)
        return nullptr;
    hb_face_t* data = hb_face_create(blob, unsigned(index));
    // HarfBuzz counts references: the face keeps the blob and the font keeps the face, so both can
    // be released here early.
    hb_blob_destroy(blob);
    // HarfBuzz returns an empty face instead of null for data it can't read.
    if (hb_face_get_glyph_count(data) == 0) {
        hb_face_destroy(data);
        return nullptr;
    }
    std::unique_ptr<FontFace> face(new FontFace);
    face->_file = file;
    face->_index = index;
    face->_shaper = hb_font_create(data);
    hb_face_destroy(data);
    hb_font_set_scale(face->_shaper, int(UNIT), int(UNIT));

    hb_font_extents_t extents{};
    hb_font_get_h_extents(face->_shaper, &extents);
    face->_ascent = float(extents.ascender) / UNIT;
    // HarfBuzz gives the descender as negative below the baseline; it is stored as a positive
    // depth.
    face->_descent = -float(extents.descender) / UNIT;
    face->_line_gap = float(extents.line_gap) / UNIT;
    for (char32_t digit = '0'; digit <= '9'; digit++)
        face->_digit_width = std::max(face->_digit_width, face->advance(face->glyph_of(digit)));
    return face;
}

FontFace::~FontFace()
{
    hb_font_destroy(_shaper);
    if (_outlines)
        FT_Done_Face(_outlines);
}

std::uint32_t FontFace::glyph_of(char32_t character) const
{
    hb_codepoint_t glyph = 0;
    return hb_font_get_nominal_glyph(_shaper, character, &glyph) ? glyph : 0;
}

// Finds the glyph by name, then goes through the font's characters in ascending order until one
// maps to it. The lowest match wins; 0 means no such name or no character for it.
char32_t FontFace::character_named(std::string_view name) const
{
    hb_codepoint_t glyph = 0;
    if (!hb_font_get_glyph_from_name(_shaper, name.data(), int(name.size()), &glyph) || glyph == 0)
        return 0;
    hb_set_t* characters = hb_set_create();
    hb_face_collect_unicodes(hb_font_get_face(_shaper), characters);
    hb_codepoint_t character = HB_SET_VALUE_INVALID;
    while (hb_set_next(characters, &character) && glyph_of(character) != glyph) { }
    hb_set_destroy(characters);
    return character == HB_SET_VALUE_INVALID ? 0 : character;
}

float FontFace::advance(std::uint32_t glyph) const
{
    return float(hb_font_get_glyph_h_advance(_shaper, glyph)) / UNIT;
}

FT_FaceRec_* FontFace::outlines() const
{
    // Tried once: a failure is logged a single time and not repeated for later glyphs.
    if (!_has_tried_outlines) {
        _has_tried_outlines = true;
        if (!_free_type() || FT_New_Face(_free_type(), _file.c_str(), _index, &_outlines))
            log_warning("FontFace : « {} » ne se laisse pas dessiner", _file.filename().string());
    }
    return _outlines;
}
