/*
 * Replaces the audio device in tests: with each frame of the tree it pulls as much sound from the
 * mixer as the frame lasts, and appends it to a log in memory. The log belongs to the test, which
 * measures loudness, clicks and pitch in it. Recording needs both a `start` and a plugged device.
 * The functions at the end make tones of known pitch and level to play.
 */
#pragma once
#include "engine/scene/tree.h"
#include "engine/sound/mixer.h"
#include <numbers>

/// Records what a player would hear: an audio output that writes to memory, in step with the tree.
class Ear : public SoundOutput, public Object {
public:
    // Kept apart from the `Ear`, which holds only a reference to it, so it can still be read when
    // the `Ear` is gone.
    struct Log {
        std::vector<float> left, right;
        // Cleared by a test to act as if the device were pulled out: nothing more is recorded,
        // `open` fails, and a started output reports that it is lost.
        bool is_plugged = true;
        bool is_open = false;
        int openings = 0;

        void clear() { left.clear(), right.clear(); }
        double seconds() const { return double(left.size()) / SoundMix::RATE; }
        float peak(double from = 0, double to = 1e6) const;
        /// Returns the largest difference between two consecutive samples. Clicks are large differences.
        float largest_step() const;
        /// Returns the frequency of a pure tone.
        double frequency(double from, double to) const;
    };

    Ear(Tree& tree, Log& log) : _log(log)
    {
        // Sound plays at normal speed, even if the game runs slower or faster.
        tree.frame_started.connect(this, [this, &tree](double seconds) { _listen(seconds / tree.time_scale); });
    }
    // Writes to the log through `stop`, so the log must outlive this object.
    ~Ear() override { stop(); }

    bool open() override
    {
        _log.openings++;
        // The assignment is intended: the result is both stored and returned.
        return _log.is_open = _log.is_plugged;
    }
    void start(SoundMix& mix) override { _mix = &mix; }
    void stop() override
    {
        _mix = nullptr;
        _log.is_open = false;
    }
    bool is_lost() const override { return _mix && !_log.is_plugged; }

private:
    void _listen(double seconds)
    {
        if (!_mix || !_log.is_plugged)
            return;
        // Left and right samples alternate, so the buffer has two values for each moment. At a
        // rate of 48000, 0.01 seconds would be 480 moments and 960 values.
        std::vector<float> stereo(2 * std::size_t(std::lround(seconds * SoundMix::RATE)));
        _mix->mix(stereo);
        for (std::size_t i = 0; i < stereo.size(); i += 2) {
            _log.left.push_back(stereo[i]);
            _log.right.push_back(stereo[i + 1]);
        }
    }

    Log& _log;
    SoundMix* _mix = nullptr;
};

// Cuts out the samples between two times in seconds. Both ends are limited to what was recorded,
// so a huge `to` means up to the end. `from` must be neither negative nor later than `to`, as the
// places are unsigned.
inline std::span<const float> part_of(const std::vector<float>& samples, double from, double to)
{
    const auto place = [&](double seconds) { return std::min(std::size_t(seconds * SoundMix::RATE), samples.size()); };
    return std::span(samples).subspan(place(from), place(to) - place(from));
}

inline float Ear::Log::peak(double from, double to) const
{
    float highest = 0;
    for (const float sample : part_of(left, from, to))
        highest = std::max(highest, std::abs(sample));
    return highest;
}

inline float Ear::Log::largest_step() const
{
    float largest = 0;
    // Each side is compared only with itself, as a difference between left and right is no click.
    for (const auto* side : {&left, &right})
        for (std::size_t i = 1; i < side->size(); i++)
            largest = std::max(largest, std::abs((*side)[i] - (*side)[i - 1]));
    return largest;
}

inline double Ear::Log::frequency(double from, double to) const
{
    const auto part = part_of(left, from, to);
    // Counts the places where the left side rises through 0. `waves` starts at -1, as the first
    // such place only begins a wave: rises at 100, 200 and 300 enclose 2 waves in 200 samples.
    int first = -1, last = 0, waves = -1;
    for (int i = 1; i < int(part.size()); i++)
        if (part[std::size_t(i - 1)] < 0 && part[std::size_t(i)] >= 0) {
            first = first < 0 ? i : first;
            last = i;
            waves++;
        }
    // With fewer than two rises there is no whole wave to measure, and the result is 0.
    return waves > 0 ? double(waves) * SoundMix::RATE / (last - first) : 0;
}

/// Returns a pure tone at half of the maximum level.
inline std::vector<float> tone(double frequency, double seconds, int rate, int channels = 1)
{
    std::vector<float> samples;
    // Each value is inserted once per channel, so the channels alternate and carry the same tone.
    for (int i = 0; i < int(std::lround(seconds * rate)); i++)
        samples.insert(
            samples.end(), std::size_t(channels), 0.5f * float(std::sin(2 * std::numbers::pi * frequency * i / rate)));
    return samples;
}
inline std::shared_ptr<const Sound> tone_sound(double frequency, double seconds, int rate = SoundMix::RATE)
{
    auto sound = std::make_shared<Sound>(rate, 1);
    // Scales to 16 bits. The peak of 0.5 becomes 16383, as the conversion cuts off the fraction.
    for (const float sample : tone(frequency, seconds, rate))
        sound->samples.push_back(std::int16_t(sample * 32767));
    return sound;
}
