#pragma once
#include <string>

struct Options;

/// Builds a scene off-screen, steps it on the virtual clock and writes what a player would see, as one picture or as
/// numbered ones. Gives "", or a sentence that tells what failed.
std::string take_pictures(const Options& options);
