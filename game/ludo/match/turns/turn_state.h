#pragma once
#include <string_view>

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

constexpr std::string_view name_of(TurnState state)
{
    constexpr std::string_view NAMES[] = {"WAITING_FOR_ROLL", "ROLLING", "WAITING_FOR_REROLL", "CHECKING_MOVES",
        "WAITING_FOR_SELECTION", "MOVING", "TURN_ENDING", "GAME_OVER", "WAITING_FOR_VALIDATION"};
    return NAMES[int(state)];
}
