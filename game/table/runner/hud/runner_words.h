#pragma once
#include "game/table/runner/hud/runner_choice.h"

// What the display of a race says, in the player's language.

/// "1er", "2e"
std::string place_text(int place);
/// Why a die can't be used, by `die_block_reason`.
std::string block_text(std::string_view reason, int value);
/// Why a wish was refused.
std::string refusal_text(std::string_view reason);
/// What the player can do now.
std::string status_text(const RunnerController& race, const RunnerChoice& choice, bool carries_mine, bool hurries);
/// Dice that a pawn can use: "2, 3 ou 5".
std::string values_text(const DieValues& values);
/// What a bonus gave the player himself.
std::string bonus_text(BonusType type);
/// As others are told of it.
std::string bonus_name(BonusType type);
