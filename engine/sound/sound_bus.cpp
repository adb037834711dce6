/*
 * Hands effects from the main thread to the mixing thread without a lock. A new set waits in _next
 * until the next play takes it, and the old one goes back through _replaced, so the mixing thread
 * never frees memory.
 */
#include "engine/sound/sound_bus.h"
#include "engine/sound/levels.h"

SoundBus::~SoundBus()
{
    delete _next.load();
    delete _replaced.load();
    delete _effects;
}

void SoundBus::set_volume(double decibels)
{
    _volume.store(level_factor(decibels), std::memory_order_relaxed);
}

void SoundBus::set_effects(SoundEffects effects)
{
    // What comes back is a set that was never taken, or null, so nobody else uses it.
    delete _next.exchange(new EffectSet{std::move(effects), nullptr});
    delete _replaced.exchange(nullptr);
}

// The mixing thread -------------------------------------------------------------------------------------------------

void SoundBus::_renew_effects()
{
    if (!_next.load(std::memory_order_relaxed))
        return;
    if (_effects) {
        // If the main thread hasn't collected the previous set yet, it is attached to the one
        // replaced now, and both are freed together.
        _effects->earlier.reset(_replaced.exchange(nullptr));
        _replaced.store(_effects);
    }
    _effects = _next.exchange(nullptr);
}

void SoundBus::play(std::span<float> stereo, std::span<float> mix, bool has_voices)
{
    _renew_effects();
    const float from = _level;
    _level = _is_muted.load(std::memory_order_relaxed) ? 0 : _volume.load(std::memory_order_relaxed);
    if (!has_voices && !is_ringing())
        return;
    if (_effects)
        for (const auto& effect : _effects->effects)
            effect->apply(stereo);
    constexpr float INAUDIBLE = 1e-5f;
    const int frames = int(stereo.size()) / 2;
    // Spreads a change of volume over the whole portion, as a sudden step would click.
    const float change = (_level - from) / float(frames);
    float peak = 0;
    for (std::size_t i = 0; i < stereo.size(); i++) {
        peak = std::max(peak, std::abs(stereo[i]));
        mix[i] += stereo[i] * (from + change * float(i / 2));
    }
    _quiet_frames = peak > INAUDIBLE || has_voices ? 0 : std::min(_quiet_frames + frames, LONGEST_PAUSE);
}
