#pragma once

/// The weights of four neighbouring samples in a Catmull-Rom spline. `t` is the position between the second sample (0)
/// and the third (1).
struct Neighbours {
    explicit Neighbours(float t)
        : a(0.5f * t * (t * (2 - t) - 1)),
          b(1 + 0.5f * t * t * (3 * t - 5)),
          c(0.5f * t * (1 + t * (4 - 3 * t))),
          d(0.5f * t * t * (t - 1))
    {
    }
    /// `stride` is the distance between the samples.
    float of(const float* samples, int stride) const
    {
        return samples[0] * a + samples[stride] * b + samples[2 * stride] * c + samples[3 * stride] * d;
    }
    float a, b, c, d;
};
