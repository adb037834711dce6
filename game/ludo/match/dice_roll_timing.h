#pragma once

/// The common pace of all that shows a roll.
struct DiceRollTiming {
    /// Times are written for speed 1 and divided by this.
    static constexpr double SPEED = 1.5;
};
