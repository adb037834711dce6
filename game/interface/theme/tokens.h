#pragma once
#include "engine/base/geometry.h"

/// The game's colours, distances, radii and shadows by name, from the type "Tokens" of its theme:
/// Tokens::color("accent_primary"), Tokens::number("space_3"). Logs an error if there is no such name.
class Tokens {
public:
    static Color color(std::string_view name);
    static float number(std::string_view name);
};
