#pragma once
#include <atomic>
#include <span>
#include <vector>

/// Sound that comes while it is played: music from its file, a voice from afar. One thread writes and one plays;
/// neither ever waits for the other. Where it runs dry, it falls silent until more has come.
class SoundStream {
public:
    /// Holds that many seconds at most.
    SoundStream(int rate, int channels, double seconds);

    const int rate;
    const int channels; ///< 1 or 2

    // For whoever writes. Lengths are in frames.
    int room() const { return _capacity - left(); }
    /// Takes as many frames as there is room for and tells how many. The channels of a frame stand side by side.
    int write(std::span<const float> samples);
    /// No more will come: whoever plays it is done when the rest is over.
    void finish() { _is_finished.store(true, std::memory_order_release); }
    bool is_finished() const { return _is_finished.load(std::memory_order_acquire); }

    // For whoever plays
    int left() const { return int(_written.load(std::memory_order_acquire) - _played.load(std::memory_order_acquire)); }
    /// Copies the next frames, left and right, without taking them.
    void copy(std::span<float> stereo) const;
    void skip(int frames) { _played.fetch_add(std::uint64_t(frames), std::memory_order_release); }

private:
    const int _capacity;
    std::vector<float> _samples;
    std::atomic<std::uint64_t> _written = 0, _played = 0;
    std::atomic<bool> _is_finished = false;
};
