#pragma once
#include "engine/sound/sound_effect.h"
#include <atomic>
#include <string>

/// A group of sounds whose volume and effects are set together. The Mixer creates it.
class SoundBus {
public:
    explicit SoundBus(std::string name) : name(std::move(name)) { }
    SoundBus(const SoundBus&) = delete;
    ~SoundBus();

    const std::string name;

    void set_volume(double decibels);
    /// Makes the bus silent, while its effects continue.
    void set_muted(bool muted) { _is_muted.store(muted, std::memory_order_relaxed); }
    /// Replaces the effects. They are applied in the given order.
    void set_effects(SoundEffects effects);

    // Used by the mixing thread
    /// Applies the effects to `stereo`, the sounds of this bus, and adds the result to `mix`.
    void play(std::span<float> stereo, std::span<float> mix, bool has_voices);
    /// True while the effects may still produce sound.
    bool is_ringing() const { return _quiet_frames < LONGEST_PAUSE; }

private:
    static constexpr int LONGEST_PAUSE = 48'000; ///< an echo may come after that many silent frames

    struct EffectSet {
        SoundEffects effects;
        std::unique_ptr<EffectSet> earlier; ///< replaced before this set, and freed with it
    };

    void _renew_effects();

    std::atomic<float> _volume = 1;
    std::atomic<bool> _is_muted = false;
    std::atomic<EffectSet*> _next = nullptr; ///< set by the main thread
    std::atomic<EffectSet*> _replaced = nullptr; ///< returned to the main thread, which frees them

    // Only used by the mixing thread
    EffectSet* _effects = nullptr;
    float _level = 1;
    int _quiet_frames = LONGEST_PAUSE;
};
