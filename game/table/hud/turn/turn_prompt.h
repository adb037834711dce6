#pragma once
#include "game/ludo/match/turns/turn_manager.h"
#include <string>

/// Returns what the player on `seat` should do next, in French, or "" if there is nothing to say. The board may still
/// show that seat's turn when the match has gone on to the next.
std::string_view turn_prompt(const TurnManager& turns, int seat);
