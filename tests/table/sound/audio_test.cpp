/*
 * Records what the game plays and judges it by loudness, peaks and length instead of by ear. The
 * fixture opens a match and gives the Mixer an Ear that writes into a log; AudioManager then plays
 * through that mixer. Tests trigger a sound directly or through a game event, let time pass, and
 * measure the log. Since the log keeps growing, it has to be cleared before each measurement.
 * Tests of single sounds turn the music off first, as it would drown out the result.
 */
#include "engine/files/assets.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/open.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/sound/audio_manager.h"
#include "tests/engine/sound/ear.h"
#include "tests/interface/widgets/stage.h"

namespace {

/// The game's music and sounds, recorded by the test. Only music plays, unless it is turned down.
struct AudioTest : Stage {
    // The mixer with the recording Ear is started before AudioManager, so that everything
    // AudioManager plays is heard by the test.
    AudioTest()
    {
        open_match(tree);
        tree.start_service<Mixer>(std::make_unique<Ear>(tree, heard));
        audio = &tree.start_service<AudioManager>();
    }
    // The first file for the dice stands for all sounds. Skipping here also keeps the body of the
    // test from running.
    void SetUp() override
    {
        if (!assets::exists(audio->slots["sfx_roll"][0]))
            GTEST_SKIP() << "the game was built without sounds";
    }
    // The short wait lets the change take effect; the log is cleared afterwards so that no rest of
    // the music is measured.
    void turn_music_off()
    {
        settings->music_muted = true;
        tree.run_for(0.1);
        heard.clear();
    }
    /// Returns the loudness of the music, from 0 to 1.
    double loudness(double seconds = 0.1)
    {
        // Only the time that passes in this call is measured. Several tests ignore the result and
        // use the call just to wait.
        heard.clear();
        tree.run_for(seconds);
        double sum = 0;
        for (const float sample : heard.left)
            sum += sample * sample;
        // The root of the mean square of the left channel: samples of 0.5 and -0.5 give 0.5,
        // whereas their plain average would be 0.
        return std::sqrt(sum / double(heard.left.size()));
    }

    Ear::Log heard;
    AudioManager* audio;
};

}

TEST_F(AudioTest, NoFileIsMissing)
{
    // Sounds are loaded completely, while for music it is enough that the file exists.
    for (const auto& [slot, files] : audio->slots)
        for (const std::string& file : files)
            EXPECT_TRUE(load_sound(file)) << slot << ": " << file;
    for (const auto& [context, files] : audio->music)
        for (const std::string& file : files)
            EXPECT_TRUE(assets::exists(file)) << file;
    for (const std::string& file : audio->music_fallback)
        EXPECT_TRUE(assets::exists(file)) << file;
}

TEST_F(AudioTest, EveryScoreCanBePlayedByItsName)
{
    turn_music_off();
    audio->play_sfx("throw_tomato");
    tree.run_for(0.3);
    EXPECT_GT(heard.peak(), 0);
}

TEST_F(AudioTest, TheMusicChangesWithoutAGap)
{
    const double alone = loudness(3);
    EXPECT_GT(alone, 0.01);
    // With a single track, the same music can be given to another context below.
    audio->music[AudioManager::JEU].resize(1);
    audio->play_context(AudioManager::JEU);
    // Fifteen slices of 0.1 seconds cover the change from one track to the next. A gap would show
    // up as a slice with less than a tenth of the former loudness.
    for (int tenth = 0; tenth < 15; tenth++)
        EXPECT_GT(loudness(), 0.1 * alone) << tenth;

    loudness(10);
    const double full = loudness(4);
    // Both contexts now have the same list, so changing between them must neither restart the
    // track nor fade it out.
    audio->music[AudioManager::BOUTIQUE] = audio->music[AudioManager::JEU];
    audio->play_context(AudioManager::BOUTIQUE);
    loudness(1.2);
    EXPECT_GT(loudness(0.5), 0.5 * full) << "the same track continues";
}

TEST_F(AudioTest, TheMusicGetsSofterOrStopsForOtherSounds)
{
    loudness(4);
    // Measured over eight seconds, like the values compared with it, because short stretches of
    // music differ too much.
    const double full = loudness(8);
    // Waits a second for the change to settle, then compares with the full loudness in decibels.
    const auto expect = [&](double decibels_lower, const char* when) {
        loudness(1);
        EXPECT_NEAR(decibels(loudness(8) / full), -decibels_lower, 5) << when; // music varies that much
    };
    audio->set_music_ducked(true);
    expect(11, "somebody speaks");
    audio->set_music_ducked(false);
    expect(0, "the speech has ended");
    // The tune itself would add to the recording. Nearly muted, it only shows through the music
    // becoming softer.
    settings->sfx_volume = 0.001; // too quiet to be heard
    audio->play_jingle("sfx_victory");
    loudness(0.5);
    EXPECT_LT(decibels(loudness(5) / full), -5) << "the victory tune is playing";
    expect(0, "the tune is over");
    settings->music_volume = 0.2;
    // A quarter of the volume is 20 * log10(0.25), or about -12 decibels.
    expect(12, "turned down from 0.8 to 0.2");
    audio->set_music_silenced(true);
    loudness(0.5);
    EXPECT_EQ(loudness(), 0);
    // A new volume must not bring the music back while it is silenced.
    settings->music_volume = 0.8;
    EXPECT_EQ(loudness(), 0) << "a video is still playing";
    audio->set_music_silenced(false);
    expect(0, "it is over");
    device.paused.emit();
    loudness(0.5);
    EXPECT_EQ(loudness(), 0) << "the window is minimised";
    audio->play_sfx("sfx_roll");
    EXPECT_EQ(loudness(), 0) << "the other players' moves are silent";
    audio->play_sfx("sfx_notification");
    EXPECT_GT(loudness(), 0) << "the player is needed";
    // Lets the notification fade before the music returns, so that only music is measured.
    loudness(2);
    device.resumed.emit();
    expect(0, "it is back");
    settings->music_muted = true;
    loudness(0.05);
    EXPECT_EQ(loudness(), 0);
}

/// Missing files are skipped.
TEST_F(AudioTest, TracksFollowEachOther)
{
    // Two sound effects serve as tracks because they are short enough to reach the end of the list
    // several times.
    const std::string jingle = audio->slots["sfx_victory"][0], click = audio->slots["sfx_ui_toggle_off"][0];
    const double length = load_sound(jingle)->seconds();
    audio->music[AudioManager::BOUTIQUE] = {jingle, "music/missing.ogg", click, "music/missing_too.ogg"};
    for (int visit = 0; visit < 4; visit++) {
        audio->play_context(AudioManager::BOUTIQUE);
        loudness(0.5);
        // Each window is a second longer than the longest wait for the tune to end. Sound in all
        // four means that the list goes on past the missing files and starts again.
        for (int times = 0; times < 4; times++)
            EXPECT_GT(loudness(length + 1), 0);
        // Leaves the context, so that the next visit enters it anew.
        audio->play_context(AudioManager::ACCUEIL);
    }
    audio->music[AudioManager::BOUTIQUE] = {"music/missing.ogg"};
    audio->play_context(AudioManager::BOUTIQUE);
    EXPECT_GT(loudness(2), 0) << "the previous track continues";
    // With neither tracks nor a fallback, the music has to fade to silence instead of going on.
    audio->music.clear();
    audio->music_fallback.clear();
    audio->play_context(AudioManager::JEU);
    loudness(1.3);
    EXPECT_EQ(loudness(), 0);
}

TEST_F(AudioTest, AMatchHasSounds)
{
    const auto& events = service<GameEvents>();
    const ShownPawn pawn(Pawn{.id = 5, .player = 1});
    const std::pair<std::string, std::function<void()>> EVENTS[] = {
        {"sfx_roll", [&] { events.dice_rolled.emit(1, 2, false); }},
        {"sfx_capture", [&] { events.capture_impact.emit(pawn, pawn); }},
        {"sfx_no_move", [&] { events.turn_busted.emit(1); }},
        {"sfx_move_blocked", [&] { events.move_blocked.emit(pawn, "overshoot_home_center", -1); }},
        {"sfx_move_blocked", [&] { events.die_queue_rejected.emit(1, ""); }},
        {"sfx_barrier_formed", [&] { events.barrier_formed.emit(pawn, 3); }},
        {"sfx_pawn_finished", [&] { events.pawn_finished.emit(pawn); }},
        {"sfx_sanctuary_completed", [&] { events.sanctuary_completed.emit(1); }},
        {"sfx_moving", [&] { events.pawn_step.emit(pawn); }},
        {"sfx_spawn", [&] { events.pawn_spawned.emit(pawn); }},
        {"sfx_victory", [&] { events.victory.emit(1); }},
    };
    turn_music_off();
    // Every slot is kept but emptied, so a sound can only come from the one slot that is filled
    // for its event. This shows that the event uses that slot and no other.
    const auto slots = std::exchange(audio->slots, {});
    for (const auto& [name, files] : slots)
        audio->slots[name] = {};
    for (const auto& [slot, happens] : EVENTS) {
        heard.clear();
        happens();
        tree.run_for(0.2);
        EXPECT_EQ(heard.peak(), 0) << slot << " is empty";
        audio->slots[slot] = slots.at(slot);
        happens();
        tree.run_for(0.2);
        EXPECT_GT(heard.peak(), 0.01) << slot;
        // The slot is emptied again, and six seconds let its sound end before the next event is
        // measured.
        audio->slots[slot] = {};
        tree.run_for(6);
    }

    audio->slots = slots;
    heard.clear();
    service<TurnManager>().runner_active = true;
    events.victory.emit(1);
    tree.run_for(0.2);
    EXPECT_EQ(heard.peak(), 0) << "the race is over, and the victory screen has its own tune";

    tree.time_scale = 2; // as when computer players hurry
    heard.clear();
    events.dice_rolled.emit(1, 2, false);
    tree.run_for(1);
    // The recording must be at least twice as loud between 0.2 and 0.26 as just before, although
    // the game runs at double speed.
    EXPECT_GT(heard.peak(0.2, 0.26), 2 * heard.peak(0.1, 0.19)) << "the dice must be heard when they land";
    tree.time_scale = 1;
}

TEST_F(AudioTest, StepsOfManyPawnsDoNotInterruptATune)
{
    turn_music_off();
    const auto& events = service<GameEvents>();
    events.pawn_finished.emit(ShownPawn(Pawn{.id = 5, .player = 1}));
    // Eight pawns step within 0.16 seconds while the tune is playing, which asks for many sounds
    // at once.
    for (int id = 0; id < 8; id++) {
        tree.run_for(0.02);
        events.pawn_step.emit(ShownPawn(Pawn{.id = id}));
    }
    // Passes over the time in which the steps may be heard; what is measured afterwards should be
    // the tune.
    tree.run_for(0.5);
    heard.clear();
    tree.run_for(0.2);
    EXPECT_GT(heard.peak(), 0.01);
}

TEST_F(AudioTest, SimultaneousEventsPlayTheirSoundOnce)
{
    turn_music_off();
    const auto& events = service<GameEvents>();
    const auto peak = [&](int times) {
        heard.clear();
        for (int i = 0; i < times; i++)
            events.pawn_finished.emit(ShownPawn(Pawn{.id = 5, .player = 1}));
        tree.run_for(3);
        return heard.peak();
    };
    const float once = peak(1);
    EXPECT_GT(once, 0.01);
    // Two copies at the same moment would add up to a higher peak. An equal peak means that the
    // sound was played once.
    EXPECT_FLOAT_EQ(peak(2), once);
}

TEST_F(AudioTest, StepsRiseInPitchUntilAnotherPawnMoves)
{
    turn_music_off();
    audio->slots["sfx_moving"].resize(1); // the others have the same pitch, but another length
    const std::string file = audio->slots["sfx_moving"][0];
    const double length = load_sound(file)->seconds();
    const auto step = [&](int id) {
        heard.clear();
        service<GameEvents>().pawn_step.emit(ShownPawn(Pawn{.id = id, .player = 0}));
        tree.run_for(length + 0.1);
        // Searches backwards for the last sample that is not silent. A higher pitch plays the file
        // faster, so the pitch is the file's length divided by the time heard: 0.204 seconds heard
        // in 0.2 give 1.02.
        const auto last =
            std::find_if(heard.left.rbegin(), heard.left.rend(), [](float sample) { return sample != 0; });
        return length / (double(heard.left.rend() - last) / SoundMix::RATE);
    };
    const double first = step(1);
    EXPECT_NEAR(step(1) / first, 1.02, 0.004);
    for (int i = 2; i < 40; i++)
        step(1);
    // This is the 41st step of the same pawn. Adding 0.02 forty times would already give 1.8, so
    // 1.6 is an upper limit.
    EXPECT_NEAR(step(1) / first, 1.6, 0.01);
    EXPECT_NEAR(step(2) / first, 1, 0.004);
}

TEST_F(AudioTest, EveryButtonClicks)
{
    turn_music_off();
    auto& button = tree.root().add<Button>("Jouer");
    // The button is taken out of the tree and put back, and must still click afterwards.
    tree.root().add_child(tree.root().take_child(button));
    button.press();
    tree.run_for(0.2);
    EXPECT_GT(heard.peak(), 0.01);
    settings->sfx_muted = true;
    // Lets the first click fade, so that it is not mistaken for a new one.
    tree.run_for(0.5);
    heard.clear();
    button.press();
    audio->play_sfx("sfx_ui_confirm");
    tree.run_for(0.2);
    EXPECT_EQ(heard.peak(), 0);
}
