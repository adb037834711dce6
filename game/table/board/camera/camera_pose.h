#pragma once
#include "engine/base/curve.h"
#include "engine/world/camera.h"

/// Where a camera stands, what it looks at and through which lens.
struct CameraPose {
    Vec3 eye{0};
    Vec3 aim{0};
    Camera::Lens lens;
};

/// Returns true if a picture with this width / height has more room in front of the board than beside it. The dice lie
/// where the room is.
inline bool is_upright(float aspect)
{
    return aspect < 0.85f;
}

/// Returns the vector from the target to the eye. `pitch` is the angle above the ground; yaw 0 is the near side.
inline Vec3 orbit_offset(float yaw, float pitch, float distance)
{
    return Vec3(std::sin(yaw) * std::cos(pitch), std::sin(pitch), std::cos(yaw) * std::cos(pitch)) * distance;
}

/// Returns the pose at a share of the way between two poses. The eye moves around its target instead of over it, and
/// the picture grows or shrinks evenly, even between an orthographic lens and one with perspective.
CameraPose blended(const CameraPose& from, const CameraPose& to, float share, float aspect);
