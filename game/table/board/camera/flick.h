#pragma once
#include "engine/base/geometry.h"
#include <span>
#include <vector>

/// Follows a value that a finger drags, to tell how fast it moved when it was let go.
class Flick {
public:
    struct Sample {
        double at; ///< in seconds
        Vec2 value;
    };

    void begin(double now, Vec2 value);
    void drag(double now, Vec2 value);
    /// The speed to glide on with. Ends the gesture.
    Vec2 release(double now);

    /// 0 when the value had come to rest before the release.
    static Vec2 release_velocity(std::span<const Sample> samples, double now);

private:
    std::vector<Sample> _samples; ///< the last moments, two at least
};

/// How far a glide comes in that time while its speed dies away; the same at any frame rate.
template <class T> T glide(T& speed, float damping, float seconds)
{
    damping = std::max(damping, 0.01f);
    const T before = speed;
    speed *= std::exp(-damping * seconds);
    return (before - speed) / damping;
}
