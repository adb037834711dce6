#pragma once
#include "engine/scene/tween.h"

class Control;

/// Whether the interface may be animated, and for how long. Every animation asks this when it starts.
class Motion {
public:
    /// True if the player has turned animations off.
    static bool reduced();
    /// The duration of an animation that usually takes `seconds`: 0 if animations are turned off.
    static double dur(double seconds);
    /// The same for the delay before an animation.
    static double delay(double seconds) { return dur(seconds); }
    /// True if endless animations may start, such as pulses and halos.
    static bool loops() { return !reduced(); }
    /// True if the screen or the camera may shake, which the player can also turn off by itself.
    static bool shake_allowed();

    /// Shakes the control sideways to signal an error. The sound is played even if animations are turned off.
    static Tween error_shake(Control& control, bool play_sfx = true);
    static void cancel_shake(Control& control);
};
