#pragma once
#include "game/table/runner/hud/runner_choice.h"

// Texts of the race display, in the player's language.

/// "1er", "2e"
std::string place_text(int place);
/// Explains a reason from `die_block_reason`. `value` is that of the die.
std::string block_text(std::string_view reason, int value);
/// Explains why a request was refused.
std::string refusal_text(std::string_view reason);
/// What the player can do now. `is_urgent` is true in the last seconds of a cycle.
std::string status_text(const RunnerController& race, const RunnerChoice& choice, bool carries_mine, bool is_urgent);
/// Dice that a pawn can use: "2, 3 ou 5".
std::string values_text(const DieValues& values);
/// What a bonus does for the player who took it. `dice_per_cycle` are those that all racers share.
std::string bonus_text(BonusType type, int dice_per_cycle);
/// The name of a bonus in messages to the other players.
std::string bonus_name(BonusType type);
