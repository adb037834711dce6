#pragma once
#include "game/table/board/pawns/pawn_controller.h"

/// Notices when a seat's last pawn has reached the sanctuary, and starts the celebration.
class SanctuaryController : public Node {
public:
    void setup(BoardManager& board, PawnController& pawns);
    /// Allows every seat to be announced again.
    void reset() { _announced.clear(); }

    /// Returns how many of the seat's pawns the board shows in the sanctuary.
    int get_pawn_count(int seat) const;
    bool is_full(int seat) const { return get_pawn_count(seat) == BoardConfig::PAWNS_PER_PLAYER; }
    static int slot_index_for(const Pawn& pawn) { return BoardModel::slot_of(pawn); }
    /// Returns the first place that no pawn of the seat has taken, or -1 if there is none.
    int get_next_available_slot(int seat) const;
    /// Warns if the pawn is not in the sanctuary. Nothing is stored, because each pawn has a place of its own.
    static void register_pawn(const Pawn& pawn);

private:
    void _on_pawn_finished(const Pawn& pawn);
    void _note_full_seats();

    Weak<BoardManager> _board;
    Weak<PawnController> _pawns;
    Seats _announced;
};
