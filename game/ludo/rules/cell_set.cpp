/*
 * Builds sets of ring cells from pawns and lists their members.
 */
#include "game/ludo/rules/cell_set.h"
#include "game/ludo/rules/rule_engine.h"
#include <bit>

std::vector<int> list_of(CellSet cells)
{
    std::vector<int> list;
    // Each step clears the lowest set bit, so the cells come out ascending: bits 2 and 4 give 2,
    // then 4.
    for (; cells; cells &= cells - 1)
        list.push_back(std::countr_zero(cells));
    return list;
}

CellSet cells_with_pawns(const PawnList& pawns)
{
    CellSet cells = 0;
    // Pawns off the ring are skipped, since shifting by -1 would be undefined.
    for (const Pawn& pawn : pawns)
        if (const int cell = RuleEngine::get_ring_index(pawn); cell >= 0)
            cells |= set_of(cell);
    return cells;
}
