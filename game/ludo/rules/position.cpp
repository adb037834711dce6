#include "game/ludo/rules/position.h"

namespace {

/// The bit of each possible pawn in the sets of Position; 0 for pawns that are not on a cell.
struct CellTable {
    // _place() is always within this size, even for pawns with invalid fields.
    std::uint64_t cells[BoardConfig::PLAYER_COUNT][64 * 8] = {};

    constexpr CellTable()
    {
        for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
            for (int progress = -1; progress <= BoardConfig::FINISH_PROGRESS; progress++)
                cells[seat][_place(PawnState::RING, progress)] = std::uint64_t(1)
                    << BoardConfig::ring_index_of(seat, progress);
            for (int progress = BoardConfig::HOME_ENTRY_PROGRESS; progress <= BoardConfig::FINISH_PROGRESS; progress++)
                cells[seat][_place(PawnState::HOME_LANE, progress)] = std::uint64_t(1)
                    << (BoardConfig::RING_SIZE + progress - BoardConfig::HOME_ENTRY_PROGRESS);
        }
    }
    std::uint64_t of(int seat, const Pawn& pawn) const { return cells[seat][_place(pawn.state, pawn.progress)]; }

private:
    static constexpr unsigned _place(PawnState state, int progress)
    {
        return ((unsigned(progress) + 1) * 8 + unsigned(state)) % (64 * 8);
    }
};

}

static constexpr CellTable CELL_TABLE;

Position::Position(const PawnList& pawns, const MatchRules& rules) : _pawns(pawns), _rules(rules)
{
    std::uint64_t barriers = 0;
    for (const Pawn* pawn = pawns.begin(); pawn != pawns.end();) {
        // The pawns of a seat usually follow each other, so keep its sets in local variables until the next seat comes.
        const int player = pawn->player;
        const int seat = player & (BoardConfig::PLAYER_COUNT - 1);
        std::uint64_t standing = _standing[seat];
        std::uint64_t stacked = _stacked[seat];
        do {
            const std::uint64_t cell = CELL_TABLE.of(seat, *pawn++);
            stacked |= standing & cell;
            standing |= cell;
        } while (pawn != pawns.end() && pawn->player == player);
        _standing[seat] = standing;
        _stacked[seat] = stacked;
        barriers |= stacked;
    }
    if (rules.barriers_enabled)
        _barriers = barriers & ALL_CELLS;
}

int Position::_barrier_owner(int ring_index) const
{
    int owner = -1;
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        if (!(_stacked[seat] >> ring_index & 1))
            continue;
        if (owner != -1)
            return _first_barrier_owner(ring_index);
        owner = seat;
    }
    return owner;
}

/// If several seats have a barrier on the cell, returns the one that comes first in board order.
int Position::_first_barrier_owner(int ring_index) const
{
    for (const Pawn& pawn : _pawns)
        if (BoardConfig::is_in_range(pawn) && pawn.state == PawnState::RING
            && BoardConfig::ring_index_of(pawn.player, pawn.progress) == ring_index
            && _stacked[pawn.player] >> ring_index & 1)
            return pawn.player;
    return -1;
}
