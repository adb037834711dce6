#pragma once

/// How a value travels from its start to its end.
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

/// The share of the way done at share `t` of the time; 0 at 0 and 1 at 1, outside them in between for some curves.
double shape(double t, Curve curve);

/// The share of the way to its goal that something comes in that time, `speed` telling how eagerly; the same in the end
/// at any frame rate.
float approach(double speed, double seconds);
