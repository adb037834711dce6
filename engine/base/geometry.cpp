#include "engine/base/geometry.h"
#include <charconv>

Color Color::hex(std::string_view text)
{
    std::uint32_t value = 0;
    const bool has_alpha = text.size() == 9;
    if ((text.size() == 7 || has_alpha) && text[0] == '#') {
        const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), value, 16);
        if (error == std::errc() && end == text.data() + text.size()) {
            if (!has_alpha)
                value = value << 8 | 0xFF;
            const auto part = [&](int shift) { return float(value >> shift & 0xFF) / 255; };
            return {part(24), part(16), part(8), part(0)};
        }
    }
    return {1, 0, 1, 1};
}
