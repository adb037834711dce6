#pragma once
#include "engine/base/geometry.h"

// The shaders' own language. What `FrameBlock` says in numbers, these lines read.

/// What several shaders of a world share: the frame's numbers, colours to light and back.
extern const char* const LIGHT_FUNCTIONS;
/// The first of these functions, for what is sent as numbers.
inline Vec3 to_light(Color color, float energy = 1)
{
    return Vec3(color.r * color.r, color.g * color.g, color.b * color.b) * energy;
}
/// For fragments, after the others: the film that light falls on.
extern const char* const FILM_FUNCTIONS;
/// How surfaces are drawn; the switches that they ask about are `SurfaceProgram::Variant`.
extern const char* const SURFACE_VERTEX;
extern const char* const SURFACE_FRAGMENT;
