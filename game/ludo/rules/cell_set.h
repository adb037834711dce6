#pragma once
#include "game/ludo/rules/board_config.h"
#include <cstdint>
#include <vector>

/// A set of ring cells, where bit 0 is cell 0. Also a set of steps on a seat's path, where bit 0 is its start cell.
using CellSet = std::uint64_t;

constexpr CellSet set_of(int ring_index)
{
    return CellSet(1) << ring_index;
}
inline constexpr CellSet ALL_CELLS = set_of(BoardConfig::RING_SIZE) - 1;

std::vector<int> list_of(CellSet cells);
CellSet cells_with_pawns(const PawnList& pawns);
