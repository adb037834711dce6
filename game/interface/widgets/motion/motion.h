#pragma once
#include "engine/scene/tween.h"

class Control;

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

    /// Shakes its head: no. The sound is heard even where nothing may move.
    static Tween error_shake(Control& control, bool play_sfx = true);
    static void cancel_shake(Control& control);
};
