#pragma once
#include "engine/base/geometry.h"

// GLSL code, which reads the values of `FrameBlock`.

/// Shared by the shaders of a world: the values of the frame, and the conversion between colours and light.
extern const char* const LIGHT_FUNCTIONS;
/// The same as `to_light` in GLSL, for colours that are sent as numbers.
inline Vec3 to_light(Color color, float energy = 1)
{
    return Vec3(color.r * color.r, color.g * color.g, color.b * color.b) * energy;
}
/// For fragment shaders, after LIGHT_FUNCTIONS: how light becomes a colour of the picture, as on film.
extern const char* const FILM_FUNCTIONS;
/// How surfaces are drawn. `SurfaceProgram::Variant` has the preprocessor flags that these texts test.
extern const char* const SURFACE_VERTEX;
extern const char* const SURFACE_FRAGMENT;
