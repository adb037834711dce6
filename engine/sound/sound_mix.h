#pragma once
#include "engine/sound/limiter.h"
#include "engine/sound/sound_bus.h"
#include "engine/sound/voice.h"
#include <array>

/// Mixes all sounds into one stream of 48,000 stereo frames per second.
///
/// The main thread starts voices and adds buses, while one other thread at a time calls `mix`. Neither waits for the
/// other. All other code uses the Mixer instead.
class SoundMix {
public:
    static constexpr int RATE = Voice::MIX_RATE;
    static constexpr int MOST_VOICES = 64, MOST_BUSES = 16;
    /// The number of frames that are mixed at a time.
    static constexpr int PORTION = 256;

    SoundMix();

    // Used by the main thread
    /// Returns null if too many sounds are playing.
    Voice* free_voice();
    /// Returns the number of the bus of that name, which is added if there is none. Returns 0, the master, if there are
    /// too many.
    int bus(std::string_view name);
    SoundBus& bus(int number) { return *_buses[std::size_t(number)]; }
    /// True if there is something to hear.
    bool is_audible() const;
    /// See Voice::seconds_left. Infinite if nothing is playing.
    double seconds_to_next_end() const;
    /// Frees the voices whose sounds are over.
    void tidy();

    // Used by the output
    /// Fills `stereo` with interleaved channels.
    void mix(std::span<float> stereo);
    /// Advances all sounds by that time without mixing them, because nobody listens.
    void pass(double seconds);

private:
    void _mix_portion(std::span<float> stereo);
    bool _play_voices(int bus, std::span<float> stereo);

    std::array<Voice, MOST_VOICES> _voices;
    std::array<std::unique_ptr<SoundBus>, MOST_BUSES> _buses;
    std::atomic<int> _bus_count = 0;
    std::atomic<bool> _is_ringing = false; ///< sounds that are over are still dying away

    // Only used by the mixing thread
    std::array<float, 2 * PORTION> _bus_sound{}, _master_sound{};
    std::vector<float> _workspace;
    Limiter _limiter;
};
