/*
 * Computes the seats' signs as polygons around the origin, with y pointing down, and fills them.
 * Three signs are sampled from formulas at even angles, and any other seat number gets a star.
 * `draw` stretches the result to the given rectangle.
 */
#include "game/interface/widgets/kit/seat_sign.h"
#include <glm/gtc/constants.hpp>

static constexpr float TURN = glm::two_pi<float>();

/// Returns a closed curve of `count` points. `point` gets an angle and returns the point there.
template <class Point> static std::vector<Vec2> _closed(int count, Point point)
{
    std::vector<Vec2> outline;
    // The first point isn't repeated at the end: a count of 4 gives 0, 90, 180 and 270 degrees.
    for (int i = 0; i < count; i++)
        outline.push_back(point(TURN * float(i) / float(count)));
    return outline;
}

std::vector<Vec2> star_outline(int tips, float notch)
{
    std::vector<Vec2> outline;
    for (int i = 0; i < tips * 2; i++) {
        // Subtracting a quarter turn puts the first tip at the top, at (0, -1). Even points are
        // tips and odd ones notches.
        const float angle = TURN * (float(i) / float(tips * 2) - 0.25f);
        outline.push_back(Vec2(std::cos(angle), std::sin(angle)) * (i % 2 ? notch : 1.f));
    }
    return outline;
}

std::vector<Vec2> SeatSign::outline(int seat)
{
    switch (seat) {
    case 0:
        // The power flattens the width near t = 0, which makes the top pointed and leaves the
        // bottom round.
        return _closed(18, [](float t) {
            const float wide = std::sin(t) * std::pow(std::sin(t / 2), 1.6f);
            return Vec2(wide * 0.95f, -std::cos(t) + 0.05f);
        });
    case 1:
        return _closed(24, [](float t) {
            // The radius is 1 at 0, 120 and 240 degrees, and 0.48 halfway between. The 24 points
            // are 15 degrees apart, so they hit these extremes exactly.
            const float radius = 0.48f + 0.52f * std::sqrt(std::abs(std::cos(1.5f * t)));
            return Vec2(std::sin(t), -std::cos(t)) * radius + Vec2(0, 0.12f);
        });
    case 2:
        return _closed(24, [](float t) {
            const float s = std::sin(t);
            return Vec2(16 * s * s * s,
                       -13 * std::cos(t) + 5 * std::cos(2 * t) + 2 * std::cos(3 * t) + std::cos(4 * t) - 1.5f)
                / 16.5f;
        });
    default:
        return star_outline(8, 0.62f);
    }
}

void SeatSign::draw(Canvas& canvas, int seat, const Rect& rect, Color color)
{
    // Half the size is the scale: in a rectangle 40 wide, x = 1 lands 20 to the right of the
    // centre.
    canvas.push({rect.size * Vec2(0.5f, 0), rect.size * Vec2(0, 0.5f), rect.center()});
    canvas.polygon(outline(seat), color);
    canvas.pop();
}
