#pragma once
#include "game/match/turns/turn_manager.h"
#include <string>

/// What the player is told to do next, in French; empty while there is nothing to say.
std::string_view turn_prompt(const TurnManager& turns);
