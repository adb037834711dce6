/*
 * Filters and classifies text that players write, one UTF-8 character at a time. Both functions
 * walk the text with _each_sign(), which decodes a character and passes on its bytes, and test it
 * against ranges with _is_in(). Nothing is kept between calls.
 */
#include "game/talk/messages/plain_text.h"
#include "engine/base/text.h"
#include <algorithm>

namespace {

struct Span {
    char32_t first, last;
};

}

static bool _is_in(char32_t sign, std::initializer_list<Span> spans)
{
    return std::ranges::any_of(spans, [&](const Span& span) { return sign >= span.first && sign <= span.last; });
}

/// Calls `visit` with each character and its bytes.
template <class Visit> static void _each_sign(std::string_view text, Visit visit)
{
    for (std::size_t at = 0; at < text.size();) {
        const auto lead = static_cast<unsigned char>(text[at]);
        // The first byte tells the length. For "é", the bytes C3 A9, the length is 2, the mask 1F
        // leaves 3, and 3 << 6 | 0x29 gives E9.
        const std::size_t length = lead < 0x80 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
        char32_t sign = length == 1 ? lead : lead & (0x7Fu >> length);
        // The second condition keeps a character that is cut off at the end from reading past the
        // text.
        for (std::size_t i = 1; i < length && at + i < text.size(); i++)
            sign = sign << 6 | (static_cast<unsigned char>(text[at + i]) & 0x3F);
        visit(sign, text.substr(at, length));
        at += length;
    }
}

std::string plain_text(std::string_view written)
{
    const std::string text = readable(written);
    std::string plain;
    _each_sign(text, [&](char32_t sign, std::string_view bytes) {
        if (sign == '\n' || _is_in(sign, {{0x85, 0x85}, {0x2028, 0x2029}}))
            plain += '\n';
        else if (sign == '\t')
            plain += ' ';
        else if (!_is_in(sign, {{0, 0x1F}, {0x7F, 0x9F}, {0x202A, 0x202E}, {0x2066, 0x2069}}))
            plain += bytes;
    });
    return plain;
}

bool is_emoji_only(std::string_view text)
{
    constexpr int JUMBO_MAX = 3; // more emoji are no larger than other text
    constexpr int LONGEST = 32;
    constexpr char32_t JOINER = 0x200D;
    const std::string signs = trimmed(text);
    // A character has at most 4 bytes, so the cheap size check rejects no text that the exact
    // count would allow.
    if (signs.size() > 4 * LONGEST || text_length(signs) > LONGEST)
        return false;
    int count = 0;
    // A joined emoji counts once with the one before it. Two flags are four letters: the first and
    // third flip is_half_flag to true and are counted, the second and fourth flip it back and are
    // skipped, which makes 2.
    bool has_other = false, is_joined = false, is_half_flag = false;
    _each_sign(signs, [&](char32_t sign, std::string_view) {
        if (sign == JOINER)
            is_joined = true;
        // Skip blanks, and characters that only change the emoji before them: its style, frame, skin colour or region
        // flag.
        else if (_is_in(sign, {{' ', ' '}, {0xFE0E, 0xFE0F}, {0x20E3, 0x20E3}, {0x1F3FB, 0x1F3FF}, {0xE0020, 0xE007F}}))
            return;
        else if (!_is_in(sign,
                     {{0x1F000, 0x1FAFF}, {0x2600, 0x27BF}, {0x2300, 0x23FF}, {0x2B00, 0x2BFF}, {0x3030, 0x3030},
                         {0x303D, 0x303D}, {0x3297, 0x3297}, {0x3299, 0x3299}}))
            has_other = true;
        else if (_is_in(sign, {{0x1F1E6, 0x1F1FF}}) && !(is_half_flag = !is_half_flag))
            return; // the second letter of a flag
        else if (!std::exchange(is_joined, false))
            count++;
    });
    // Blank text has a count of 0, so it isn't emoji.
    return !has_other && count >= 1 && count <= JUMBO_MAX;
}
