#pragma once
#include "engine/base/geometry.h"
#include "engine/base/json.h"
#include <array>

/// The emblem of a club: a shape in one colour with a symbol in another.
struct ClubEmblem {
    static constexpr int SHAPE_COUNT = 8, SYMBOL_COUNT = 24, COLOR_COUNT = 12;
    enum Shape { ROUND, SQUARE, SHIELD, HEXAGON, DIAMOND, OCTAGON, MEDALLION, POINT };
    /// Names of icons
    static const std::array<std::string_view, SYMBOL_COUNT> SYMBOLS;

    int shape = SHIELD, symbol = 0;
    int c1 = 6, c2 = 11; ///< indices of the colours of the shape and of the symbol
    bool operator==(const ClubEmblem&) const = default;

    /// Returns an emblem with two different colours.
    static ClubEmblem random_emblem();
    /// Reads an emblem from an untrusted message. The result can always be drawn.
    static ClubEmblem sanitize(const Json& value);
    Json to_json() const { return {{"shape", shape}, {"symbol", symbol}, {"c1", c1}, {"c2", c2}}; }

    /// An index outside of the table returns the nearest colour.
    static Color color_of(int index);
    // Translated names
    static std::string shape_name(int shape);
    static std::string color_name(int index);
};
