#pragma once
#include "engine/base/geometry.h"

/// The game's colours, distances, roundings and depths by name, as its theme has them in the type "Tokens":
/// Tokens::color("accent_primary"), Tokens::number("space_3"). A name that it lacks is told in the log.
class Tokens {
public:
    static Color color(std::string_view name);
    static float number(std::string_view name);
};
