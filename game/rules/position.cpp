/*
 * Answers who stands or blocks where from 64-bit masks. The constructor runs through the pawns
 * once to fill _standing and _stacked, then derives _barriers from them, and the queries read
 * these masks. Ring cells keep their board numbers there, while obstacles turns them into the
 * steps of one seat.
 */
#include "game/rules/position.h"
#include <bit>

static constexpr CellSet RING_CELLS = (CellSet(1) << BoardConfig::RING_SIZE) - 1;
static constexpr CellSet RING_STEPS = (CellSet(1) << BoardConfig::HOME_ENTRY_PROGRESS) - 1;

Position::Position(const PawnList& pawns, const MatchRules& rules) : _pawns(pawns), _rules(rules)
{
    for (const Pawn& pawn : pawns)
        _add(pawn);
    // Without this rule _barriers stays 0, so barrier_owner gives -1 for each cell.
    if (rules.barriers_enabled)
        _barriers = (_stacked[0] | _stacked[1] | _stacked[2] | _stacked[3]) & RING_CELLS;
}

void Position::_add(const Pawn& pawn)
{
    if (!BoardConfig::is_in_range(pawn))
        return;
    std::uint64_t cell = 0;
    if (pawn.state == PawnState::RING)
        cell = std::uint64_t(1) << BoardConfig::ring_index_of(pawn.player, pawn.progress);
    else if (pawn.state == PawnState::HOME_LANE && pawn.progress >= BoardConfig::HOME_ENTRY_PROGRESS)
        cell = std::uint64_t(1) << _lane_bit(pawn.progress);
    // Must come before the next line: the first pawn on a cell finds its bit unset, the second
    // finds it set and marks the stack. The other way round, a lone pawn would count as two.
    _stacked[pawn.player] |= _standing[pawn.player] & cell;
    _standing[pawn.player] |= cell;
}

int Position::barrier_owner(int ring_index) const
{
    if (!(_barriers >> ring_index & 1))
        return -1;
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

/// Where several seats have a barrier on one cell, the one that comes first in board order counts.
int Position::_first_barrier_owner(int ring_index) const
{
    for (const Pawn& pawn : _pawns)
        if (BoardConfig::is_in_range(pawn) && pawn.state == PawnState::RING
            && BoardConfig::ring_index_of(pawn.player, pawn.progress) == ring_index
            && _stacked[pawn.player] >> ring_index & 1)
            return pawn.player;
    return -1;
}

CellSet Position::obstacles(int seat) const
{
    const int offset = BoardConfig::get_player_offset(seat);
    // Turns the ring so that the seat's start cell is bit 0: with an offset of 13, cell 15 becomes
    // step 2, and the cells below 13 come round from the other end.
    const CellSet ring = _barriers >> offset | _barriers << (BoardConfig::RING_SIZE - offset);
    const CellSet lane = _rules.barriers_enabled ? _stacked[seat] >> BoardConfig::RING_SIZE : 0;
    return (ring & RING_STEPS) | lane << BoardConfig::HOME_ENTRY_PROGRESS;
}

bool Position::has_enemy_pawn(int seat, int ring_index) const
{
    std::uint64_t others = 0;
    for (int other = 0; other < BoardConfig::PLAYER_COUNT; other++)
        others |= other == seat ? 0 : _standing[other];
    return others >> ring_index & 1;
}

bool Position::has_barrier_in_lane(int seat, int progress) const
{
    return _rules.barriers_enabled && _stacked[seat] >> _lane_bit(progress) & 1;
}
