/*
 * Measures how long the mixer takes for one block while 32 voices play. The music and the sound
 * are made before the clock starts, and are long enough that no voice runs out meanwhile.
 */
#include "engine/sound/reverb.h"
#include "engine/sound/sound_mix.h"
#include "tools/bench/bench.h"

/// One minute, which is longer than any measurement.
static constexpr int LENGTH = 60 * SoundMix::RATE;

static std::shared_ptr<const Sound> _sound()
{
    auto sound = std::make_shared<Sound>();
    for (int i = 0; i < 2 * LENGTH; i++)
        sound->samples.push_back(std::int16_t(i * 7919));
    return sound;
}

static std::shared_ptr<SoundStream> _music()
{
    auto music = std::make_shared<SoundStream>(SoundMix::RATE, 2, 60);
    music->write(std::vector<float>(2 * LENGTH, 0.1f));
    return music;
}

MEASURE(mix_block_us, "10 milliseconds of sound: two pieces of music, 30 other sounds, one bus with reverb")
{
    SoundMix mix;
    const int room = mix.bus("Room");
    SoundEffects effects;
    effects.push_back(std::make_unique<Reverb>(Reverb::Settings()));
    mix.bus(room).set_effects(std::move(effects));
    for (int i = 0; i < 2; i++)
        mix.free_voice()->begin({.stream = _music()});
    // The 30 voices share this one sound, while each piece of music has its own stream.
    const auto sound = _sound();
    // The pitches go round through 1, 1.02 and 1.04.
    for (int i = 0; i < 30; i++)
        mix.free_voice()->begin({.sound = sound, .bus = room, .pitch = 1 + 0.02 * (i % 3), .level = 0.1f});
    // Room for 480 moments with two channels each.
    std::vector<float> stereo(2 * 480);
    return nanoseconds_of([&] { mix.mix(stereo); }) / 1000;
}
