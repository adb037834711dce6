#pragma once
#include "engine/world/mesh_instance.h"
#include "game/interface/theme/ink.h"
#include "game/table/board/table/glaze.h"
#include "game/table/board/table/ludo_board_layout.h"

/// Materials and shapes for what the variants put on the board. They are measured in cells: each object is one node,
/// scaled by `CELL_PITCH`.
namespace marks {

inline constexpr float CELL_PITCH = LudoBoardLayout::CELL_PITCH;
inline constexpr Color MINE_BODY{0.1f, 0.12f, 0.24f};
inline constexpr Color MINE_ACCENT = ink::PINK; ///< the spikes and lights of mines that show no owner
inline constexpr Color SHIELD_COLOR{0.098f, 0.827f, 0.773f};
/// How far flat objects lie above the board, in world units.
inline constexpr float HEIGHT_OFFSET = 0.012f;
inline constexpr float OUTLINE_CELLS = 0.022f;

/// Returns the middle of a cell of the ring. Indices beyond the ring wrap around.
Vec3 place_on_ring(int ring_index);

// Shared materials. The colours come from the mesh and its tint.
/// Unlit, and visible from both sides. With a transparent tint, what stands behind is visible.
const std::shared_ptr<Material>& flat();
/// Looks like a toy in the board's light, with a dark outline. Its colours have to be `painted`.
std::shared_ptr<Material> toy(Color edge = ink::DARK, float outline = OUTLINE_CELLS);

/// Adds a part of an object on the board. It casts no shadow.
MeshInstance& add_part(
    Node& parent, std::string name, std::shared_ptr<Mesh> mesh, Vec3 position = Vec3(0), Color tint = {});

// White shapes to be tinted, in cells
/// Lies flat, and is transparent if its tint is.
std::shared_ptr<Mesh> flat_ring(float inner, float outer);
std::shared_ptr<Mesh> ball(float radius);

/// Adds a filled outline above a slightly larger dark one, as in a cartoon.
void add_decal(MeshBuilder& b, std::span<const Vec2> outline, Color color, const Mat4& place = Mat4(1));
/// An arrow head without a shaft, one cell wide, that points along −z.
const std::vector<Vec2>& chevron();

/// A bubble around a pawn, of radius 1, with a bright rim; dashed for a preview.
std::shared_ptr<Mesh> bubble(bool is_dashed = false);

}
