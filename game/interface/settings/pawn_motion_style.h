#pragma once
#include "engine/base/json.h"
#include <array>

/// How a player's pawns travel, and how fast.
struct PawnMotionStyle {
    enum Mode : int {
        STEP, ///< cell by cell
        JUMP, ///< in one jump onto the cell where they land
    };
    static constexpr std::array SPEEDS{1.0, 1.5, 2.0, 3.0};

    int mode = STEP;
    double speed = 1;
    bool operator==(const PawnMotionStyle&) const = default;

    /// The nearest of SPEEDS, the slower one when two are as near.
    static double snap_speed(double value);

    // As messages carry it
    static std::string_view mode_key(int mode);
    static int mode_from_key(std::string_view key);
    Json to_wire() const;
    /// Whatever is missing or makes no sense gets its default.
    static PawnMotionStyle from_wire(const Json& data);

    // For the player, in his language
    static std::string mode_label(int mode);
    /// "1,5×"
    static std::string speed_label(double speed);
};
