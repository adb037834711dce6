/*
 * Looks at the middle of a box from a given direction and finds the distance by measuring: it
 * projects the eight corners, compares the outermost with the wanted picture and scales the
 * distance by that ratio, several times over.
 */
#include "game/looks/framing.h"
#include <glm/trigonometric.hpp>

void frame_box(Camera& eye, const Bounds& box, float yaw, float pitch, float aspect)
{
    constexpr float FOV = 24, FILL = 0.9f;
    const float turn = glm::radians(yaw), rise = glm::radians(pitch);
    const Vec3 way(std::sin(turn) * std::cos(rise), std::sin(rise), std::cos(turn) * std::cos(rise));
    // Half the picture's width and height at distance 1, less a tenth for the margin.
    const Vec2 wanted = Vec2(aspect, 1) * std::tan(glm::radians(FOV) / 2) * FILL;
    eye.set_lens({.fov = FOV, .near = 0.01f, .far = 20});
    // Twice what the sphere around the box needs, so every corner starts well in front of the eye.
    float distance = glm::length(box.size()) / std::sin(glm::radians(FOV) / 2);
    for (int pass = 0; pass < 5; pass++) { // the last one only places it
        eye.set_position(box.center() + way * distance);
        eye.look_at(box.center());
        const Mat4 to_eye = eye.view_matrix();
        float widest = 0;
        for (int i = 0; i < 8; i++) {
            const Vec3 corner(
                i & 1 ? box.to.x : box.from.x, i & 2 ? box.to.y : box.from.y, i & 4 ? box.to.z : box.from.z);
            const Vec3 seen(to_eye * Vec4(corner, 1));
            if (-seen.z > 0.001f)
                widest = std::max({widest, std::abs(seen.x / seen.z) / wanted.x, std::abs(seen.y / seen.z) / wanted.y});
        }
        // A ratio of 0.5 halves the distance. Near corners grow faster than far ones, so one step
        // is not exact and more follow.
        if (widest > 0 && pass < 4)
            distance *= widest;
    }
}
