#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ebur128.h>
#include <memory>
#include <sndfile.h>
#include <vector>

// Shorter sounds are over before their mean says anything: their loudest moment counts.
static constexpr double SHORT_SECONDS = 10;
static constexpr double MOMENT_SECONDS = 0.4;
static constexpr float SILENCE = 0.001f;

/// Prints one line for a sound file: its loudness (LUFS, by EBU R128), its highest peak (dB), its longest silence and
/// its length (both in seconds), then its name.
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
    ebur128_state* meter = ebur128_init(
        info.channels, info.samplerate, EBUR128_MODE_SAMPLE_PEAK | (is_short ? EBUR128_MODE_M : EBUR128_MODE_I));
    double loudness = -HUGE_VAL;
    const auto hear_block = [&] {
        ebur128_add_frames_float(meter, block.data(), step);
        if (!is_short)
            return;
        double now;
        ebur128_loudness_momentary(meter, &now);
        loudness = std::max(loudness, now);
    };
    std::size_t silence = 0, longest_silence = 0;
    while (const std::size_t frames = sf_readf_float(file.get(), block.data(), step)) {
        std::fill(block.begin() + frames * info.channels, block.end(), 0.f);
        hear_block();
        const bool is_silent = std::ranges::all_of(block, [](float sample) { return std::abs(sample) < SILENCE; });
        silence = is_silent ? silence + frames : 0;
        longest_silence = std::max(longest_silence, silence);
    }
    if (is_short) {
        std::ranges::fill(block, 0.f);
        for (double rest = MOMENT_SECONDS; rest > 0; rest -= 0.01)
            hear_block();
    } else {
        ebur128_loudness_global(meter, &loudness);
    }
    double peak = 0;
    for (int channel = 0; channel < info.channels; channel++) {
        double highest;
        ebur128_sample_peak(meter, channel, &highest);
        peak = std::max(peak, highest);
    }
    ebur128_destroy(&meter);
    std::printf("%.2f %.2f %.2f %.2f %s\n", loudness, 20 * std::log10(peak + 1e-6),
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
