#pragma once
#include "engine/world/meshes/mesh_builder.h"

// What the board and all that stands on it are shaped and painted with.

/// The paint that looks like `color` on the screen, under the board's light.
Color painted(Color color);

/// An outline of right angles, each rounded by `radius` in `steps` segments.
std::vector<Vec2> rounded(const std::vector<Vec2>& corners, float radius, int steps = 3);
std::vector<Vec2> rounded_square(float size, float radius, int steps = 3);

/// A line around something moulded.
struct Brim {
    float inset; ///< from the outline
    float height;
    float lean; ///< of the surface there: 0 lies flat, a quarter turn stands upright and looks out
    Color color;
};
/// What is moulded through its brims, from the outermost in. Light runs softly over it, however few brims it has.
void add_moulded(MeshBuilder& b, std::span<const Vec2> outline, std::span<const Brim> brims);
/// The same, closed by a flat top whose colour passes to that of its `middle`.
void add_moulded(MeshBuilder& b, std::span<const Vec2> outline, std::span<const Brim> brims, Color middle);

/// A flat ring whose colour passes from one to the other on its way out.
void add_glow(MeshBuilder& b, float inner, float outer, Color from, Color to, int corners = 40);
