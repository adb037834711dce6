#pragma once
#include "game/table/board/table/glaze.h"

/// The shapes and colours of the board, made once and shared.
namespace board_meshes {

/// The table lies that far below the cells.
inline constexpr float THICKNESS = 0.12f;
/// The frame reaches that far beyond the cells.
inline constexpr float FRAME = 0.14f;

/// Of the dish in a yard where its pawns wait.
inline constexpr float HOME_RADIUS = 0.4f;

/// Frame, field, ring, lanes and the middle; in the board's coordinates.
std::shared_ptr<Mesh> board();
/// A seat's yard, around the dish where its pawns wait.
std::shared_ptr<Mesh> yard(int seat);
/// What a pawn stands on when it has come home.
std::shared_ptr<Mesh> pedestal(int seat);
/// The round table beneath, in warm light, and the night around it; around the board's middle.
std::shared_ptr<Mesh> table();

}
