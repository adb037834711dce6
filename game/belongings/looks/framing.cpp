/*
 * Finds the camera position by repeated correction. It starts at a distance derived from the box
 * around the points, measures where they land in the picture, then shifts the aim and scales the
 * distance. Perspective changes with each move, so one pass isn't enough.
 */
#include "game/belongings/looks/framing.h"
#include <glm/trigonometric.hpp>

void frame_points(Camera& eye, std::span<const Vec3> points, float yaw, float pitch, float aspect)
{
    constexpr float VIEW_FOV_DEG = 24, FRAMING_FILL = 0.9f;
    constexpr int PASSES = 4;
    const float turn = glm::radians(yaw), rise = glm::radians(pitch);
    const Vec3 towards_eye(std::sin(turn) * std::cos(rise), std::sin(rise), std::cos(turn) * std::cos(rise));
    const Vec2 room = Vec2(aspect, 1) * std::tan(glm::radians(VIEW_FOV_DEG) / 2) * FRAMING_FILL;
    eye.set_lens({.fov = VIEW_FOV_DEG, .near = 0.01f, .far = 20});
    Bounds box;
    for (const Vec3 point : points)
        box.add(point);
    Vec3 aim = box.center();
    float distance = glm::length(box.size()) / std::sin(glm::radians(VIEW_FOV_DEG) / 2);
    for (int pass = 0; pass <= PASSES; pass++) { // the last pass only places the camera
        eye.set_position(aim + towards_eye * distance);
        eye.look_at(aim);
        if (pass == PASSES)
            return;
        const Mat4 to_eye = eye.view_matrix();
        Vec2 least(1e9f), most(-1e9f);
        for (const Vec3 point : points) {
            const Vec3 from_eye(to_eye * Vec4(point, 1));
            const Vec2 place = Vec2(from_eye) / std::max(-from_eye.z, 0.001f);
            least = glm::min(least, place);
            most = glm::max(most, place);
        }
        // The offsets are per unit of depth; multiplied by the distance, they become a shift at
        // the depth of the aim.
        const Vec2 middle = (least + most) * 0.5f * distance;
        aim += glm::mat3(eye.transform()) * Vec3(middle, 0);
        const Vec2 reach = (most - least) * 0.5f / room;
        // Points that span half the room give a reach of 0.5, and the camera moves to half the
        // distance.
        distance *= std::max({reach.x, reach.y, 0.001f});
    }
}
