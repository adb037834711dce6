#pragma once
#include "engine/base/geometry.h"
#include "engine/base/json.h"
#include <array>

/// What a club is known by: a shape in one colour, and a symbol on it in another.
struct ClubEmblem {
    static constexpr int SHAPE_COUNT = 8, SYMBOL_COUNT = 24, COLOR_COUNT = 12;
    enum Shape { ROUND, SQUARE, SHIELD, HEXAGON, DIAMOND, OCTAGON, MEDALLION, POINT };
    /// Icons of the catalogue.
    static const std::array<std::string_view, SYMBOL_COUNT> SYMBOLS;

    int shape = SHIELD, symbol = 0;
    int c1 = 6, c2 = 11; ///< of the shape, and of the symbol
    bool operator==(const ClubEmblem&) const = default;

    /// Its two colours differ.
    static ClubEmblem random_emblem();
    /// One that can be drawn, whatever comes from outside.
    static ClubEmblem sanitize(const Json& value);
    Json to_json() const { return {{"shape", shape}, {"symbol", symbol}, {"c1", c1}, {"c2", c2}}; }

    /// Whatever lies outside the table has the nearest one.
    static Color color_of(int index);
    // In the player's language
    static std::string shape_name(int shape);
    static std::string color_name(int index);
};
