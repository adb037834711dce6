#pragma once
#include "engine/base/curve.h"
#include "engine/world/camera.h"

/// Where a camera stands, what it looks at and through which lens.
struct CameraPose {
    Vec3 eye{0};
    Vec3 aim{0};
    Camera::Lens lens;
};

/// Whether a picture of that width to height leaves more room in front of the board than beside it: the dice lie there.
inline bool is_upright(float aspect)
{
    return aspect < 0.85f;
}

/// The way from what is looked at to the eye: `pitch` above the ground, with yaw 0 on the near side.
inline Vec3 orbit_offset(float yaw, float pitch, float distance)
{
    return Vec3(std::sin(yaw) * std::cos(pitch), std::sin(pitch), std::cos(yaw) * std::cos(pitch)) * distance;
}

/// What is seen at a share of the way between two poses. The eye swings around what it looks at instead of passing over
/// it, and things grow or shrink evenly, also on the way from a lens without perspective to one with it.
CameraPose blended(const CameraPose& from, const CameraPose& to, float share, float aspect);
