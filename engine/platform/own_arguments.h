#pragma once
#include <string>
#include <vector>

/// What this program was started with, but for the addresses that it was to open: those are done with.
std::vector<std::string> own_arguments();
