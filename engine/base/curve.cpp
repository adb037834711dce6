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

/// The ease-in half of each family of curves. Ease-out is its mirror image; in-out consists of half of each.
static double _in(double t, int family)
{
    constexpr double OVERSHOOT = 1.70158;
    switch (family) {
    case 0:
        return 1 - std::cos(t * pi / 2);
    case 1:
        return t * t;
    case 2:
        return t * t * t;
    case 3:
        return std::pow(2, 10 * (t - 1));
    case 4:
        return t * t * ((OVERSHOOT + 1) * t - OVERSHOOT);
    case 5:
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
    const int family = (curve - 1) / 3;
    switch ((curve - 1) % 3) {
    case 0:
        return _in(t, family);
    case 1:
        return 1 - _in(1 - t, family);
    default:
        return t < 0.5 ? _in(2 * t, family) / 2 : 1 - _in(2 - 2 * t, family) / 2;
    }
}
