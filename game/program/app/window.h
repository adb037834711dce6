#pragma once
#include <string>

struct Options;

/// Opens the window and runs the game until the player leaves it. Gives "", or a sentence that tells what failed.
std::string play(const Options& options);
