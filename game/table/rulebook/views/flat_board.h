#pragma once
#include "engine/ui/draw/canvas.h"

/// Draws parts of a board seen from above.
namespace flat_board {

inline const Color PLATE = Color::hex("#DCE3F2");
inline const Color CELL_FILL = Color::hex("#FBFCFF");
inline const Color CELL_LINE = Color::hex("#2A335F").with_alpha(0.55f);
inline const Color INK = Color::hex("#1C2450");
inline const Color WOOD = Color::hex("#4A3423");
inline const Color SOCKET = Color::hex("#7A5A3E");
inline const Color GOLD = Color::hex("#FFD21F");

/// A filled rectangle with a border inside its edge.
void box(Canvas& canvas, const Rect& rect, float radius, Color fill, Color line, float line_width = 1);
void pawn(Canvas& canvas, Vec2 center, float radius, int seat);
/// The finish: a quarter for each seat, towards its arm of the board.
void finish(Canvas& canvas, Vec2 center, float radius);
/// Where each of four pawns stands in a yard or a sanctuary.
Vec2 socket(const Rect& rect, int slot);

}
