#pragma once
#include "engine/sound/sound_effect.h"
#include <cstdint>

/// Makes voices higher or deeper without making them faster.
///
/// What has sounded is read again at another speed. The reader thus falls behind, or catches up; from time to time he
/// leaps back to his place, to where the wave looks just as it does where he is.
class PitchShift : public SoundEffect {
public:
    /// 2: an octave higher; 0.5: an octave deeper.
    explicit PitchShift(double scale);
    void apply(std::span<float> stereo) override;

private:
    static constexpr int PAST = 8192; ///< frames
    static constexpr int SEAM = 512; ///< frames over which the old place fades into the new one
    static constexpr int SEARCH =
        480; ///< frames to either side in which the best place is looked for: one wave at 50 Hz
    static constexpr int LEAP = 1200;
    static constexpr int NEAREST = SEAM + SEARCH + 8, FARTHEST = NEAREST + LEAP + 2 * SEARCH;

    void _leap();
    float _likeness(std::int64_t here, std::int64_t there, int stride) const;
    void _read(double place, float& left, float& right) const;

    const double _scale;
    std::vector<float> _past;
    std::int64_t _written = PAST;
    double _reader = PAST - (NEAREST + FARTHEST) / 2.0; ///< as _written counts
    double _former = 0; ///< where he was, while that fades out
    int _fading = 0; ///< frames left of it
};
