/*
 * Converts between named values and the text of a web form, `name=value&name=value`. Names and
 * values are escaped one by one when encoding, and `decode_form` splits the text before it
 * unescapes the pieces, so an escaped `&` or `=` within a value doesn't separate anything.
 */
#include "engine/net/form.h"
#include <algorithm>
#include <charconv>
#include <fmt/format.h>

static std::string _encoded(std::string_view text)
{
    std::string encoded;
    for (const char c : text) {
        const bool is_plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-'
            || c == '.' || c == '_' || c == '~';
        // The cast keeps bytes above 127 from being negative: é in UTF-8 becomes %C3%A9. A space
        // becomes %20.
        encoded += is_plain ? std::string(1, c) : fmt::format("%{:02X}", static_cast<unsigned char>(c));
    }
    return encoded;
}

static std::string _decoded(std::string_view text)
{
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); i++) {
        unsigned char byte = 0;
        const char* digits = text.data() + i + 1;
        // Needs two hexadecimal digits after the percent sign; otherwise, as in "%zz" or a final
        // "%2", it is kept literally.
        const bool is_escaped =
            text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
        decoded += is_escaped ? char(byte) : text[i];
        i += is_escaped ? 2 : 0;
    }
    return decoded;
}

std::string encode_form(const std::vector<std::pair<std::string, std::string>>& fields)
{
    std::string text;
    for (const auto& [name, value] : fields)
        text += (text.empty() ? "" : "&") + _encoded(name) + "=" + _encoded(value);
    return text;
}

std::map<std::string, std::string> decode_form(std::string_view text)
{
    std::map<std::string, std::string> fields;
    while (!text.empty()) {
        const std::string_view piece = text.substr(0, text.find('&'));
        const std::size_t equals = std::min(piece.find('='), piece.size());
        // Only the first `=` separates: "a=b=c" gives "b=c" for a. Without one the value is empty,
        // and a repeated name keeps its last value.
        if (!piece.empty())
            fields[_decoded(piece.substr(0, equals))] = _decoded(piece.substr(std::min(equals + 1, piece.size())));
        text.remove_prefix(std::min(piece.size() + 1, text.size()));
    }
    return fields;
}
