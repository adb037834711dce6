#pragma once
#include "game/ludo/rules/few.h"
#include <string>
#include <vector>

/// What happened in one turn.
struct TurnRecord {
    /// A pawn's move or one of its captures.
    struct Move {
        int pawn_id = -1;
        int value = 0; ///< how far the pawn moved; 0 for a capture
        int victim_id = -1; ///< the captured pawn; -1 for a move
        bool operator==(const Move&) const = default;
    };

    int player_id = -1; ///< -1: no turn
    std::vector<DieValues> dice; ///< of each roll
    std::vector<Move> moves; ///< captures come before the move that made them
    bool busted = false; ///< rolled three sixes in a row, or three double sixes, depending on the rules

    bool is_empty() const { return player_id < 0; }
    /// In the player's language.
    std::string header() const;
    std::string detail() const;
};
