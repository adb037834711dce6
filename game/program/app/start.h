#pragma once
#include "game/program/app/options.h"
#include <functional>

/// All that a program of the game does: reads its arguments and runs, or tells in one sentence what it cannot do. `run`
/// gives such a sentence, too, or "". Gives the exit code.
int start(std::span<const char* const> arguments, const std::function<std::string(Options& options)>& run);
