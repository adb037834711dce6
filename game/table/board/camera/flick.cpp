#include "game/table/board/camera/flick.h"

/// Only this last moment counts, in seconds, so that the speed is that of the flick and not of the drag before it.
static constexpr double RELEASE_WINDOW = 0.1;
/// If the finger has been still for this long when it is lifted, nothing glides.
static constexpr double RELEASE_STILL = 0.07;

void Flick::begin(double now, Vec2 value)
{
    _samples = {{now, value}};
}

void Flick::drag(double now, Vec2 value)
{
    _samples.push_back({now, value});
    while (_samples.size() > 2 && now - _samples.front().at > RELEASE_WINDOW)
        _samples.erase(_samples.begin());
}

Vec2 Flick::release(double now)
{
    return release_velocity(std::exchange(_samples, {}), now);
}

Vec2 Flick::release_velocity(std::span<const Sample> samples, double now)
{
    if (samples.size() < 2 || now - samples.back().at > RELEASE_STILL || samples.back().at <= samples.front().at)
        return {};
    return (samples.back().value - samples.front().value) / float(samples.back().at - samples.front().at);
}
