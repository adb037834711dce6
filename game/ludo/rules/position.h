#pragma once
#include "game/ludo/rules/cell_set.h"
#include "game/ludo/rules/match_rules.h"

/// The places of all pawns as bit sets, so that each question of the rule engine takes only a few operations. Refers to
/// the pawns and rules it was made from and is outdated as soon as a pawn moves, so create it on the stack.
class Position {
public:
    Position(const PawnList& pawns, const MatchRules& rules);

    const PawnList& pawns() const { return _pawns; }
    const MatchRules& rules() const { return _rules; }

    /// Returns the seat that has a barrier on the ring cell, or -1.
    int barrier_owner(int ring_index) const { return _barriers >> ring_index & 1 ? _barrier_owner(ring_index) : -1; }
    /// Returns the barriers that no pawn of the seat can pass, as steps on its path, including those in its own lane.
    CellSet obstacles(int seat) const
    {
        const int offset = BoardConfig::get_player_offset(seat);
        const CellSet ring = _barriers >> offset | _barriers << (BoardConfig::RING_SIZE - offset);
        const CellSet lane = _rules.barriers_enabled ? _stacked[seat] >> BoardConfig::RING_SIZE : 0;
        return (ring & RING_STEPS) | lane << BoardConfig::HOME_ENTRY_PROGRESS;
    }
    bool has_own_pawn(int seat, int ring_index) const { return _standing[seat] >> ring_index & 1; }
    bool has_enemy_pawn(int seat, int ring_index) const
    {
        const std::uint64_t others = _standing[(seat + 1) & 3] | _standing[(seat + 2) & 3] | _standing[(seat + 3) & 3];
        return others >> ring_index & 1;
    }
    bool has_pawn_in_lane(int seat, int progress) const
    {
        return _standing[seat] >> (BoardConfig::RING_SIZE + progress - BoardConfig::HOME_ENTRY_PROGRESS) & 1;
    }

private:
    static constexpr CellSet RING_STEPS = set_of(BoardConfig::HOME_ENTRY_PROGRESS) - 1;

    int _barrier_owner(int ring_index) const;
    int _first_barrier_owner(int ring_index) const;

    const PawnList& _pawns;
    const MatchRules& _rules;
    // For each seat, the cells with at least one pawn (_standing) or two (_stacked): those of the ring, then its lane.
    std::uint64_t _standing[BoardConfig::PLAYER_COUNT] = {};
    std::uint64_t _stacked[BoardConfig::PLAYER_COUNT] = {};
    CellSet _barriers = 0;
};
