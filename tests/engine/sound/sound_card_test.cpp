/*
 * Exercises the real SDL output, with the dummy driver in place of hardware, and the way audio
 * devices are closed. Unlike tests with simulated time, the first one sleeps between steps,
 * because the card asks for sound from a thread of its own while the test changes players, streams
 * and effects.
 */
#include "engine/scene/worker.h"
#include "engine/sound/device_microphone.h"
#include "engine/sound/reverb.h"
#include "engine/sound/sound_card.h"
#include "engine/sound/sound_player.h"
#include "tests/engine/sound/ear.h"
#include <SDL.h>
#include <gtest/gtest.h>
#include <thread>

/// Plays on a silent audio device that runs in real time, with a thread of its own.
TEST(SoundCard, PlaysWhileTheGameChangesEverything)
{
    // SDL reads this variable when its audio system starts, so it must be set before a card is
    // opened.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Tree tree;
    tree.start_service<Worker>(0);
    auto& mixer = tree.start_service<Mixer>(std::make_unique<SoundCard>());
    int started = 0, ended = 0;
    mixer.output_started.connect([&] { started++; });
    const auto stream = std::make_shared<SoundStream>(16'000, 1, 0.5);
    std::array<SoundPlayer, 10> players;
    for (SoundPlayer& player : players)
        player.finished.connect([&] { ended++; });
    SoundPlayer voice("Voix");
    voice.play(stream);
    const auto sound = tone_sound(440, 0.02);
    const auto speech = tone(300, 0.02, 16'000);
    // Ends after 30 finished sounds, or after 2000 frames of at least 5 ms, about 10 s. A player
    // has its turn every tenth frame, 50 ms apart, by which time its 20 ms tone is normally over.
    for (int frame = 0; frame < 2000 && ended < 30; frame++) {
        SoundPlayer& player = players[std::size_t(frame) % players.size()];
        if (!player.is_playing())
            player.play(sound, 1 + 0.01 * (frame % 7));
        else if (frame % 31 == 0)
            player.stop();
        player.set_volume(-(frame % 9), 0.01);
        // 20 ms of speech per frame of about 5 ms is more than can be played, so the stream also
        // runs full.
        stream->write(speech);
        if (frame % 10 == 0) {
            SoundEffects effects;
            effects.push_back(std::make_unique<Reverb>(Reverb::Settings()));
            mixer.bus("Voix").set_effects(std::move(effects));
            mixer.bus("Voix").set_muted(frame % 20 == 0);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        tree.step(0.005);
    }
    EXPECT_EQ(started, 1);
    EXPECT_GE(ended, 30);
}

TEST(SoundCard, AndMicrophoneCloseTheAudioSystemTogether)
{
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    {
        // The inner block destroys both devices before SDL is asked. SDL counts how often a
        // subsystem was started, so one missing quit would leave audio initialized.
        SoundCard card;
        DeviceMicrophone microphone;
        for (int i = 0; i < 3; i++) {
            EXPECT_TRUE(microphone.open(false));
            EXPECT_TRUE(card.open());
            microphone.stop();
            card.stop();
        }
    }
    EXPECT_EQ(SDL_WasInit(SDL_INIT_AUDIO), 0u);
}

TEST(Closing, DoesNotWaitForABlockedDevice)
{
    std::promise<void> resumes;
    Closing closing;
    // The function blocks until the promise is fulfilled further down. If begin() ran it on this
    // thread, the test would never get there.
    closing.begin([&] { resumes.get_future().wait(); });
    EXPECT_FALSE(closing.is_over());
    resumes.set_value();
    EXPECT_TRUE(closing.is_over());
}
