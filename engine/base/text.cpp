/*
 * Handles UTF-8 texts and fills patterns. Positions are found by counting the bytes that begin a
 * character, while case, trimming and folding take a detour through ICU's UTF-16 strings.
 * `detail::fill` copies a pattern up to each "%", then reads the placeholder, writes the argument,
 * pads it and appends it. It moves on only through the pattern, so a "%" in an inserted text has
 * no effect.
 */
#include "engine/base/text.h"
#include <algorithm>
#include <charconv>
#include <fmt/format.h>
#include <unicode/locid.h>
#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

static bool _begins_character(char byte)
{
    // The later bytes of a character have the form 10xxxxxx. "é" is C3 A9, of which only C3
    // passes, so it counts once.
    return (byte & 0xC0) != 0x80;
}

int text_length(std::string_view text)
{
    return int(std::ranges::count_if(text, _begins_character));
}

/// Returns the index of the byte at which the character at `place` begins.
static std::size_t _byte_at(std::string_view text, int place)
{
    // `place` goes down only at bytes that begin a character. For place 1 in "éa", byte 0 lowers
    // it to 0, byte 1 is skipped and the result is 2. A place beyond the end gives the size, which
    // callers can pass to `substr`.
    for (std::size_t i = 0; i < text.size(); i++)
        if (_begins_character(text[i]) && place-- <= 0)
            return i;
    return text.size();
}

std::string text_part(std::string_view text, int from, int count)
{
    text.remove_prefix(_byte_at(text, from));
    return std::string(count < 0 ? text : text.substr(0, _byte_at(text, count)));
}

static icu::UnicodeString _wide(std::string_view text)
{
    return icu::UnicodeString::fromUTF8(icu::StringPiece(text.data(), int(text.size())));
}

static std::string _narrow(const icu::UnicodeString& text)
{
    std::string narrow;
    return text.toUTF8String(narrow);
}

std::string upper(std::string_view text)
{
    return _narrow(_wide(text).toUpper(icu::Locale::getFrench()));
}

std::string lower(std::string_view text)
{
    return _narrow(_wide(text).toLower(icu::Locale::getFrench()));
}

std::string capitalized(std::string_view text)
{
    const std::size_t second = _byte_at(text, 1);
    return upper(text.substr(0, second)).append(text.substr(second));
}

std::string trimmed(std::string_view text)
{
    const icu::UnicodeString wide = _wide(text);
    // This looks at single UTF-16 units. Half of a surrogate pair is neither blank nor a control
    // character, so trimming can't split a pair.
    const auto is_blank = [&](int place) { return u_isUWhiteSpace(wide[place]) || u_iscntrl(wide[place]); };
    int from = 0;
    int to = wide.length();
    while (from < to && is_blank(from))
        from++;
    while (to > from && is_blank(to - 1))
        to--;
    return _narrow(wide.tempSubStringBetween(from, to));
}

std::string folded(std::string_view text)
{
    UErrorCode error = U_ZERO_ERROR;
    const icu::Normalizer2* splitter = icu::Normalizer2::getNFKDInstance(error);
    if (U_FAILURE(error))
        return lower(text);
    // NFKD splits "é" into "e" and a combining accent, which the loop leaves out. It doesn't split
    // "œ" and "æ", hence the replacements at the end; after `foldCase`, their lower case is
    // enough.
    const icu::UnicodeString parts = splitter->normalize(_wide(text).foldCase(), error);
    icu::UnicodeString plain;
    for (int i = 0; i < parts.length(); i = parts.moveIndex32(i, 1))
        if (u_charType(parts.char32At(i)) != U_NON_SPACING_MARK)
            plain.append(parts.char32At(i));
    return replaced(replaced(_narrow(plain), "œ", "oe"), "æ", "ae");
}

std::string readable(std::string_view text)
{
    constexpr char NO_TEXT[] = "\uFFFD"; // ICU's replacement for invalid bytes
    return replaced(_narrow(_wide(text)), NO_TEXT, "");
}

std::string replaced(std::string_view text, std::string_view what, std::string_view with)
{
    std::string result;
    while (!what.empty()) {
        const std::size_t place = text.find(what);
        if (place == text.npos)
            break;
        result.append(text.substr(0, place)).append(with);
        // The search goes on behind the match, so `with` may contain `what` without an endless
        // loop. An empty `what` leaves the text unchanged.
        text.remove_prefix(place + what.size());
    }
    return result.append(text);
}

std::vector<std::string> split(std::string_view text, std::string_view separator)
{
    std::vector<std::string> parts;
    while (true) {
        // There is one more part than separators: "a,,b" gives "a", "" and "b", and an empty text
        // gives one empty part. An empty separator would match everywhere without progress, so the
        // text stays whole.
        const std::size_t place = separator.empty() ? text.npos : text.find(separator);
        parts.emplace_back(text.substr(0, place));
        if (place == text.npos)
            return parts;
        text.remove_prefix(place + separator.size());
    }
}

// ---------------------------------------------------------------------------------------------------------------------

namespace {

/// A placeholder in a pattern, such as "%-11s".
struct Place {
    bool is_left = false;
    bool has_zeros = false;
    bool has_plus = false;
    int width = 0;
    int decimals = -1;
    char kind = 0;
};

}

/// Reads a placeholder from the start of `text`, which follows a "%". Returns its length, or 0 if it isn't valid.
static std::size_t _read_place(std::string_view text, Place& place)
{
    constexpr int MOST = 200;
    const char* at = text.data();
    const char* const end = at + text.size();
    // Flags may come in any order. A leading zero is taken here as a flag, so "%05d" has the width
    // 5.
    for (; at != end && (*at == '-' || *at == '0' || *at == '+'); at++)
        (*at == '-' ? place.is_left : *at == '0' ? place.has_zeros : place.has_plus) = true;
    at = std::from_chars(at, end, place.width).ptr;
    if (at != end && *at == '.') {
        // A point without digits means no decimals: "%.f" writes 2.7 as "3". Without a point, -1
        // remains and `_written` uses 6.
        place.decimals = 0;
        at = std::from_chars(at + 1, end, place.decimals).ptr;
    }
    if (at == end || (*at != 's' && *at != 'd' && *at != 'f') || place.width > MOST || place.decimals > MOST)
        return 0;
    place.kind = *at;
    return std::size_t(at - text.data()) + 1;
}

static std::string _written(const TextArgument& argument, const Place& place)
{
    // A text is inserted as it is, whatever the kind, sign or decimals of its placeholder; only
    // the width still applies.
    if (const auto* text = std::get_if<std::string_view>(&argument.value()))
        return std::string(*text);
    const auto* whole = std::get_if<std::int64_t>(&argument.value());
    const double real = whole ? double(*whole) : std::get<double>(argument.value());
    std::string number;
    // Whole numbers become a double only for "%f", so large ones keep all their digits otherwise.
    // "%d" cuts a real number towards zero: 2.7 gives "2".
    if (place.kind == 'f')
        number = fmt::format("{:.{}f}", real, place.decimals < 0 ? 6 : place.decimals);
    else if (whole)
        number = fmt::format("{}", *whole);
    else
        number = place.kind == 'd' ? fmt::format("{:.0f}", std::trunc(real)) : fmt::format("{}", real);
    return place.has_plus && !number.starts_with('-') ? "+" + number : number;
}

static std::string _padded(std::string text, const Place& place)
{
    const int missing = place.width - text_length(text);
    if (missing <= 0)
        return text;
    const auto count = std::size_t(missing);
    if (place.is_left)
        return text.append(count, ' ');
    // Zeros go behind the sign: "%05d" turns "-42" into "-0042". With "%s", the padding consists
    // of spaces even if there is a zero flag.
    if (place.has_zeros && place.kind != 's')
        return text.insert(text.find_first_of("+-") == 0 ? 1 : 0, count, '0');
    return text.insert(0, count, ' ');
}

/// Shortens a French "de" at the end of `text` if the next word begins with a vowel: "la partie d'Éloïse". Before an h
/// or a y, this depends on the name, so "de" stays.
static void _elide(std::string& text, std::string_view next)
{
    constexpr std::string_view VOWELS = "aeiou";
    const bool is_word = text == "De " || text.ends_with(" de ");
    // If `next` is empty, index 0 yields the terminating null character, which isn't a vowel.
    // Folding lets "É" count as "e". The two characters replaced are the "e" and the space.
    if (is_word && VOWELS.find(folded(text_part(next, 0, 1))[0]) != VOWELS.npos)
        text.replace(text.size() - 2, 2, "'");
}

std::string detail::fill(std::string_view pattern, std::initializer_list<TextArgument> arguments)
{
    std::string result;
    const TextArgument* next = arguments.begin();
    while (true) {
        const std::size_t percent = pattern.find('%');
        result.append(pattern.substr(0, percent));
        if (percent == pattern.npos)
            return result;
        pattern.remove_prefix(percent + 1);
        Place place;
        const std::size_t length = _read_place(pattern, place);
        if (length > 0 && next != arguments.end()) {
            const std::string written = _padded(_written(*next++, place), place);
            _elide(result, written);
            result += written;
            pattern.remove_prefix(length);
        } else {
            // An invalid placeholder loses nothing: the "%" is written here, and what follows is
            // copied in the next round, as in "50 % de". For "%%", the second one is skipped.
            result += '%';
            pattern.remove_prefix(pattern.starts_with('%') ? 1 : 0);
        }
    }
}
