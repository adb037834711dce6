#pragma once
#include "engine/world/camera.h"
#include <span>

/// Places the camera so that all points are visible and nearly fill the picture. `yaw` and `pitch` are the direction
/// from which they are seen, in degrees; 0, 0 is from +z.
void frame_points(Camera& eye, std::span<const Vec3> points, float yaw, float pitch, float aspect = 1);
