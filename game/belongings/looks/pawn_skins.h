#pragma once
#include "game/table/board/gestures/seat_gestures.h"

/// Returns the skin as the seat's pawns wear it, with the seat's symbol on top. The mesh is null if it can't be drawn.
PawnSkin drawn_pawn_skin(std::string_view id, int seat);
