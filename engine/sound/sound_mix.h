#pragma once
#include "engine/sound/limiter.h"
#include "engine/sound/sound_bus.h"
#include "engine/sound/voice.h"
#include <array>

/// All that sounds, mixed into one stream of 48,000 stereo frames a second.
///
/// The main thread begins voices and adds buses; one other thread at a time calls `mix`, and neither waits for the
/// other. The Mixer is the way to it for all but those two.
class SoundMix {
public:
    static constexpr int RATE = Voice::MIX_RATE;
    static constexpr int MOST_VOICES = 64, MOST_BUSES = 16;
    /// What is mixed at a time, in frames.
    static constexpr int PORTION = 256;

    SoundMix();

    // For the main thread
    /// Nothing when too much sounds already.
    Voice* free_voice();
    /// The bus of that name, added when there is none: its number.
    int bus(std::string_view name);
    SoundBus& bus(int number) { return *_buses[std::size_t(number)]; }
    /// There is something to hear.
    bool is_audible() const;
    /// See Voice::seconds_left; endless when nothing plays.
    double seconds_to_next_end() const;
    /// Makes room where sounds are over.
    void tidy();

    // For whoever plays it
    /// Fills `stereo`, left and right side by side.
    void mix(std::span<float> stereo);
    /// That much time goes by without anyone listening.
    void pass(double seconds);

private:
    void _mix_portion(std::span<float> stereo);
    bool _play_voices(int bus, std::span<float> stereo);

    std::array<Voice, MOST_VOICES> _voices;
    std::array<std::unique_ptr<SoundBus>, MOST_BUSES> _buses;
    std::atomic<int> _bus_count = 0;
    std::atomic<bool> _is_ringing = false; ///< what is over dies away

    // The mixing thread's own
    std::array<float, 2 * PORTION> _bus_sound{}, _master_sound{};
    std::vector<float> _workspace;
    Limiter _limiter;
};
