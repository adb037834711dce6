#pragma once
#include "game/board/pawns/pawn_controller.h"

/// Notices when a seat's last pawn has come home, and has them celebrate.
class SanctuaryController : public Node {
public:
    void setup(BoardManager& board, PawnController& pawns);

    /// How many of its pawns can be seen at home.
    int get_pawn_count(int seat) const;
    bool is_full(int seat) const { return get_pawn_count(seat) == BoardConfig::PAWNS_PER_PLAYER; }

private:
    void _on_pawn_finished(const Pawn& pawn);
    void _note_full_seats();

    Weak<BoardManager> _board;
    Weak<PawnController> _pawns;
    Seats _announced;
};
