/*
 * A ring buffer that hands frames from a writing to a playing thread. write() copies frames in and
 * then raises _written; copy() reads from _played on, which skip() raises afterwards. Both totals
 * run on past the capacity: their difference is what is left, their remainder the place in the
 * ring.
 */
#include "engine/sound/sound_stream.h"
#include <algorithm>
#include <cstddef>

SoundStream::SoundStream(int rate, int channels, double seconds)
    : rate(rate),
      channels(std::clamp(channels, 1, 2)),
      _capacity(std::max(int(seconds * rate), 1)),
      _samples(std::size_t(_capacity * this->channels))
{
}

int SoundStream::write(std::span<const float> samples)
{
    const int count = std::min(int(samples.size()) / channels, room());
    const std::uint64_t start = _written.load(std::memory_order_relaxed);
    const int place = int(start % std::uint64_t(_capacity));
    const int before_end = std::min(count, _capacity - place);
    std::copy_n(samples.begin(), before_end * channels, _samples.begin() + place * channels);
    std::copy_n(samples.begin() + before_end * channels, (count - before_end) * channels, _samples.begin());
    // Stored after the samples, so that a player who sees the new total in left() also sees the
    // frames.
    _written.store(start + std::uint64_t(count), std::memory_order_release);
    return count;
}

void SoundStream::copy(std::span<float> stereo) const
{
    std::size_t place = std::size_t(_played.load(std::memory_order_relaxed) % std::uint64_t(_capacity));
    for (std::size_t i = 0; i < stereo.size(); i += 2, place = place + 1 < std::size_t(_capacity) ? place + 1 : 0) {
        const float* frame = &_samples[place * std::size_t(channels)];
        stereo[i] = frame[0];
        stereo[i + 1] = frame[channels - 1];
    }
}
