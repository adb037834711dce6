#pragma once
#include <string>

struct Options;

/// Opens the window and runs the game until the player leaves it. Returns "" or an error message.
std::string play(const Options& options);
