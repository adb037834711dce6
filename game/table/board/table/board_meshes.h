#pragma once
#include "game/table/board/table/glaze.h"

/// The meshes of the board, which are created once and shared.
namespace board_meshes {

/// How far the table lies below the cells.
inline constexpr float THICKNESS = 0.12f;
/// How far the frame reaches beyond the cells.
inline constexpr float FRAME = 0.14f;

/// The radius of the dish in a yard where its pawns wait.
inline constexpr float HOME_RADIUS = 0.4f;

/// Frame, field, ring, lanes and the middle; in the board's coordinates.
std::shared_ptr<Mesh> board();
/// A seat's yard, around the dish where its pawns wait.
std::shared_ptr<Mesh> yard(int seat);
/// What a pawn stands on in the sanctuary.
std::shared_ptr<Mesh> pedestal(int seat);
/// The round table below the board, in warm light, and the night around it. Its origin is the board's middle.
std::shared_ptr<Mesh> table();

}
