#pragma once
#include "engine/world/mesh_builder.h"

/// The shapes and colours of the board, made once and shared.
namespace board_meshes {

/// The table lies that far below the cells.
inline constexpr float THICKNESS = 0.16f;

/// Frame, field, ring, lanes and the middle; in the board's coordinates.
std::shared_ptr<Mesh> board();
/// A seat's yard with the places of its pawns and its hostages; around its own middle.
std::shared_ptr<Mesh> yard(int seat);
/// What a pawn stands on when it has come home.
std::shared_ptr<Mesh> pedestal(int seat);
/// The table beneath, lit by the board's glow and dark as the night farther out; around the board's middle.
std::shared_ptr<Mesh> table();

}

/// The paint that looks like `color` on the screen, under the board's light.
Color painted(Color color);

/// A flat ring whose colour passes from one to the other on its way out.
void add_glow(MeshBuilder& b, float inner, float outer, Color from, Color to, int corners = 40);

/// A square with round corners, `steps` segments each.
std::vector<Vec2> rounded_square(float size, float radius, int steps = 3);
