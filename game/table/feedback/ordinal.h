#pragma once
#include "engine/base/translation.h"

/// A place in a ranking, in the player's language: "1re", "2e".
inline std::string ordinal(int place)
{
    return tr(place == 1 ? "1re" : fmt::format("{}e", place));
}
