#pragma once

/// Easing curves: how a value moves from its start to its end.
enum Curve {
    LINEAR,
    SINE_IN,
    SINE_OUT,
    SINE_IN_OUT,
    QUAD_IN,
    QUAD_OUT,
    QUAD_IN_OUT,
    CUBIC_IN,
    CUBIC_OUT,
    CUBIC_IN_OUT,
    EXPO_IN,
    EXPO_OUT,
    EXPO_IN_OUT,
    BACK_IN,
    BACK_OUT,
    BACK_IN_OUT,
    BOUNCE_IN,
    BOUNCE_OUT,
    BOUNCE_IN_OUT,
    ELASTIC_IN,
    ELASTIC_OUT,
    ELASTIC_IN_OUT,
};

/// Returns the share of the way that is done after share `t` of the time: 0 at 0 and 1 at 1. Some curves leave this
/// range in between.
double shape(double t, Curve curve);

/// Returns the share of its remaining way that a value covers in `seconds` while it approaches its goal. A higher
/// `speed` gets it there sooner. The movement is the same at any frame rate.
float approach(double speed, double seconds);
