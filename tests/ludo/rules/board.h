#pragma once
#include "game/ludo/rules/board_config.h"

// Creates pawns for test positions. The id determines the seat: 0 to 3 are blue, 4 to 7 green, 8 to 11 red, 12 to 15
// yellow.

inline Pawn in_yard(int id)
{
    return {id, id / 4};
}
/// The progress counts from the seat's own start.
inline Pawn on_ring(int id, int progress)
{
    return {id, id / 4, PawnState::RING, progress};
}
/// The cell is the same for all seats.
inline Pawn on_cell(int id, int cell)
{
    return on_ring(id, (cell - id / 4 * 13 + 52) % 52);
}
inline Pawn in_lane(int id, int progress)
{
    return {id, id / 4, PawnState::HOME_LANE, progress};
}
inline Pawn at_centre(int id)
{
    return {id, id / 4, PawnState::FINI, 56};
}
inline Pawn held_by(int captor, int id)
{
    return {id, id / 4, PawnState::CAPTURED, -1, captor};
}
