#pragma once
#include <string_view>

/// Returns true if the text contains a French accent or a common French word, so it may lack a translation.
bool looks_french(std::string_view text);
