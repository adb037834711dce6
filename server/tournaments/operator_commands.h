#pragma once
#include "server/base/back_end.h"

/// Carries out a command of the operator about tournaments of players, beside a running server or without one: "list",
/// "withdraw ABC234 Publicité". server/tournaments/calls.md lists the commands. Returns the result as a text, or
/// nothing if the command is invalid or names something that doesn't exist.
std::optional<std::string> decide_on_tournaments(BackEnd& back_end, const std::string& words);
