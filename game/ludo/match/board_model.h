#pragma once
#include "engine/scene/node.h"
#include "game/ludo/rules/rule_engine.h"

/// The pawns of a match. All who need one share these records: the turn engine changes them in place.
///
/// Where they stand in the world is for whoever shows the board to add.
class BoardModel : public Node {
public:
    /// Four pawns for each seat in play, seat by seat, by slot.
    PawnList all_pawns;
    Seats active_players{0, 1, 2, 3};

    /// Makes fresh pawns, all in their yards.
    void setup(const Seats& seats);
    void reset_all_to_yard();
    /// Puts pawns where the entries say (`player` is not read) and returns warnings for the player. Entries that break
    /// the rules are applied all the same; those that name no pawn in play or no place on a board are not.
    std::vector<std::string> apply_scenario(const std::vector<Pawn>& entries);

    Pawn* get_pawn_by_id(int id) { return all_pawns.find(id); }
    const Pawn* get_pawn_by_id(int id) const { return all_pawns.find(id); }
    PawnList pawns_of(int seat) const;
    static int slot_of(const Pawn& pawn) { return pawn.id % BoardConfig::PAWNS_PER_PLAYER; }
    /// The place of a hostage among those of its captor. `siblings`: victims of the same move that are placed later.
    int capture_slot(const Pawn& pawn, const Ids& siblings = {}) const;
};
