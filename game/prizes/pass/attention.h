#pragma once
#include "engine/ui/control_tween.h"

/// Fades a control out and in a few times to attract attention. It then stops, so that the device saves power.
/// `lowest_opacity` is from 0 to 1, and each fade takes `fade_seconds`.
inline Tween draw_attention(Control& control, float lowest_opacity, double fade_seconds)
{
    constexpr int BREATHS = 8;
    return tween(control)
        .opacity(lowest_opacity)
        .over(fade_seconds)
        .curve(SINE_IN_OUT)
        .then()
        .opacity(1)
        .over(fade_seconds)
        .curve(SINE_IN_OUT)
        .loops(BREATHS);
}
