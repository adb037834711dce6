#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <ebur128.h>
#include <memory>
#include <numbers>
#include <sndfile.h>
#include <vector>

// Shorter sounds end before their average loudness means anything, so their loudest moment is measured.
static constexpr double SHORT_SECONDS = 10;
static constexpr double MOMENT_SECONDS = 0.4;
static constexpr float SILENCE = 0.001f;

namespace {

/// Imitates the small loudspeaker of a phone, which plays next to nothing below 450 Hz.
class PhoneSpeaker {
public:
    PhoneSpeaker(double rate, std::size_t channels) : _channels(channels), _past(channels)
    {
        const double turn = 2 * std::numbers::pi * 450 / rate;
        _alpha = std::sin(turn) / std::numbers::sqrt2;
        _cosine = std::cos(turn);
    }
    void play(std::vector<float>& block)
    {
        for (std::size_t i = 0; i < block.size(); i++)
            for (Past& past : _past[i % _channels])
                block[i] = float(_pass(past, block[i]));
    }

private:
    struct Past {
        double in[2] = {}, out[2] = {};
    };
    double _pass(Past& past, double in) const
    {
        const double out = ((1 + _cosine) * ((in + past.in[1]) / 2 - past.in[0]) + 2 * _cosine * past.out[0]
                               - (1 - _alpha) * past.out[1])
            / (1 + _alpha);
        past = {{in, past.in[0]}, {out, past.out[0]}};
        return out;
    }

    std::size_t _channels;
    std::vector<std::array<Past, 2>> _past; ///< for each channel two filters in a row, so that the cut is steep
    double _alpha, _cosine;
};

/// Measures the average loudness, or the loudest moment of a short sound.
class Meter {
public:
    Meter(const SF_INFO& info, bool is_short)
        : _is_short(is_short),
          _state(ebur128_init(
              info.channels, info.samplerate, EBUR128_MODE_SAMPLE_PEAK | (is_short ? EBUR128_MODE_M : EBUR128_MODE_I))),
          _channels(info.channels)
    {
    }
    Meter(const Meter&) = delete;
    ~Meter() { ebur128_destroy(&_state); }

    void hear(const std::vector<float>& block)
    {
        ebur128_add_frames_float(_state, block.data(), block.size() / _channels);
        double now = -HUGE_VAL;
        if (_is_short)
            ebur128_loudness_momentary(_state, &now);
        _loudest = std::max(_loudest, now);
    }
    double loudness() const
    {
        double whole = _loudest;
        if (!_is_short)
            ebur128_loudness_global(_state, &whole);
        return whole;
    }
    double peak() const
    {
        double peak = 0;
        for (std::size_t channel = 0; channel < _channels; channel++) {
            double highest;
            ebur128_sample_peak(_state, unsigned(channel), &highest);
            peak = std::max(peak, highest);
        }
        return 20 * std::log10(peak + 1e-6);
    }

private:
    bool _is_short;
    ebur128_state* _state;
    std::size_t _channels;
    double _loudest = -HUGE_VAL;
};

}

/// Prints one line for a sound file: its loudness (LUFS, as defined by EBU R128), its loudness on a phone, its highest
/// peak (dB), its longest silence and its length (both in seconds), then its name.
static bool measure(const char* path)
{
    SF_INFO info = {};
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open(path, SFM_READ, &info), sf_close);
    if (!file) {
        std::fprintf(stderr, "%s: %s\n", path, sf_strerror(nullptr));
        return false;
    }
    const double seconds = double(info.frames) / info.samplerate;
    const bool is_short = seconds < SHORT_SECONDS;
    const std::size_t step = info.samplerate / 100;
    std::vector<float> block(step * info.channels);
    PhoneSpeaker speaker(info.samplerate, info.channels);
    Meter meter(info, is_short), phone_meter(info, is_short);
    const auto hear_block = [&] {
        meter.hear(block);
        speaker.play(block);
        phone_meter.hear(block);
    };
    std::size_t silence = 0, longest_silence = 0;
    while (const std::size_t frames = sf_readf_float(file.get(), block.data(), step)) {
        std::fill(block.begin() + frames * info.channels, block.end(), 0.f);
        const bool is_silent = std::ranges::all_of(block, [](float sample) { return std::abs(sample) < SILENCE; });
        silence = is_silent ? silence + frames : 0;
        longest_silence = std::max(longest_silence, silence);
        hear_block();
    }
    for (double rest = is_short ? MOMENT_SECONDS : 0; rest > 0; rest -= 0.01) {
        std::ranges::fill(block, 0.f);
        hear_block();
    }
    std::printf("%.2f %.2f %.2f %.2f %.2f %s\n", meter.loudness(), phone_meter.loudness(), meter.peak(),
        double(longest_silence) / info.samplerate, seconds, path);
    return true;
}

int main(int count, char** files)
{
    bool is_fine = true;
    for (int i = 1; i < count; i++)
        is_fine &= measure(files[i]);
    return is_fine ? 0 : 1;
}
