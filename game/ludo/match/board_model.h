#pragma once
#include "engine/scene/node.h"
#include "game/ludo/rules/rule_engine.h"

/// The pawns of a match. All other classes refer to these objects, which the turn engine changes in place.
///
/// The positions of the pawns in the 3D world belong to the class that shows the board.
class BoardModel : public Node {
public:
    /// Four pawns for each seat in play, ordered by seat and slot.
    PawnList all_pawns;
    Seats active_players{0, 1, 2, 3};

    /// Creates new pawns for the seats, all in their yards.
    void setup(const Seats& seats);
    void reset_all_to_yard();
    /// Places the pawns as the entries say, ignoring their `player`, and returns warnings for the player. Entries that
    /// break the rules are still applied, but not those with an unknown pawn or with a place that no board has.
    std::vector<std::string> apply_scenario(const std::vector<Pawn>& entries);

    Pawn* get_pawn_by_id(int id) { return all_pawns.find(id); }
    const Pawn* get_pawn_by_id(int id) const { return all_pawns.find(id); }
    PawnList pawns_of(int seat) const;
    static int slot_of(const Pawn& pawn) { return pawn.id % BoardConfig::PAWNS_PER_PLAYER; }
    /// Returns the place of a hostage among those of its captor. `siblings` are victims of the same move that are
    /// placed later and don't count yet.
    int capture_slot(const Pawn& pawn, const Ids& siblings = {}) const;
};
