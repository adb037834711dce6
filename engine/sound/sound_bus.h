#pragma once
#include "engine/sound/sound_effect.h"
#include <atomic>
#include <string>

/// Where sounds come together, to be made louder, silenced or changed as one. The Mixer makes them.
class SoundBus {
public:
    explicit SoundBus(std::string name) : name(std::move(name)) { }
    SoundBus(const SoundBus&) = delete;
    ~SoundBus();

    const std::string name;

    void set_volume(double decibels);
    /// Nothing of it is heard, but its effects go on.
    void set_muted(bool muted) { _is_muted.store(muted, std::memory_order_relaxed); }
    /// In their order, in place of the former ones.
    void set_effects(SoundEffects effects);

    // For the mixing thread
    /// Takes what sounds on it, passes it through the effects and adds it to `mix`.
    void play(std::span<float> stereo, std::span<float> mix, bool has_voices);
    /// Its effects still ring.
    bool is_ringing() const { return _quiet_frames < LONGEST_PAUSE; }

private:
    static constexpr int LONGEST_PAUSE = 48'000; ///< an echo may come after that many silent frames

    void _renew_effects();

    std::atomic<float> _volume = 1;
    std::atomic<bool> _is_muted = false;
    std::atomic<SoundEffects*> _next = nullptr; ///< from the main thread
    std::atomic<SoundEffects*> _former = nullptr; ///< back to it, to be freed

    // The mixing thread's own
    SoundEffects* _effects = nullptr;
    float _level = 1;
    int _quiet_frames = LONGEST_PAUSE;
};
