#pragma once
#include "game/program/app/options.h"
#include <functional>

/// The main function of all programs of the game. Reads the arguments and calls `run`, which returns "" or an error
/// message. Prints errors and returns the exit code.
int start(std::span<const char* const> arguments, const std::function<std::string(Options& options)>& run);
