#pragma once
#include "game/rules/board_config.h"
#include "game/rules/match_rules.h"
#include <cstdint>

/// A set of ring cells, bit 0 for cell 0. Also a set of steps on one seat's way, bit 0 for its start cell.
using CellSet = std::uint64_t;

/// Who stands where, read from the pawns once, so that each question costs a few bit operations. For the rule engine's
/// own use, on the stack, as long as the pawns do not move.
class Position {
public:
    Position(const PawnList& pawns, const MatchRules& rules);

    const PawnList& pawns() const { return _pawns; }
    const MatchRules& rules() const { return _rules; }

    /// The seat of the barrier on a ring cell, -1 for none.
    int barrier_owner(int ring_index) const;
    /// What no pawn of the seat can pass, by steps on its way: barriers on the ring, then those of its own lane.
    CellSet obstacles(int seat) const;
    /// Pawns of the seat on the ring cell.
    bool has_own_pawn(int seat, int ring_index) const { return _standing[seat] >> ring_index & 1; }
    bool has_enemy_pawn(int seat, int ring_index) const;
    bool has_pawn_in_lane(int seat, int progress) const { return _standing[seat] >> _lane_bit(progress) & 1; }
    bool has_barrier_in_lane(int seat, int progress) const;

private:
    static int _lane_bit(int progress) { return BoardConfig::RING_SIZE + progress - BoardConfig::HOME_ENTRY_PROGRESS; }
    void _add(const Pawn& pawn);
    int _first_barrier_owner(int ring_index) const;

    const PawnList& _pawns;
    const MatchRules& _rules;
    // For each seat, ring cells and above them the cells of its lane: where at least one or two of its pawns stand.
    std::uint64_t _standing[BoardConfig::PLAYER_COUNT] = {};
    std::uint64_t _stacked[BoardConfig::PLAYER_COUNT] = {};
    CellSet _barriers = 0;
};
