#pragma once
#include "engine/base/geometry.h"
#include <span>
#include <vector>

/// Divides a simple polygon, which may be concave and have holes, into triangles. Returns three indices per triangle,
/// into the outline's points followed by those of the holes. The input may run in either direction; the triangles are
/// counter-clockwise if x points right and y up.
std::vector<std::uint32_t> triangulate(std::span<const Vec2> outline, std::span<const std::vector<Vec2>> holes = {});

/// Moves the outline outwards by `by`, or inwards if negative. The number of points stays the same.
std::vector<Vec2> grown(std::span<const Vec2> outline, float by);

/// Returns twice the area, positive if the outline is counter-clockwise when x points right and y up.
float doubled_area(std::span<const Vec2> outline);
