#pragma once
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

/// A short sound in memory, which can be played at once: a click, the dice, a spoken line.
struct Sound {
    int rate = 48'000; ///< frames per second
    int channels = 2;
    std::vector<std::int16_t> samples; ///< interleaved channels

    int length() const { return int(samples.size()) / channels; } ///< in frames
    double seconds() const { return double(length()) / rate; }
};

/// Loads a whole Ogg Vorbis file of the assets. Returns null if it is missing or damaged. Can be called from any
/// thread.
std::shared_ptr<const Sound> load_sound(std::string_view path);
