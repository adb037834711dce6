#pragma once
#include "engine/world/meshes/mesh_builder.h"

// Colours and shapes of the board and of everything on it.

/// Returns the material colour that looks like `color` on the screen, in the board's light.
Color painted(Color color);

/// Rounds each right angle of an outline by `radius`, in `steps` segments.
std::vector<Vec2> rounded(const std::vector<Vec2>& corners, float radius, int steps = 3);
std::vector<Vec2> rounded_square(float size, float radius, int steps = 3);

/// A line around a moulded shape.
struct Brim {
    float inset; ///< from the outline
    float height;
    float lean; ///< angle of the surface: 0 is flat, a quarter turn is upright and faces outwards
    Color color;
};
/// Adds a surface through the brims, from the outermost inwards. Its shading is smooth, however few brims there are.
void add_moulded(MeshBuilder& b, std::span<const Vec2> outline, std::span<const Brim> brims);
/// The same, closed by a flat top that blends into the colour `middle` at its centre.
void add_moulded(MeshBuilder& b, std::span<const Vec2> outline, std::span<const Brim> brims, Color middle);

/// Adds a flat ring that blends from one colour to the other on its way out.
void add_glow(MeshBuilder& b, float inner, float outer, Color from, Color to, int corners = 40);
