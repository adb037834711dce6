/*
 * Adds up the voices of each bus, lets the bus apply its effects and volume, and collects the
 * results in the master, whose output passes the limiter. The main thread claims voices and adds
 * buses, while mix runs on the output's thread; they share only atomic values and the voices. When
 * no output runs, pass moves the voices on instead.
 */
#include "engine/sound/sound_mix.h"
#include "engine/base/log.h"
#include <limits>

// Enough stereo frames for one portion at the fastest step, allocated here because the mixing
// thread must not do it.
SoundMix::SoundMix() : _workspace(2 * std::size_t(PORTION * Voice::MOST_STEP + Voice::NEIGHBOURS + 1))
{
    // The first bus gets number 0, which _mix_portion treats as the master.
    bus("Master");
}

Voice* SoundMix::free_voice()
{
    const auto found = std::ranges::find_if(_voices, &Voice::is_free);
    return found != _voices.end() ? &*found : nullptr;
}

int SoundMix::bus(std::string_view name)
{
    const int count = _bus_count.load(std::memory_order_relaxed);
    for (int i = 0; i < count; i++)
        if (bus(i).name == name)
            return i;
    if (count == MOST_BUSES) {
        log_error("SoundMix: plus de place pour « {} »", name);
        return 0;
    }
    _buses[std::size_t(count)] = std::make_unique<SoundBus>(std::string(name));
    // Published only after the bus is stored, so a mixing thread that sees the new count also
    // finds the bus.
    _bus_count.store(count + 1, std::memory_order_release);
    return count;
}

bool SoundMix::is_audible() const
{
    return _is_ringing.load(std::memory_order_relaxed) || std::ranges::any_of(_voices, &Voice::is_wanted);
}

double SoundMix::seconds_to_next_end() const
{
    double least = std::numeric_limits<double>::infinity();
    for (const Voice& voice : _voices)
        if (!voice.is_free())
            least = std::min(least, voice.seconds_left());
    return least;
}

void SoundMix::tidy()
{
    for (Voice& voice : _voices)
        voice.tidy();
}

// The output --------------------------------------------------------------------------------------------------------

void SoundMix::mix(std::span<float> stereo)
{
    std::ranges::fill(stereo, 0.f);
    // Sizes are in samples, two per frame: 600 frames are mixed as 256, 256 and 88.
    for (std::size_t done = 0; done < stereo.size(); done += 2 * PORTION)
        _mix_portion(stereo.subspan(done, std::min<std::size_t>(2 * PORTION, stereo.size() - done)));
    bool rings = std::ranges::any_of(_voices, &Voice::is_audible);
    for (int i = 0; i < _bus_count.load(std::memory_order_acquire); i++)
        rings = rings || bus(i).is_ringing();
    _is_ringing.store(rings, std::memory_order_relaxed);
}

/// All buses lead to the first one, the master.
void SoundMix::_mix_portion(std::span<float> stereo)
{
    const std::span<float> master = std::span(_master_sound).first(stereo.size());
    const std::span<float> sound = std::span(_bus_sound).first(stereo.size());
    std::ranges::fill(master, 0.f);
    bool has_voices = _play_voices(0, master);
    for (int i = 1; i < _bus_count.load(std::memory_order_acquire); i++) {
        std::ranges::fill(sound, 0.f);
        const bool has_own = _play_voices(i, sound);
        // Called without voices too, so that echoes go on and new effects are taken over.
        bus(i).play(sound, master, has_own);
        // A bus that still rings counts as a voice for the master, whose effects then keep
        // running.
        has_voices = has_voices || has_own || bus(i).is_ringing();
    }
    bus(0).play(master, stereo, has_voices);
    _limiter.apply(stereo);
}

bool SoundMix::_play_voices(int bus, std::span<float> stereo)
{
    bool any = false;
    for (Voice& voice : _voices)
        if (voice.is_playing() && voice.bus() == bus)
            any = voice.play(stereo.data(), int(stereo.size()) / 2, _workspace) || any;
    return any;
}

void SoundMix::pass(double seconds)
{
    constexpr double LONGEST = 600;
    // The limit keeps the number within an int: 600 seconds are 28.8 million frames.
    const int frames = int(std::min(seconds, LONGEST) * RATE);
    for (Voice& voice : _voices)
        if (frames > 0 && voice.is_playing())
            voice.play(nullptr, frames, {});
    _is_ringing.store(false, std::memory_order_relaxed);
}
