#pragma once
#include "engine/ui/control_tween.h"

/// Fades out and in again so that it is seen; after some breaths it rests, and the device with it.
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
