/*
 * Converts text to glyphs with HarfBuzz, in shares of the font size. A call to shape first looks
 * in a cache; on a miss, a Shaper takes the characters from a TextReader and cuts them into items
 * that can be shaped in one go. Each item passes through shaping, optional widening of digits,
 * measuring and the assignment of glyphs, in that order, because each step uses the widths left by
 * the one before. Glyphs are stored in reading order, and a character owns those from its
 * `first_glyph` up to that of the next. The cache and the HarfBuzz buffer are static and unlocked,
 * so calls must not overlap.
 */
#include "engine/ui/text/shaping.h"
#include "engine/ui/text/fonts.h"
#include "engine/ui/text/text_reader.h"
#include <hb.h>
#include <unicode/uscript.h>

/// Widths of characters that no font draws, as shares of the font size.
static constexpr float STAND_IN_WIDTH = 0.6f;
// At a font size of 20, a tab takes 24 units.
static constexpr float TAB_WIDTH = 1.2f;

namespace {

/// Shapes each run of characters with the same face, script and direction, and assigns the glyphs to their characters.
class Shaper {
public:
    Shaper(std::string_view text, const Font& font, std::span<const TextMark> marks)
        : _read(text, font, marks),
          _has_tabular_digits(font.tabular_digits),
          _made(std::make_shared<ShapedText>())
    {
        // Has to happen before _shape_items, since _count and _at look into `_made`. The reader
        // stays in use for everything but its characters.
        _made->characters = std::move(_read.characters);
        _shape_items();
    }
    // Leaves the Shaper without a result, so it can be called only once.
    std::shared_ptr<const ShapedText> take() { return std::move(_made); }

private:
    using Glyphs = std::span<const hb_glyph_info_t>;
    using Places = std::span<hb_glyph_position_t>;

    void _shape_items();
    void _shape_item(int first, int end);
    void _shape_silent(int first, int end);
    void _widen_digits(Glyphs glyphs, Places places);
    void _measure(int first, int end, Glyphs glyphs, Places places);
    void _assign_glyphs(int first, int end, Glyphs glyphs, Places places);

    int _count() const { return _made->count(); }
    ShapedText::Character& _at(int character) { return _made->characters[std::size_t(character)]; }
    // HarfBuzz reports the UTF-16 unit at which a cluster starts; the reader maps it to a
    // character.
    int _character_of(const hb_glyph_info_t& glyph) const { return _read.character_of(glyph.cluster); }

    TextReader _read;
    const bool _has_tabular_digits;
    std::shared_ptr<ShapedText> _made;
};

}

void Shaper::_shape_items()
{
    // A change of manner or of level ends an item, as HarfBuzz takes a single face, script and
    // direction per call.
    const auto same = [&](int a, int b) { return _read.manner(a) == _read.manner(b) && _at(a).level == _at(b).level; };
    for (int first = 0; first < _count();) {
        int end = first + 1;
        while (end < _count() && same(first, end))
            end++;
        _shape_item(first, end);
        first = end;
    }
    // The extra character at the end closes the range of the last real one. It must exist even for
    // an empty text, where it is the only one.
    _made->characters.back().first_glyph = std::uint32_t(_made->glyphs.size());
}

/// Handles control characters and text that no font can write.
void Shaper::_shape_silent(int first, int end)
{
    for (int character = first; character < end; character++) {
        const bool is_silent = _read.manner(character).is_silent;
        const bool is_tab = _read.units()[std::size_t(_read.first_unit(character))] == '\t';
        _at(character).first_glyph = std::uint32_t(_made->glyphs.size());
        _at(character).width = is_tab ? TAB_WIDTH : is_silent ? 0 : STAND_IN_WIDTH;
        if (!is_silent && !_at(character).is_blank)
            _made->glyphs.push_back({{}, 0, fonts::NONE});
    }
}

void Shaper::_shape_item(int first, int end)
{
    const TextReader::Manner& how = _read.manner(first);
    if (how.is_silent || how.face == fonts::NONE)
        return _shape_silent(first, end);
    // Reused for every item. Clearing also resets direction, script and language, which is why
    // they are set again below.
    static hb_buffer_t* const buffer = hb_buffer_create();
    hb_buffer_clear_contents(buffer);
    const int from = _read.first_unit(first);
    // Passes the whole text and marks the item by offset and length, so that HarfBuzz sees the
    // neighbouring letters, which matters for joined scripts such as Arabic. Clusters therefore
    // count from the start of the text, not of the item.
    hb_buffer_add_utf16(buffer, reinterpret_cast<const std::uint16_t*>(_read.units().data()), int(_read.units().size()),
        unsigned(from), _read.first_unit(end) - from);
    hb_buffer_set_direction(buffer, _at(first).level & 1 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, hb_script_from_string(uscript_getShortName(UScriptCode(how.script)), -1));
    hb_buffer_set_language(buffer, hb_language_from_string("fr", -1));
    hb_shape(fonts::face(how.face).shaper(), buffer, nullptr, 0);

    unsigned count = 0;
    // Both arrays belong to the buffer and are valid only until it is next changed, so the steps
    // below must finish first.
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    if (_has_tabular_digits)
        _widen_digits({glyphs, count}, {places, count});
    _measure(first, end, {glyphs, count}, {places, count});
    _assign_glyphs(first, end, {glyphs, count}, {places, count});
}

/// Gives all digits the same width, whatever the font specifies.
void Shaper::_widen_digits(Glyphs glyphs, Places places)
{
    // Centres each digit in the common width. With a digit width of 0.5 (32768) and a "1" that
    // advances by 24576, the offset grows by 4096 and the advance becomes 32768. Only the digits 0
    // to 9 are affected.
    for (std::size_t i = 0; i < glyphs.size(); i++) {
        const char16_t letter = _read.units()[glyphs[i].cluster];
        if (letter < '0' || letter > '9')
            continue;
        const int face = _read.manner(_character_of(glyphs[i])).face;
        const int width = int(fonts::face(face).digit_width() * FontFace::UNIT);
        places[i].x_offset += (width - places[i].x_advance) / 2;
        places[i].x_advance = width;
    }
}

/// Letters that were combined into one glyph share its width.
void Shaper::_measure(int first, int end, Glyphs glyphs, Places places)
{
    // Marks the characters at which a cluster starts. The others have no glyph of their own and
    // belong to the nearest marked one before them.
    std::vector<bool> leads(std::size_t(end - first));
    for (std::size_t i = 0; i < glyphs.size(); i++) {
        // Adds up, because a letter and its accents may be separate glyphs. This relies on widths
        // that start at 0.
        _at(_character_of(glyphs[i])).width += float(places[i].x_advance) / FontFace::UNIT;
        leads[std::size_t(_character_of(glyphs[i]) - first)] = true;
    }
    for (int character = first; character < end;) {
        int next = character + 1;
        while (next < end && !leads[std::size_t(next - first)])
            next++;
        // If "ffi" becomes one glyph of width 0.9, the first letter holds 0.9 and the others 0, so
        // each gets 0.3. This gives carets a place inside the glyph.
        const float share = _at(character).width / float(next - character);
        for (; character < next; character++)
            _at(character).width = share;
    }
}

/// Assigns each glyph to its character, with its position relative to the character's left end. Glyphs come in visual
/// order, from the left.
void Shaper::_assign_glyphs(int first, int end, Glyphs glyphs, Places places)
{
    const bool is_turned = _at(first).level & 1;
    std::vector<float> left(std::size_t(end - first));
    float width = 0;
    // Finds the left end of each character by walking in visual order, which starts at the last
    // character if the item is read from right to left.
    for (int i = 0; i < end - first; i++) {
        const int character = is_turned ? end - 1 - i : first + i;
        left[std::size_t(character - first)] = width;
        width += _at(character).width;
    }
    // Glyphs are then visited in reading order, so in a turned item the pen starts at the right
    // end and moves back before each glyph. With widths 0.5 and 0.3, the first character's left
    // end is 0.3 and the pen goes from 0.8 to 0.3, so the glyph's offset is 0.
    float pen = is_turned ? width : 0;
    int character = first;
    for (std::size_t i = 0; i < glyphs.size(); i++) {
        const std::size_t glyph = is_turned ? glyphs.size() - 1 - i : i;
        const hb_glyph_position_t& place = places[glyph];
        const int own = _character_of(glyphs[glyph]);
        if (is_turned)
            pen -= float(place.x_advance) / FontFace::UNIT;
        // Also covers characters without a glyph. After a ligature of characters 0 to 2,
        // characters 1 and 2 get the same start as character 3, so their ranges are empty.
        for (; character <= own; character++)
            _at(character).first_glyph = std::uint32_t(_made->glyphs.size());
        // HarfBuzz counts offsets upwards, the layout downwards.
        const Vec2 offset = Vec2(place.x_offset, -place.y_offset) / FontFace::UNIT;
        _made->glyphs.push_back({{pen + offset.x - left[std::size_t(own - first)], offset.y}, glyphs[glyph].codepoint,
            std::int16_t(_read.manner(own).face)});
        if (!is_turned)
            pen += float(place.x_advance) / FontFace::UNIT;
    }
    // Characters after the last cluster start get empty ranges at the end.
    for (; character < end; character++)
        _at(character).first_glyph = std::uint32_t(_made->glyphs.size());
}

// ---------------------------------------------------------------------------------------------------------------------

std::shared_ptr<const ShapedText> shape(std::string_view text, const Font& font, std::span<const TextMark> marks)
{
    // Labels request the same text again and again while a page is laid out. A full newer half of the cache replaces
    // the older half, which drops all texts that weren't requested since the last time.
    constexpr std::size_t HALF = 1000;
    using Known = std::unordered_map<std::string, std::shared_ptr<const ShapedText>>;
    static Known newer, older;

    std::string key(text);
    // The last digit combines both switches: 0 for neither, 1 for bold, 2 for tabular digits, 3
    // for both. The font size is absent because the result doesn't depend on it.
    key.append(1, '\0').append(font.family).append(1, char('0' + font.bold + 2 * font.tabular_digits));
    for (const TextMark& mark : marks)
        key.append(mark.is_bold ? " b" : " r").append(std::to_string(mark.start));
    if (const auto found = newer.find(key); found != newer.end())
        return found->second;
    const auto found = older.find(key);
    // A hit in the older half is copied to the newer one below, so it survives the next exchange.
    // The pointer is copied before that exchange, which empties `older` of what `found` refers to.
    auto shaped = found != older.end() ? found->second : Shaper(text, font, marks).take();
    if (newer.size() >= HALF)
        older = std::exchange(newer, {});
    newer.emplace(std::move(key), shaped);
    return shaped;
}
