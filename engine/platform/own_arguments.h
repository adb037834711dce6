#pragma once
#include <string>
#include <vector>

/// Returns the arguments that this program was started with, to start it again with `Device::restart`. Links are left
/// out, as the game has already opened them.
std::vector<std::string> own_arguments();
