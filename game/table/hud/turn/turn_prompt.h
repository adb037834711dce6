#pragma once
#include "game/ludo/match/turns/turn_manager.h"
#include <string>

/// What the player on `seat` is told to do next, in French; empty while there is nothing to say. The board may still
/// show that seat's turn when the match has gone on to the next.
std::string_view turn_prompt(const TurnManager& turns, int seat);
