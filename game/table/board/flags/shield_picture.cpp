/*
 * Paints the shield pixel by pixel from signed distances. shield_picture measures from a pixel's
 * middle to the shield's polygon and to the sign's with _distance, and those depths decide how
 * ink, ivory and the seat's colour mix and how opaque the pixel is.
 */
#include "game/table/board/flags/shield_picture.h"
#include "game/interface/widgets/kit/seat_sign.h"
#include "game/ludo/rules/player_palette.h"
#include <glm/geometric.hpp>

static constexpr int WIDTH = 96;
static constexpr int HEIGHT = 108;

/// Returns the shield's outline in a field of 2 × 2, with y pointing down.
static std::vector<Vec2> _outline()
{
    std::vector<Vec2> right{{0, -0.86f}, {0.34f, -0.74f}, {0.78f, -0.7f}};
    for (int i = 1; i <= 8; i++) {
        const float share = float(i) / 8;
        right.push_back({0.78f * (1 - share * share * share), -0.7f + share * 1.58f});
    }
    std::vector<Vec2> outline = right;
    // Mirrors points 9 to 1. The top point and the tip lie on the axis and are left out: a
    // repeated point would make an edge of length 0, by which _distance divides.
    for (std::size_t i = right.size() - 1; i-- > 1;)
        outline.push_back(right[i] * Vec2(-1, 1));
    return outline;
}

/// Returns the distance from a point to the outline, negative inside it.
static float _distance(Vec2 point, const std::vector<Vec2>& outline)
{
    float nearest = 1e9f;
    bool is_inside = false;
    for (std::size_t i = 0; i < outline.size(); i++) {
        const Vec2 from = outline[i];
        const Vec2 to = outline[(i + 1) % outline.size()];
        const Vec2 edge = to - from;
        const float share = std::clamp(glm::dot(point - from, edge) / glm::dot(edge, edge), 0.f, 1.f);
        nearest = std::min(nearest, glm::distance(point, from + edge * share));
        // An odd number of crossings means inside. A level edge fails the first test, so edge.y
        // isn't 0 in the division.
        if ((from.y > point.y) != (to.y > point.y) && point.x < from.x + edge.x * (point.y - from.y) / edge.y)
            is_inside = !is_inside;
    }
    return is_inside ? -nearest : nearest;
}

Image shield_picture(int seat)
{
    static const Color INK = Color::hex("#1C1430");
    static const Color IVORY = Color::hex("#FFF6E3");
    constexpr float PIXEL = 2.f / HEIGHT;
    const Color field = PlayerPalette::shared().main(seat);
    const auto outline = _outline();
    const auto sign = SeatSign::outline(seat);

    Image image(WIDTH, HEIGHT);
    for (int y = 0; y < HEIGHT; y++)
        for (int x = 0; x < WIDTH; x++) {
            const Vec2 point = (Vec2(x, y) + 0.5f - Vec2(WIDTH, HEIGHT) * 0.5f) * PIXEL;
            const float depth = -_distance(point, outline);
            // Coverage with an edge one pixel wide: depth 0 gives 0.5, half a pixel inside gives
            // 1.
            const auto inside = [](float by) { return std::clamp(by / PIXEL + 0.5f, 0.f, 1.f); };
            Color color = INK.mixed(IVORY, inside(depth - 0.01f));
            color = color.mixed(field.lightened(point.x < 0 ? 0.16f : 0), inside(depth - 0.13f));
            // Dividing the point by 0.36 shrinks the sign; multiplying the distance by 0.36 keeps
            // its edge one pixel wide.
            color = color.mixed(IVORY, inside(-_distance(point / 0.36f + Vec2(0, 0.22f), sign) * 0.36f));
            std::uint8_t* pixel = image.at(x, y);
            for (const float part : {color.r, color.g, color.b, inside(depth + 0.07f)})
                *pixel++ = std::uint8_t(std::lround(part * 255));
        }
    return image;
}
