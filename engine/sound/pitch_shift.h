#pragma once
#include "engine/sound/sound_effect.h"
#include <cstdint>

/// Makes voices higher or deeper without making them faster.
///
/// The latest samples are read again at another speed, so the reading position falls behind or catches up. From time to
/// time it leaps back to where it should be, to a place where the wave looks the same as at the old position.
class PitchShift : public SoundEffect {
public:
    /// `scale` is from 0.5, an octave deeper, to 2, an octave higher.
    explicit PitchShift(double scale);
    void apply(std::span<float> stereo) override;

private:
    static constexpr int PAST = 8192; ///< frames
    static constexpr int SEAM = 512; ///< frames over which the old position fades into the new one
    static constexpr int SEARCH = 480; ///< searched to either side for the best place, in frames: one wave at 50 Hz
    static constexpr int LEAP = 1200;
    static constexpr int NEAREST = SEAM + SEARCH + 8, FARTHEST = NEAREST + LEAP + 2 * SEARCH;

    void _leap();
    float _similarity(std::int64_t first, std::int64_t second, int stride) const;
    void _read(double place, float& left, float& right) const;

    const double _scale;
    std::vector<float> _past;
    std::int64_t _written = PAST;
    double _reader = PAST - (NEAREST + FARTHEST) / 2.0; ///< the reading position, counted like `_written`
    double _former = 0; ///< the old reading position, while it fades out
    int _fading = 0; ///< frames until it has faded out
};
