#pragma once
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

/// A short sound, ready to be played at once: a click, the dice, a spoken line.
struct Sound {
    int rate = 48'000; ///< frames a second
    int channels = 2;
    std::vector<std::int16_t> samples; ///< the channels of a frame stand side by side

    int length() const { return int(samples.size()) / channels; } ///< in frames
    double seconds() const { return double(length()) / rate; }
};

/// An Ogg Vorbis file among the assets, whole; nothing when it is missing or damaged. From any thread.
std::shared_ptr<const Sound> load_sound(std::string_view path);
