#pragma once
#include "engine/sound/sound_effect.h"
#include <array>

// Effects for a bus; see also limiter.h, pitch_shift.h and reverb.h. Times are in seconds.

/// Lets only high or only low frequencies through.
class PassFilter : public SoundEffect {
public:
    enum Kind { HIGH, LOW };
    /// Beyond `hertz`, the sound gets weaker by `steepness` decibels per octave: 12 or 24.
    PassFilter(Kind kind, double hertz, int steepness = 12);
    void apply(std::span<float> stereo) override;

private:
    /// A filter of 12 decibels per octave. Two of them make 24.
    struct Stage {
        float in = 0, in_1 = 0, out_1 = 0, out_2 = 0; ///< weights of the samples
        std::array<float, 4> memory{}; ///< two for each channel
    };
    std::vector<Stage> _stages;
};

/// Lowers loud moments, so that everything can be made louder: speech stays clear over music.
class Compressor : public SoundEffect {
public:
    struct Settings {
        double threshold_db = -20; ///< the level above which a sound is lowered
        double ratio = 4; ///< its excess over the threshold is divided by this
        double gain_db = 0; ///< added to everything afterwards
        double attack = 0.00002, release = 0.12;
    };
    explicit Compressor(const Settings& settings);
    void apply(std::span<float> stereo) override;

private:
    static constexpr int SPAN = 16; ///< frames over which the level changes

    void _next_span();

    const Settings _settings;
    std::array<float, 2 * SPAN> _heard{}, _coming{}; ///< the span that is played now, and the one after it
    float _peak = 0; ///< the highest amplitude in the span that `apply` is receiving
    float _excess = 0; ///< over the threshold, in decibels, smoothed
    float _level, _next_level; ///< at the beginning and at the end of `_heard`
    int _place = 0; ///< the current frame within the span
};

/// Repeats the sound, once for each tap.
class Echo : public SoundEffect {
public:
    struct Tap {
        double seconds, decibels;
        double pan = 0; ///< -1: left, 1: right
    };
    explicit Echo(const std::vector<Tap>& taps);
    void apply(std::span<float> stereo) override;

private:
    struct Line {
        std::size_t delay; ///< in samples, two for each frame
        float left, right; ///< levels
    };
    std::vector<Line> _lines;
    std::vector<float> _past;
    std::size_t _place = 0;
};
