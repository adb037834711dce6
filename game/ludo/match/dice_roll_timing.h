#pragma once

/// The speed of everything that shows a roll.
struct DiceRollTiming {
    /// Durations are written for speed 1 and divided by this.
    static constexpr double SPEED = 1.5;
};
