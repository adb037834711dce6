#pragma once
#include "engine/ui/control_tween.h"

/// Fades a control out and in a few times to attract attention. Then it rests, so that the device can rest, too.
inline Tween draw_attention(Control& control, float faintest, double half_seconds)
{
    constexpr int BREATHS = 8;
    return tween(control)
        .opacity(faintest)
        .over(half_seconds)
        .curve(SINE_IN_OUT)
        .then()
        .opacity(1)
        .over(half_seconds)
        .curve(SINE_IN_OUT)
        .loops(BREATHS);
}
