#include "engine/base/geometry.h"
#include <charconv>

std::optional<Color> Color::parse(std::string_view text)
{
    const bool has_alpha = text.size() == 9;
    if ((text.size() != 7 && !has_alpha) || text[0] != '#')
        return {};
    std::uint32_t value = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), value, 16);
    if (error != std::errc() || end != text.data() + text.size())
        return {};
    if (!has_alpha)
        value = value << 8 | 0xFF;
    const auto part = [&](int shift) { return float(value >> shift & 0xFF) / 255; };
    return Color{part(24), part(16), part(8), part(0)};
}
