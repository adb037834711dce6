/*
 * Parses colours from hexadecimal text and computes bounding boxes of transformed rectangles.
 */
#include "engine/base/geometry.h"
#include <charconv>

std::optional<Color> Color::parse(std::string_view text)
{
    const bool has_alpha = text.size() == 9;
    if ((text.size() != 7 && !has_alpha) || text[0] != '#')
        return {};
    std::uint32_t value = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), value, 16);
    // Parsing stops at the first character that isn't a hexadecimal digit, so the end must have
    // been reached.
    if (error != std::errc() || end != text.data() + text.size())
        return {};
    // Now red is the top byte in both forms: #ff8000 becomes 0xff8000ff.
    if (!has_alpha)
        value = value << 8 | 0xFF;
    const auto part = [&](int shift) { return float(value >> shift & 0xFF) / 255; };
    return Color{part(24), part(16), part(8), part(0)};
}

Rect around(const Transform2D& transform, const Rect& rect)
{
    const Vec2 half = rect.size * 0.5f;
    const Vec2 center = transform * rect.center();
    // Turned by 45 degrees, a 2 by 2 square reaches about 1.41 each way.
    const Vec2 reach = glm::abs(transform.right * half.x) + glm::abs(transform.down * half.y);
    return {center - reach, reach * 2.0f};
}
