#pragma once
#include <string>

struct Options;

/// Runs a scene off-screen on a virtual clock, and writes what a player would see as one picture or as numbered ones.
/// Returns "" or an error message.
std::string take_pictures(const Options& options);
