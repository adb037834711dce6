/*
 * Plays sounds through a complete Mixer whose output device is an Ear, which records what would be
 * heard into a log. Tests start players or streams, let the tree run for some simulated seconds
 * and then examine the log for frequency, peaks and sudden steps. The log also acts as the switch
 * that unplugs the device and shows whether it is open.
 */
#include "engine/scene/worker.h"
#include "engine/sound/sound_player.h"
#include "tests/engine/sound/ear.h"
#include <gtest/gtest.h>

namespace {

struct Mixing : testing::Test {
    Mixing()
    {
        tree.start_service<Worker>(0);
        mixer = &tree.start_service<Mixer>(std::make_unique<Ear>(tree, heard));
    }

    // Declared before the tree and therefore destroyed after it, because the Ear owned by the
    // mixer refers to this log.
    Ear::Log heard;
    Tree tree;
    Mixer* mixer;
};

}

TEST_F(Mixing, PlaysAnySampleRateAtAnyPitch)
{
    const struct {
        int rate;
        double pitch, heard_at;
    } CASES[] = {{48'000, 1, 440}, {48'000, 1.5, 660}, {16'000, 1, 440}, {44'100, 0.5, 220}};
    // Pitch changes the duration as well: 1.5 turns 440 Hz into 660 Hz and 0.5 s into 0.33 s,
    // while 0.5 stretches the tone to 1 s, which still fits into the 1.2 s of each case.
    for (const auto& [rate, pitch, heard_at] : CASES) {
        heard.clear();
        SoundPlayer player;
        player.play(tone_sound(440, 0.5, rate), pitch);
        tree.run_for(1.2);
        EXPECT_NEAR(heard.frequency(0.05, 0.5 / pitch - 0.05), heard_at, 0.5) << rate << " at " << pitch;
        EXPECT_NEAR(heard.peak(0, 0.006), 0.5, 0.01) << "the tone starts immediately";
        EXPECT_NEAR(heard.peak(0, 0.5 / pitch), 0.5, 0.01);
        EXPECT_EQ(heard.peak(0.5 / pitch + 0.01), 0);
    }
}

/// A tone has no steps larger than its own slope, but a click has.
TEST_F(Mixing, NeverClicks)
{
    constexpr double SLOPE = 0.5 * 2 * std::numbers::pi * 440 / SoundMix::RATE;
    const auto sound = tone_sound(440, 2);
    SoundPlayer player;
    // The cases share one player and one mixer, so their order matters: "loses its bus" leaves the
    // bus muted, and the next case starts in silence until it is unmuted. In the last case a
    // temporary player is destroyed right after it began to play.
    const std::pair<const char*, std::function<void()>> CHANGES[] = {
        {"begins", [] {}},
        {"stops", [&] { player.stop(); }},
        {"is cut off by itself", [&] { player.play(sound); }},
        {"gets louder and softer at once", [&] { player.set_volume(-20); }},
        {"is silenced", [&] { player.set_volume(SILENT_DB); }},
        {"fades", [&] { player.set_volume(-30, 0.1); }},
        {"loses its bus", [&] { mixer->bus("Master").set_muted(true); }},
        {"gets its bus back", [&] { mixer->bus("Master").set_muted(false); }},
        {"has its player freed", [&] { SoundPlayer().play(sound); }},
    };
    for (const auto& [name, change] : CHANGES) {
        heard.clear();
        player.set_volume(0);
        player.play(sound);
        // 0.107 s are 47.08 periods of 440 Hz, so the tone is not near zero when the change comes,
        // and a hard cut would be a visible step.
        tree.run_for(0.107);
        change();
        tree.run_for(0.3);
        player.stop();
        tree.run_for(0.1);
        EXPECT_LT(heard.largest_step(), 2.3 * SLOPE) << name; // at most two tones overlap
        EXPECT_GT(heard.peak(), 0.4) << name;
    }
}

TEST_F(Mixing, ASoundEndsOnTimeEvenIfMuted)
{
    for (const bool is_heard : {false, true}) {
        // Without a device nothing consumes the sound, yet it must end at the same time.
        heard.is_plugged = is_heard;
        for (const double level : {0.0, SILENT_DB}) {
            SoundPlayer player;
            int ends = 0;
            player.finished.connect([&] { ends++; });
            player.set_volume(level);
            player.play(tone_sound(440, 0.5));
            tree.run_for(0.45);
            EXPECT_TRUE(player.is_playing());
            EXPECT_EQ(ends, 0);
            tree.run_for(0.1);
            EXPECT_FALSE(player.is_playing());
            EXPECT_EQ(ends, 1);
        }
    }
}

TEST_F(Mixing, MutedMusicPausesAndContinues)
{
    SoundPlayer music;
    music.set_halts_when_silent(true);
    music.play(tone_sound(440, 0.5));
    tree.run_for(0.2);
    music.set_volume(SILENT_DB);
    // Far longer than the 0.3 s that are left. The music plays for 0.2 s before and 0.2 s after
    // this pause, so it only ends in the last 0.2 s if its position was kept.
    tree.run_for(30);
    EXPECT_TRUE(music.is_playing());
    EXPECT_FALSE(heard.is_open) << "the audio device is closed while nothing can be heard";
    EXPECT_GT(tree.idle_time(), 100) << "no frames are needed either";
    heard.clear();
    music.set_volume(0);
    tree.run_for(0.2);
    EXPECT_GT(heard.peak(), 0.4);
    tree.run_for(0.2);
    EXPECT_FALSE(music.is_playing());
}

TEST_F(Mixing, AnEmptyStreamIsSilentUntilDataArrives)
{
    const auto stream = std::make_shared<SoundStream>(16'000, 1, 0.5);
    SoundPlayer voice("Voix");
    voice.play(stream);
    const auto speech = tone(440, 0.25, 16'000);
    // Each round writes 0.25 s of speech and runs for 0.4 s, so the stream runs dry in between.
    // The log is not cleared, which is why the times grow by 0.4.
    for (int times = 0; times < 3; times++) {
        EXPECT_EQ(stream->write(speech), int(speech.size()));
        tree.run_for(0.4);
        EXPECT_NEAR(heard.peak(0.4 * times, 0.4 * times + 0.2), 0.5, 0.01);
        EXPECT_EQ(heard.peak(0.4 * times + 0.3, 0.4 * times + 0.4), 0);
    }
    EXPECT_LT(heard.largest_step(), 0.035);
    EXPECT_TRUE(voice.is_playing());
    EXPECT_LT(stream->write(tone(440, 1, 16'000)), 8'000) << "the buffer is full";
    // An empty stream keeps its voice playing; only after this call does the voice end once the
    // buffer is used up.
    stream->finish();
    tree.run_for(1.1);
    EXPECT_FALSE(voice.is_playing());
}

TEST_F(Mixing, AudioContinuesAfterTheDeviceWasLost)
{
    const auto stream = std::make_shared<SoundStream>(SoundMix::RATE, 1, 30);
    stream->write(tone(440, 30, SoundMix::RATE));
    SoundPlayer player;
    player.play(stream);
    tree.run_for(1);
    heard.is_plugged = false;
    tree.run_for(10);
    EXPECT_FALSE(heard.is_open);
    EXPECT_LT(heard.openings, 8);
    heard.is_plugged = true;
    heard.clear();
    tree.run_for(3);
    EXPECT_TRUE(heard.is_open);
    EXPECT_GT(heard.peak(), 0.4);
    // 1 + 10 + 3 seconds have passed, so about 16 of 30 should be left. If the stream had stood
    // still without a device, it would be about 26.
    EXPECT_LE(stream->left(), 17 * SoundMix::RATE) << "the buffer continued to play";
}

TEST_F(Mixing, ManyLoudSoundsStayBelowTheLimit)
{
    std::array<SoundPlayer, 20> players;
    // Twenty tones with a peak of 0.5 could add up to 10, far beyond the limit.
    for (std::size_t i = 0; i < players.size(); i++)
        players[i].play(tone_sound(200 + 10 * double(i), 1));
    tree.run_for(0.5);
    EXPECT_LE(heard.peak(), 0.97);
    EXPECT_GT(heard.peak(), 0.9);
    std::array<SoundPlayer, 60> more;
    for (SoundPlayer& player : more)
        player.play(tone_sound(300, 1));
    EXPECT_FALSE(more.back().is_playing()) << "the number of voices is limited";
    tree.run_for(2);
    more.back().play(tone_sound(300, 1));
    EXPECT_TRUE(more.back().is_playing());
}
