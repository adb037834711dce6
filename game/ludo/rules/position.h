#pragma once
#include "game/ludo/rules/cell_set.h"
#include "game/ludo/rules/match_rules.h"

/// Who stands where, read from the pawns once, so that each question costs a few bit operations. For the rule engine's
/// own use, on the stack, as long as the pawns do not move.
class Position {
public:
    Position(const PawnList& pawns, const MatchRules& rules);

    const PawnList& pawns() const { return _pawns; }
    const MatchRules& rules() const { return _rules; }

    /// The seat of the barrier on a ring cell, -1 for none.
    int barrier_owner(int ring_index) const { return _barriers >> ring_index & 1 ? _barrier_owner(ring_index) : -1; }
    /// What no pawn of the seat can pass, by steps on its way: barriers on the ring, then those of its own lane.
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
    // For each seat, ring cells and above them the cells of its lane: where at least one or two of its pawns stand.
    std::uint64_t _standing[BoardConfig::PLAYER_COUNT] = {};
    std::uint64_t _stacked[BoardConfig::PLAYER_COUNT] = {};
    CellSet _barriers = 0;
};
