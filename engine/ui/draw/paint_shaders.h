#pragma once

// GLSL sources of the painter's shaders.
namespace paint_shaders {

extern const char* const QUAD_VERTEX;
extern const char* const QUAD_FRAGMENT;
extern const char* const MESH_VERTEX;
extern const char* const MESH_FRAGMENT;
extern const char* const CANVAS_VERTEX;
/// Code before and after the `vec4 paint()` of custom shaders.
extern const char* const CANVAS_HEAD;
extern const char* const CANVAS_TAIL;

}
