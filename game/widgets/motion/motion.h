#pragma once

/// Whether the interface may move, and for how long. Every animation asks when it starts.
class Motion {
public:
    /// The player wants no animations.
    static bool reduced();
    /// How long an animation takes that should take `seconds`.
    static double dur(double seconds);
    /// How long to wait before it.
    static double delay(double seconds) { return dur(seconds); }
    /// Pulses, halos and other endless movements may start.
    static bool loops() { return !reduced(); }
    static bool shake_allowed();
};
