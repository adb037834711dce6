#pragma once
#include "engine/base/geometry.h"
#include <span>
#include <vector>

/// Tracks a value that a finger drags, to measure its speed at the release.
class Flick {
public:
    struct Sample {
        double at; ///< in seconds
        Vec2 value;
    };

    void begin(double now, Vec2 value);
    void drag(double now, Vec2 value);
    /// Ends the gesture. Returns the speed at which the value glides on.
    Vec2 release(double now);

    /// Returns 0 if the value had come to rest before the release.
    static Vec2 release_velocity(std::span<const Sample> samples, double now);

private:
    std::vector<Sample> _samples; ///< the latest ones, at least two
};

/// Returns how far a value glides in this time, and reduces its speed. The result is the same at any frame rate.
template <class T> T glide(T& speed, float damping, float seconds)
{
    damping = std::max(damping, 0.01f);
    const T before = speed;
    speed *= std::exp(-damping * seconds);
    return (before - speed) / damping;
}
