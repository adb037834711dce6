#pragma once
#include "engine/world/camera.h"

/// Stands the camera so that all of the box is in its picture, and nearly fills it. `yaw` and `pitch`, in degrees:
/// where it is seen from; 0, 0 is from +z.
void frame_box(Camera& eye, const Bounds& box, float yaw, float pitch, float aspect = 1);
