#pragma once
#include "engine/base/geometry.h"
#include <span>
#include <vector>

/// Cuts any simple outline, hollows and holes included, into triangles: three indices each, into the outline's points
/// followed by those of the holes. Either direction of travel will do; the triangles go round counter-clockwise where x
/// is to the right and y up.
std::vector<std::uint32_t> triangulate(std::span<const Vec2> outline, std::span<const std::vector<Vec2>> holes = {});

/// The outline moved outwards by `by`, inwards when negative, with as many points.
std::vector<Vec2> grown(std::span<const Vec2> outline, float by);

/// Twice the area; positive when it goes round counter-clockwise where x is to the right and y up.
float turning_area(std::span<const Vec2> outline);
