#pragma once
#include "engine/world/mesh_instance.h"
#include "game/interface/theme/ink.h"
#include "game/table/board/table/glaze.h"
#include "game/table/board/table/ludo_board_layout.h"

/// What lies on the board in the variants is measured in cells: each thing is one node, scaled by `PITCH`.
namespace marks {

inline constexpr float PITCH = LudoBoardLayout::PITCH;
inline constexpr Color MINE_BODY{0.1f, 0.12f, 0.24f};
inline constexpr Color SHIELD_COLOR{0.098f, 0.827f, 0.773f};
/// How far flat things are kept above the board, in the world's units.
inline constexpr float HEIGHT_OFFSET = 0.012f;
inline constexpr float OUTLINE_CELLS = 0.028f;

/// The middle of a cell of the ring; numbers beyond it go round once more.
Vec3 place_on_ring(int ring_index);

// Paints, shared by all. They leave the colours to the shape and its tint.
/// Colours as they stand, seen from both sides; a tint can let through what stands behind.
const std::shared_ptr<Material>& flat();
/// A toy in the board's light, with an inked edge. Its colours want to be `painted`.
std::shared_ptr<Material> toy(Color edge = ink::DARK, float outline = OUTLINE_CELLS);

/// A part of something that lies on the board; it casts no shadow.
MeshInstance& add_part(
    Node& parent, std::string name, std::shared_ptr<Mesh> mesh, Vec3 position = Vec3(0), Color tint = {});

// White shapes to be tinted, in cells
/// Lies flat; see-through when its tint is.
std::shared_ptr<Mesh> flat_ring(float inner, float outer);
std::shared_ptr<Mesh> ball(float radius);

/// The same outline below, a little larger and in ink, then the outline itself: like a cartoon's.
void add_decal(MeshBuilder& b, std::span<const Vec2> outline, Color color, const Mat4& place = Mat4(1));
/// An arrow head without a shaft, one cell wide, that points along −z.
const std::vector<Vec2>& chevron();

/// A bubble around a pawn, of radius 1, with a bright rim; dashed for one that is only thought of.
std::shared_ptr<Mesh> bubble(bool is_dashed = false);

}
