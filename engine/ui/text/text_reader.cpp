/*
 * Analyses a text before it is shaped: where its characters start, where lines may break, which
 * way it reads, and which script and face each character has. The constructor runs the steps once,
 * in a fixed order, because each builds on earlier results: the UTF-16 text and its unit table
 * come first, then the characters, then the breaks that the two French rules adjust, and the faces
 * last, since they depend on the scripts. Texts found to be plain during conversion skip the
 * costly library calls for characters, directions and scripts. An extra entry at the end of the
 * tables stands for the end of the text, so a character's extent can be read from its successor.
 */
#include "engine/ui/text/text_reader.h"
#include "engine/ui/text/fonts.h"
#include <unicode/ubidi.h>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

TextReader::TextReader(std::string_view text, const Font& font, std::span<const TextMark> marks)
{
    _to_utf16(text);
    _find_characters(text.size());
    _find_breaks();
    _keep_punctuation_with_words();
    _keep_numbers_with_words();
    _find_directions();
    _find_scripts();
    _choose_faces(font, marks);
}

/// Converts the text to UTF-16, which the libraries read. Invalid bytes become replacement characters.
void TextReader::_to_utf16(std::string_view text)
{
    _text.reserve(text.size());
    // The additional place is for the end of the text, which _find_characters appends.
    _places.reserve(text.size() + 1);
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
        // Fills in only the units just added. Both halves of a surrogate pair get the byte at
        // which their code point begins.
        _places.resize(_text.size(), {byte, 0});
        // From U+0300 on there are combining marks, and "\r\n" is one character made of two units.
        // Either would break the rule that each unit is a character.
        _is_plain &= point < 0x300 && point != '\r';
    }
}

/// Opening an iterator takes longer than everything else, so both are kept and only get new texts.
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
    // The iterator reads the string in place, so the string must stay unchanged while it is used.
    // The next call for the same type points the shared iterator at another text.
    ubrk_setText(iterator, text.data(), int(text.size()), &error);
    return iterator;
}

// Fills the tables that lead from characters to units and bytes, and from units back to
// characters. An empty text gets a single entry, the end, and count() is 0.
void TextReader::_find_characters(std::size_t byte_count)
{
    if (_is_plain)
        for (int i = 0; i <= int(_text.size()); i++)
            _starts.push_back(i);
    else {
        UBreakIterator* places = _iterator(UBRK_CHARACTER, _text);
        for (int place = ubrk_first(places); place != UBRK_DONE; place = ubrk_next(places))
            _starts.push_back(place);
    }
    // There is one start more than there are characters, and count() leaves out that last entry.
    // It must have its size before the loop, which relies on count().
    characters.resize(_starts.size());
    for (int character = 0; character < count(); character++) {
        _at(character).byte = _places[std::size_t(first_unit(character))].byte;
        for (int unit = first_unit(character); unit < first_unit(character + 1); unit++)
            _places[std::size_t(unit)].character = std::uint32_t(character);
    }
    characters.back().byte = std::uint32_t(byte_count);
    _places.push_back({std::uint32_t(byte_count), std::uint32_t(count())});
}

static bool _ends_line(UChar32 sign)
{
    return (sign >= '\n' && sign <= '\r') || sign == 0x85 || sign == 0x2028 || sign == 0x2029;
}

void TextReader::_find_breaks()
{
    for (int character = 0; character < count(); character++)
        _at(character).is_blank = u_isUWhiteSpace(_text[std::size_t(first_unit(character))]);
    UBreakIterator* places = _iterator(UBRK_LINE, _text);
    // Skips the start of the text, so the first character gets no break before it.
    ubrk_first(places);
    for (int place = ubrk_next(places); place != UBRK_DONE; place = ubrk_next(places)) {
        // The unit before the break decides. The end of the text is reported too: after "ab\n" the
        // end entry gets MUST_BREAK, from which the typesetter knows that an empty line follows.
        const bool must = _ends_line(_text[std::size_t(place) - 1]);
        _at(int(_places[std::size_t(place)].character)).break_before =
            must ? ShapedText::MUST_BREAK : ShapedText::MAY_BREAK;
    }
}

/// In French, a blank separates these signs from their word, but both must stay on the same line. A dot between two
/// parts of a text stays at the end of the first.
void TextReader::_keep_punctuation_with_words()
{
    constexpr std::u16string_view OPENING = u"«‹", CLOSING = u"»›!?:;%·";
    const auto is_one_of = [](std::u16string_view signs, char16_t sign) { return signs.find(sign) != signs.npos; };
    char16_t before = 0; // the last character that isn't a blank
    for (int character = 0; character < count(); character++) {
        if (_at(character).is_blank)
            continue;
        const char16_t sign = _text[std::size_t(first_unit(character))];
        // Of several exclamation marks in a row, only the first has to stay with the word.
        const bool is_row = character > 0 && sign == before && !_at(character - 1).is_blank;
        // In "Prêt !!" the first mark clings to the word across the blank, while the second is
        // left as it was. After an opening sign it is the next word that clings. Forced breaks
        // stay.
        if (_at(character).break_before != ShapedText::MUST_BREAK
            && (is_one_of(OPENING, before) || (is_one_of(CLOSING, sign) && !is_row)))
            _at(character).break_before = ShapedText::CLINGS;
        before = sign;
    }
}

/// Keeps "4 joueurs", "+15 XP" and "1 000" on one line if possible.
void TextReader::_keep_numbers_with_words()
{
    const auto sign = [this](int character) { return _text[std::size_t(first_unit(character))]; };
    // Starts at 2 because it looks two characters back. In "4 joueurs" the "j" finds a blank and
    // then a digit, so its break becomes RATHER_NOT. Only MAY_BREAK is weakened, so this has to
    // run after the punctuation rule to leave its CLINGS alone.
    for (int character = 2; character < count(); character++)
        if (_at(character).break_before == ShapedText::MAY_BREAK && _at(character - 1).is_blank
            && u_isdigit(sign(character - 2)) && u_isalnum(sign(character)))
            _at(character).break_before = ShapedText::RATHER_NOT;
}

void TextReader::_find_directions()
{
    if (_is_plain)
        return;
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UBiDi, decltype(&ubidi_close)> order(ubidi_open(), ubidi_close);
    // The first letter with a direction decides for each paragraph, and left to right applies if
    // there is none. If the analysis fails, the characters keep their default level and direction.
    ubidi_setPara(order.get(), _text.data(), int(_text.size()), UBIDI_DEFAULT_LTR, nullptr, &error);
    const UBiDiLevel* levels = U_SUCCESS(error) ? ubidi_getLevels(order.get(), &error) : nullptr;
    if (!levels)
        return;
    for (int character = 0; character < count(); character++) {
        UBiDiLevel paragraph = 0;
        ubidi_getParagraph(order.get(), first_unit(character), nullptr, nullptr, &paragraph, &error);
        _at(character).level = levels[first_unit(character)];
        _at(character).is_right_to_left_paragraph = paragraph & 1;
    }
}

/// Characters without a script of their own, such as punctuation, get that of the letters around them.
void TextReader::_find_scripts()
{
    int script = USCRIPT_COMMON;
    for (int character = 0; character < count(); character++) {
        UChar32 point = 0;
        U16_GET(_text, 0, first_unit(character), int(_text.size()), point);
        UErrorCode error = U_ZERO_ERROR;
        const int own = _is_plain ? int(USCRIPT_LATIN) : int(uscript_getScript(point, &error));
        if (own != USCRIPT_COMMON && own != USCRIPT_INHERITED)
            script = own;
        // Still common here if no letter with a script has come yet.
        _manners.push_back({fonts::NONE, script, point < ' ' || _ends_line(point)});
    }
    // The way back serves signs at the very start. In "«Да»" the closing sign got Cyrillic on the
    // way forward, and the opening one gets it now. A text without any letters stays common.
    for (int character = count(); character-- > 0;) {
        int& own = _manners[std::size_t(character)].script;
        own = script = own == USCRIPT_COMMON ? script : own;
    }
}

void TextReader::_choose_faces(Font font, std::span<const TextMark> marks)
{
    const bool is_all_bold = font.bold;
    int family = fonts::family(font);
    const bool has_kana = std::ranges::any_of(_manners,
        [](const Manner& manner) { return manner.script == USCRIPT_HIRAGANA || manner.script == USCRIPT_KATAKANA; });
    for (int character = 0; character < count(); character++) {
        Manner& manner = _manners[std::size_t(character)];
        // Marks must be sorted by their start. Each one passed replaces the one before, so bold
        // ends at the next mark that isn't bold, unless the whole font is bold.
        for (; !marks.empty() && marks.front().start <= _at(character).byte; marks = marks.subspan(1)) {
            font.bold = is_all_bold || marks.front().is_bold;
            family = fonts::family(font);
        }
        // The characters that Chinese and Japanese share are drawn differently in each.
        const bool is_japanese = has_kana && manner.script == USCRIPT_HAN;
        // Only the choice of the face sees the replaced script; the manner keeps Han.
        manner.face = _choose_face(character, is_japanese ? int(USCRIPT_HIRAGANA) : manner.script, family, font.bold);
    }
}

// Picks the emoji face if the character asks for it and that face has its first code point,
// otherwise a face that suits the script, family and weight.
int TextReader::_choose_face(int character, int script, int family, bool bold) const
{
    if (_is_plain) {
        const char32_t letter = _text[std::size_t(first_unit(character))];
        return fonts::face_for({&letter, 1}, script, family, bold);
    }
    std::u32string points; // without those that only affect how others are drawn
    bool wants_emoji = false;
    for (int unit = first_unit(character), end = first_unit(character + 1); unit < end;) {
        UChar32 point = 0;
        U16_NEXT(_text, unit, end, point);
        wants_emoji |= u_hasBinaryProperty(point, points.empty() ? UCHAR_EMOJI_PRESENTATION : UCHAR_EMOJI_MODIFIER);
        // U+FE0F and the keycap U+20E3 ask for an emoji, U+FE0E for plain text. So a heart,
        // U+2764, is a letter by itself and an emoji if U+FE0F follows.
        wants_emoji = (wants_emoji || point == 0xFE0F || point == 0x20E3) && point != 0xFE0E;
        // The first code point is kept even if it is ignorable, so points.front() below exists.
        if (points.empty() || !u_hasBinaryProperty(point, UCHAR_DEFAULT_IGNORABLE_CODE_POINT))
            points.push_back(char32_t(point));
    }
    if (wants_emoji && fonts::emoji() != fonts::NONE && fonts::face(fonts::emoji()).has(points.front()))
        return fonts::emoji();
    return fonts::face_for(points, script, family, bold);
}
