#pragma once
#include "engine/base/json.h"
#include <array>

/// How a player's pawns move, and how fast.
struct PawnMotionStyle {
    enum Mode : int {
        STEP, ///< cell by cell
        JUMP, ///< in one jump onto the cell where they land
    };
    static constexpr std::array SPEEDS{1.0, 1.5, 2.0, 3.0};
    static constexpr double DEFAULT_SPEED = 1;

    int mode = STEP;
    double speed = DEFAULT_SPEED;
    bool operator==(const PawnMotionStyle&) const = default;

    /// Returns the nearest of SPEEDS. If two are equally near, the slower one.
    static double snap_speed(double value);

    // Format for messages
    static std::string_view mode_key(int mode);
    static int mode_from_key(std::string_view key);
    Json to_wire() const;
    /// Missing or invalid values get their defaults.
    static PawnMotionStyle from_wire(const Json& data);

    // Labels in the player's language
    static std::string mode_label(int mode);
    /// "1,5×"
    static std::string speed_label(double speed);
};
