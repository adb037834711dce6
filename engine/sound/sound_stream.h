#pragma once
#include <atomic>
#include <span>
#include <vector>

/// Sound that arrives while it is played: music from a file, or a voice from another device. One thread writes and one
/// plays; neither ever waits for the other. If too little has arrived, the stream is silent until there is more.
class SoundStream {
public:
    /// Holds up to that many seconds.
    SoundStream(int rate, int channels, double seconds);

    const int rate;
    const int channels; ///< 1 or 2

    // Writing; lengths are in frames
    int room() const { return _capacity - left(); }
    /// Stores as many frames as there is room for, and returns their number. The channels are interleaved.
    int write(std::span<const float> samples);
    /// Call it after the last `write`. The sound is over when the rest has been played.
    void finish() { _is_finished.store(true, std::memory_order_release); }
    bool is_finished() const { return _is_finished.load(std::memory_order_acquire); }

    // Playing
    int left() const { return int(_written.load(std::memory_order_acquire) - _played.load(std::memory_order_acquire)); }
    /// Copies the next frames as a left and a right channel, without removing them. At least that many must be left.
    void copy(std::span<float> stereo) const;
    void skip(int frames) { _played.fetch_add(std::uint64_t(frames), std::memory_order_release); }

private:
    const int _capacity;
    std::vector<float> _samples;
    std::atomic<std::uint64_t> _written = 0, _played = 0;
    std::atomic<bool> _is_finished = false;
};
