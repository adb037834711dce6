#pragma once
#include "game/table/board/pawns/pawn_controller.h"

/// Notices when a seat's last pawn has come home, and has them celebrate.
class SanctuaryController : public Node {
public:
    void setup(BoardManager& board, PawnController& pawns);
    /// Any seat can be announced again.
    void reset() { _announced.clear(); }

    /// How many of its pawns can be seen at home.
    int get_pawn_count(int seat) const;
    bool is_full(int seat) const { return get_pawn_count(seat) == BoardConfig::PAWNS_PER_PLAYER; }
    static int slot_index_for(const Pawn& pawn) { return BoardModel::slot_of(pawn); }
    /// The first place that no pawn of the seat has taken, -1 when it is full.
    int get_next_available_slot(int seat) const;
    /// Its place is its own, there is nothing to note: warns of a pawn that isn't home.
    static void register_pawn(const Pawn& pawn);

private:
    void _on_pawn_finished(const Pawn& pawn);
    void _note_full_seats();

    Weak<BoardManager> _board;
    Weak<PawnController> _pawns;
    Seats _announced;
};
