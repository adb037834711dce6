/*
 * Scales the drawing to a fixed size, then goes over its pixels once. The signed distance from a
 * rounded rectangle decides both how far a pixel fades out at the edge and how much it is
 * lightened.
 */
#include "game/connections/countries/flag_picture.h"
#include "engine/images/edit.h"
#include <glm/geometric.hpp>

static constexpr int WIDTH = 96, HEIGHT = 72;
static constexpr float CORNER_RADIUS = 8, RIM_WIDTH = 1, RIM_STRENGTH = 0.22f;

/// Returns the distance of a point from the rounded rectangle. Negative inside.
static float _distance(Vec2 place)
{
    const Vec2 half{WIDTH / 2, HEIGHT / 2};
    const Vec2 beyond = glm::abs(place - half) - (half - CORNER_RADIUS);
    return glm::length(glm::max(beyond, 0.f)) + std::min(std::max(beyond.x, beyond.y), 0.f) - CORNER_RADIUS;
}

Image flag_picture(const Image& drawing)
{
    Image flag = resized(drawing, WIDTH, HEIGHT);
    for (int y = 0; y < HEIGHT; y++)
        for (int x = 0; x < WIDTH; x++) {
            const float distance = _distance({float(x) + 0.5f, float(y) + 0.5f});
            const float coverage = std::clamp(0.5f - distance, 0.f, 1.f);
            // Subtracting the coverage of a shape one pixel smaller leaves just the edge: at
            // distance -0.5 this is 1 - 0 = 1, at -1.5 it is 1 - 1 = 0.
            const float rim = coverage - std::clamp(0.5f - distance - RIM_WIDTH, 0.f, 1.f);
            std::uint8_t* pixel = flag.at(x, y);
            for (int i = 0; i < 3; i++)
                pixel[i] = std::uint8_t(std::lround(std::lerp(float(pixel[i]), 255.f, RIM_STRENGTH * rim)));
            pixel[3] = std::uint8_t(std::lround(float(pixel[3]) * coverage));
        }
    return flag;
}
