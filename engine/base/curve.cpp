#include "engine/base/curve.h"
#include <cmath>
#include <numbers>

using std::numbers::pi;

static double _bounce_out(double t)
{
    constexpr double STRENGTH = 7.5625;
    constexpr double SPAN = 2.75;
    if (t < 1 / SPAN)
        return STRENGTH * t * t;
    if (t < 2 / SPAN) {
        t -= 1.5 / SPAN;
        return STRENGTH * t * t + 0.75;
    }
    if (t < 2.5 / SPAN) {
        t -= 2.25 / SPAN;
        return STRENGTH * t * t + 0.9375;
    }
    t -= 2.625 / SPAN;
    return STRENGTH * t * t + 0.984375;
}

/// The curve `family`, which is one of those that end in _IN. _OUT is its mirror image; _IN_OUT consists of half of
/// each.
static double _in(double t, Curve family)
{
    constexpr double OVERSHOOT = 1.70158;
    switch (family) {
    case SINE_IN:
        return 1 - std::cos(t * pi / 2);
    case QUAD_IN:
        return t * t;
    case CUBIC_IN:
        return t * t * t;
    case EXPO_IN:
        return std::pow(2, 10 * (t - 1));
    case BACK_IN:
        return t * t * ((OVERSHOOT + 1) * t - OVERSHOOT);
    case BOUNCE_IN:
        return 1 - _bounce_out(1 - t);
    default:
        return -std::pow(2, 10 * (t - 1)) * std::sin((t - 1.075) * 2 * pi / 0.3);
    }
}

float approach(double speed, double seconds)
{
    return float(1 - std::exp(-speed * seconds));
}

double shape(double t, Curve curve)
{
    if (t <= 0)
        return 0;
    if (t >= 1)
        return 1;
    if (curve == LINEAR)
        return t;
    const int kind = (curve - SINE_IN) % 3; // the order is the same in every family: _IN, _OUT, _IN_OUT
    const auto family = Curve(curve - kind);
    switch (kind) {
    case 0:
        return _in(t, family);
    case 1:
        return 1 - _in(1 - t, family);
    default:
        return t < 0.5 ? _in(2 * t, family) / 2 : 1 - _in(2 - 2 * t, family) / 2;
    }
}
