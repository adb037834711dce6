#pragma once
#include <string>
#include <vector>

/// Returns the arguments that this program was started with, without the addresses to open, which have been dealt with.
std::vector<std::string> own_arguments();
