#include "engine/ui/text/shaping.h"
#include "engine/ui/text/fonts.h"
#include <hb.h>
#include <unicode/ubidi.h>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

/// What a text without any font is measured with.
static constexpr float STAND_IN_WIDTH = 0.6f;
static constexpr float TAB_WIDTH = 1.2f;

/// The steps from bytes to glyphs; each fills what the next ones read.
class Shaper {
public:
    Shaper(std::string_view text, const Font& font)
        : _font(font),
          _own_face(fonts::family(font)),
          _made(std::make_shared<ShapedText>())
    {
        _widen(text);
        _find_characters(text.size());
        _find_breaks();
        _find_directions();
        _choose_faces();
        _shape_items();
    }
    std::shared_ptr<const ShapedText> take() { return std::move(_made); }

private:
    using Glyphs = std::span<const hb_glyph_info_t>;
    using Places = std::span<hb_glyph_position_t>;
    struct Unit {
        std::uint32_t byte;
        std::uint32_t character;
    };
    struct Written {
        int face = fonts::NONE;
        int script = USCRIPT_COMMON;
        bool is_silent = false;
    };

    void _widen(std::string_view text);
    void _find_characters(std::size_t byte_count);
    void _find_breaks();
    void _find_directions();
    void _choose_faces();
    int _choose_face(int character, int script);
    void _shape_items();
    void _shape_item(int first, int end);
    void _shape_silent(int first, int end);
    void _widen_digits(Glyphs glyphs, Places places);
    void _measure(int first, int end, Glyphs glyphs, Places places);
    void _file(int first, int end, Glyphs glyphs, Places places);

    int _count() const { return _made->count(); }
    ShapedText::Character& _at(int character) { return _made->characters[std::size_t(character)]; }
    int _first_unit(int character) const { return _starts[std::size_t(character)]; }
    int _character_of(const hb_glyph_info_t& glyph) const { return int(_units[glyph.cluster].character); }

    const Font& _font;
    const int _own_face;
    std::shared_ptr<ShapedText> _made;
    std::u16string _text;
    std::vector<Unit> _units; ///< one for each of `_text`, and one for its end
    std::vector<int> _starts; ///< the first unit of each character, and the end
    std::vector<Written> _written; ///< how each character is written
    bool _is_plain = true; ///< only letters that stand alone, from left to right
};

/// To the form that the libraries read; broken bytes become the sign for them.
void Shaper::_widen(std::string_view text)
{
    _text.reserve(text.size());
    _units.reserve(text.size() + 1);
    const int size = int(text.size());
    for (int i = 0; i < size;) {
        const auto byte = std::uint32_t(i);
        UChar32 point = 0;
        U8_NEXT_OR_FFFD(text.data(), i, size, point);
        if (point < 0x10000)
            _text.push_back(char16_t(point));
        else {
            _text.push_back(U16_LEAD(point));
            _text.push_back(U16_TRAIL(point));
        }
        _units.resize(_text.size(), {byte, 0});
        _is_plain &= point < 0x300 && point != '\r';
    }
}

/// Opening one takes longer than all the rest; they are kept and given new texts.
static UBreakIterator* _iterator(UBreakIteratorType type, const std::u16string& text)
{
    const auto open = [](UBreakIteratorType kind) {
        UErrorCode error = U_ZERO_ERROR;
        return ubrk_open(kind, "fr", nullptr, 0, &error);
    };
    static UBreakIterator* const characters = open(UBRK_CHARACTER);
    static UBreakIterator* const lines = open(UBRK_LINE);
    UBreakIterator* iterator = type == UBRK_CHARACTER ? characters : lines;
    UErrorCode error = U_ZERO_ERROR;
    ubrk_setText(iterator, text.data(), int(text.size()), &error);
    return iterator;
}

void Shaper::_find_characters(std::size_t byte_count)
{
    if (_is_plain)
        for (int i = 0; i <= int(_text.size()); i++)
            _starts.push_back(i);
    else {
        UBreakIterator* places = _iterator(UBRK_CHARACTER, _text);
        for (int place = ubrk_first(places); place != UBRK_DONE; place = ubrk_next(places))
            _starts.push_back(place);
    }
    _made->characters.resize(_starts.size());
    for (int character = 0; character < _count(); character++) {
        _at(character).byte = _units[std::size_t(_first_unit(character))].byte;
        for (int unit = _first_unit(character); unit < _first_unit(character + 1); unit++)
            _units[std::size_t(unit)].character = std::uint32_t(character);
    }
    _made->characters.back().byte = std::uint32_t(byte_count);
    _units.push_back({std::uint32_t(byte_count), std::uint32_t(_count())});
}

static bool _ends_line(UChar32 sign)
{
    return (sign >= '\n' && sign <= '\r') || sign == 0x85 || sign == 0x2028 || sign == 0x2029;
}

void Shaper::_find_breaks()
{
    for (int character = 0; character < _count(); character++)
        _at(character).is_blank = u_isUWhiteSpace(_text[std::size_t(_first_unit(character))]);
    UBreakIterator* places = _iterator(UBRK_LINE, _text);
    ubrk_first(places);
    for (int place = ubrk_next(places); place != UBRK_DONE; place = ubrk_next(places)) {
        const bool must = _ends_line(_text[std::size_t(place) - 1]);
        _at(int(_units[std::size_t(place)].character)).break_before =
            must ? ShapedText::MUST_BREAK : ShapedText::MAY_BREAK;
    }
}

void Shaper::_find_directions()
{
    if (_is_plain)
        return;
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UBiDi, decltype(&ubidi_close)> order(ubidi_open(), ubidi_close);
    ubidi_setPara(order.get(), _text.data(), int(_text.size()), UBIDI_DEFAULT_LTR, nullptr, &error);
    const UBiDiLevel* levels = U_SUCCESS(error) ? ubidi_getLevels(order.get(), &error) : nullptr;
    if (!levels)
        return;
    for (int character = 0; character < _count(); character++) {
        UBiDiLevel paragraph = 0;
        ubidi_getParagraph(order.get(), _first_unit(character), nullptr, nullptr, &paragraph, &error);
        _at(character).level = levels[_first_unit(character)];
        _at(character).is_right_to_left_paragraph = paragraph & 1;
    }
}

/// The signs between letters belong to the script around them.
void Shaper::_choose_faces()
{
    _written.resize(std::size_t(_count()));
    int script = USCRIPT_COMMON;
    bool has_kana = false;
    for (int character = 0; character < _count(); character++) {
        UChar32 point = 0;
        U16_GET(_text, 0, _first_unit(character), int(_text.size()), point);
        UErrorCode error = U_ZERO_ERROR;
        const int own = _is_plain ? int(USCRIPT_LATIN) : int(uscript_getScript(point, &error));
        if (own != USCRIPT_COMMON && own != USCRIPT_INHERITED)
            script = own;
        has_kana |= script == USCRIPT_HIRAGANA || script == USCRIPT_KATAKANA;
        Written& written = _written[std::size_t(character)];
        written.script = script;
        written.is_silent = point < ' ' || _ends_line(point);
    }
    for (int character = _count(); character-- > 0;) {
        int& own = _written[std::size_t(character)].script;
        own = script = own == USCRIPT_COMMON ? script : own;
    }
    for (int character = 0; character < _count(); character++) {
        Written& written = _written[std::size_t(character)];
        // The signs that Chinese and Japanese share are drawn differently in each.
        const bool is_japanese = has_kana && written.script == USCRIPT_HAN;
        written.face = _choose_face(character, is_japanese ? int(USCRIPT_HIRAGANA) : written.script);
    }
}

int Shaper::_choose_face(int character, int script)
{
    const int end = _first_unit(character + 1);
    int unit = _first_unit(character);
    UChar32 first = 0;
    U16_NEXT(_text, unit, end, first);
    if (_is_plain)
        return fonts::face_for(char32_t(first), script, _own_face, _font.bold);
    bool wants_emoji = u_hasBinaryProperty(first, UCHAR_EMOJI_PRESENTATION);
    while (unit < end) {
        UChar32 point = 0;
        U16_NEXT(_text, unit, end, point);
        const bool asks_for_text = point == 0xFE0E;
        const bool joins = point == 0xFE0F || point == 0x20E3 || u_hasBinaryProperty(point, UCHAR_EMOJI_MODIFIER);
        wants_emoji = (wants_emoji || joins) && !asks_for_text;
    }
    if (wants_emoji && fonts::emoji() != fonts::NONE && fonts::face(fonts::emoji()).has(char32_t(first)))
        return fonts::emoji();
    return fonts::face_for(char32_t(first), script, _own_face, _font.bold);
}

void Shaper::_shape_items()
{
    const auto same = [&](int a, int b) {
        const Written& left = _written[std::size_t(a)];
        const Written& right = _written[std::size_t(b)];
        return left.face == right.face && left.script == right.script && left.is_silent == right.is_silent
            && _at(a).level == _at(b).level;
    };
    for (int first = 0; first < _count();) {
        int end = first + 1;
        while (end < _count() && same(first, end))
            end++;
        _shape_item(first, end);
        first = end;
    }
    _made->characters.back().first_glyph = std::uint32_t(_made->glyphs.size());
}

/// Control characters, and texts that no font can write.
void Shaper::_shape_silent(int first, int end)
{
    for (int character = first; character < end; character++) {
        const bool is_silent = _written[std::size_t(character)].is_silent;
        const bool is_tab = _text[std::size_t(_first_unit(character))] == '\t';
        _at(character).first_glyph = std::uint32_t(_made->glyphs.size());
        _at(character).width = is_tab ? TAB_WIDTH : is_silent ? 0 : STAND_IN_WIDTH;
        if (!is_silent && !_at(character).is_blank)
            _made->glyphs.push_back({{}, 0, fonts::NONE});
    }
}

void Shaper::_shape_item(int first, int end)
{
    const Written& how = _written[std::size_t(first)];
    if (how.is_silent || how.face == fonts::NONE)
        return _shape_silent(first, end);
    static hb_buffer_t* const buffer = hb_buffer_create();
    hb_buffer_clear_contents(buffer);
    const int from = _first_unit(first);
    hb_buffer_add_utf16(buffer, reinterpret_cast<const std::uint16_t*>(_text.data()), int(_text.size()), unsigned(from),
        _first_unit(end) - from);
    hb_buffer_set_direction(buffer, _at(first).level & 1 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, hb_script_from_string(uscript_getShortName(UScriptCode(how.script)), -1));
    hb_buffer_set_language(buffer, hb_language_from_string("fr", -1));
    hb_shape(fonts::face(how.face).shaper(), buffer, nullptr, 0);

    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    if (_font.tabular_digits)
        _widen_digits({glyphs, count}, {places, count});
    _measure(first, end, {glyphs, count}, {places, count});
    _file(first, end, {glyphs, count}, {places, count});
}

/// Digits that all take the same room, whatever the font thinks of it.
void Shaper::_widen_digits(Glyphs glyphs, Places places)
{
    for (std::size_t i = 0; i < glyphs.size(); i++) {
        const char16_t letter = _text[glyphs[i].cluster];
        if (letter < '0' || letter > '9')
            continue;
        const int face = _written[std::size_t(_character_of(glyphs[i]))].face;
        const int width = int(fonts::face(face).digit_width() * FontFace::UNIT);
        places[i].x_offset += (width - places[i].x_advance) / 2;
        places[i].x_advance = width;
    }
}

/// Letters that melted into one glyph share its width.
void Shaper::_measure(int first, int end, Glyphs glyphs, Places places)
{
    std::vector<bool> leads(std::size_t(end - first));
    for (std::size_t i = 0; i < glyphs.size(); i++) {
        _at(_character_of(glyphs[i])).width += float(places[i].x_advance) / FontFace::UNIT;
        leads[std::size_t(_character_of(glyphs[i]) - first)] = true;
    }
    for (int character = first; character < end;) {
        int next = character + 1;
        while (next < end && !leads[std::size_t(next - first)])
            next++;
        const float share = _at(character).width / float(next - character);
        for (; character < next; character++)
            _at(character).width = share;
    }
}

/// Files each glyph under its character, seen from that one's left end. Glyphs come as they are seen, from the left.
void Shaper::_file(int first, int end, Glyphs glyphs, Places places)
{
    const bool is_turned = _at(first).level & 1;
    std::vector<float> left(std::size_t(end - first));
    float width = 0;
    for (int i = 0; i < end - first; i++) {
        const int character = is_turned ? end - 1 - i : first + i;
        left[std::size_t(character - first)] = width;
        width += _at(character).width;
    }
    float pen = is_turned ? width : 0;
    int character = first;
    for (std::size_t i = 0; i < glyphs.size(); i++) {
        const std::size_t glyph = is_turned ? glyphs.size() - 1 - i : i;
        const hb_glyph_position_t& place = places[glyph];
        const int own = _character_of(glyphs[glyph]);
        if (is_turned)
            pen -= float(place.x_advance) / FontFace::UNIT;
        for (; character <= own; character++)
            _at(character).first_glyph = std::uint32_t(_made->glyphs.size());
        const Vec2 offset = Vec2(place.x_offset, -place.y_offset) / FontFace::UNIT;
        _made->glyphs.push_back({{pen + offset.x - left[std::size_t(own - first)], offset.y}, glyphs[glyph].codepoint,
            std::int16_t(_written[std::size_t(own)].face)});
        if (!is_turned)
            pen += float(place.x_advance) / FontFace::UNIT;
    }
    for (; character < end; character++)
        _at(character).first_glyph = std::uint32_t(_made->glyphs.size());
}

// ---------------------------------------------------------------------------------------------------------------------

std::shared_ptr<const ShapedText> shape(std::string_view text, const Font& font)
{
    // Labels ask for the same text again and again while a page is laid out. What nobody asked for since the last time
    // that the newer half was full is forgotten.
    constexpr std::size_t HALF = 1000;
    using Known = std::unordered_map<std::string, std::shared_ptr<const ShapedText>>;
    static Known newer, older;

    std::string key(text);
    key.append(1, '\0').append(font.family).append(1, char('0' + font.bold + 2 * font.tabular_digits));
    if (const auto known = newer.find(key); known != newer.end())
        return known->second;
    const auto known = older.find(key);
    auto shaped = known != older.end() ? known->second : Shaper(text, font).take();
    if (newer.size() >= HALF)
        older = std::exchange(newer, {});
    newer.emplace(std::move(key), shaped);
    return shaped;
}
