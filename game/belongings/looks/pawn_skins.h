#pragma once
#include "game/table/board/gestures/seat_gestures.h"

/// That skin as the pawns of a seat wear it, with the seat's sign on its crown. Without a mesh when nobody has drawn
/// it.
PawnSkin drawn_pawn_skin(std::string_view id, int seat);
