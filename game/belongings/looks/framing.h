#pragma once
#include "engine/world/camera.h"
#include <span>

/// Stands the camera so that it sees all of these points, and they nearly fill its picture. `yaw` and `pitch`, in
/// degrees: where they are seen from; 0, 0 is from +z.
void frame_points(Camera& eye, std::span<const Vec3> points, float yaw, float pitch, float aspect = 1);
