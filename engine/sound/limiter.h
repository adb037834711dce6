#pragma once
#include "engine/sound/sound_effect.h"
#include <array>

/// Keeps the loudest moments below a level without distortion: it looks 2.7 milliseconds ahead and lowers the sound in
/// time.
class Limiter : public SoundEffect {
public:
    explicit Limiter(double most_decibels = -0.3);
    void apply(std::span<float> stereo) override;

private:
    static constexpr int SPAN = 64; ///< frames over which the level changes

    /// Called at the end of each span. Decides which level the next one ends with.
    void _next_span();

    struct Span {
        std::array<float, 2 * SPAN> sound{};
        float highest_level = 1; ///< the highest level at which none of it is too loud
    };
    const float _most; ///< the highest amplitude that may be heard
    Span _heard, _coming; ///< the span that is played now, and the one after it
    std::array<float, 2 * SPAN> _arriving{}; ///< the span that `apply` is receiving
    float _peak = 0; ///< the highest amplitude in `_arriving`
    float _level = 1, _next_level = 1; ///< at the beginning and at the end of `_heard`
    int _place = 0; ///< the current frame within the span
};
