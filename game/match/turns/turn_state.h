#pragma once

/// Where a turn stands.
enum class TurnState {
    WAITING_FOR_ROLL, ///< a new turn
    ROLLING,
    WAITING_FOR_REROLL, ///< the same seat rolls again
    CHECKING_MOVES,
    WAITING_FOR_SELECTION, ///< the seat picks a pawn and a die
    MOVING,
    TURN_ENDING, ///< a move was applied; what follows is being decided
    GAME_OVER,
    WAITING_FOR_VALIDATION, ///< nothing is left to play; the player confirms the turn
};
