#pragma once

// What the painter's shaders are made of.
namespace paint_shaders {

extern const char* const QUAD_VERTEX;
extern const char* const QUAD_FRAGMENT;
extern const char* const MESH_VERTEX;
extern const char* const MESH_FRAGMENT;
extern const char* const CANVAS_VERTEX;
/// Before and after the `vec4 paint()` of others.
extern const char* const CANVAS_HEAD;
extern const char* const CANVAS_TAIL;

}
