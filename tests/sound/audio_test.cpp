/*
 * Checks that events of a match lead to audible sounds. The fixture opens a match, starts the
 * Mixer with an output that records into `heard`, and starts the AudioManager, whose slots map
 * names to sound files. The test then emits game events by hand, lets the time of the tree run and
 * looks at the recorded peak.
 */
#include "engine/files/assets.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "game/match/game_events.h"
#include "game/match/open.h"
#include "game/match/turns/turn_manager.h"
#include "game/sound/audio_manager.h"
#include "tests/engine/sound/ear.h"
#include "tests/widgets/stage.h"

namespace {

/// The game's music and sounds, heard by nobody but the test. With music alone unless it is turned down.
struct Listening : Stage {
    Listening()
    {
        open_match(tree);
        // The recording output is in place before the AudioManager starts, so that its first
        // sounds are heard, too.
        tree.start_service<Mixer>().set_output(std::make_unique<Ear>(tree, heard));
        audio = &tree.start_service<AudioManager>();
    }
    void SetUp() override
    {
        // The first file of one slot stands for all sounds. A skip in SetUp keeps the test body
        // from running.
        if (!assets::exists(audio->slots["sfx_roll"][0]))
            GTEST_SKIP() << "the game was built without sounds";
    }
    void turn_music_off()
    {
        settings->music_muted = true;
        // The music needs a moment to react to the setting. What was recorded until then is
        // dropped.
        tree.run_for(0.1);
        heard.clear();
    }
    /// How loud the music is, from 0 to 1.
    double loudness(double seconds = 0.1)
    {
        heard.clear();
        tree.run_for(seconds);
        // This is the root mean square of the left channel: samples of 0.5 and -0.5 give sqrt(0.5
        // / 2) = 0.5. The time must be long enough for at least one sample, as the sum is divided
        // by their number.
        double sum = 0;
        for (const float sample : heard.left)
            sum += sample * sample;
        return std::sqrt(sum / double(heard.left.size()));
    }

    Ear::Log heard;
    AudioManager* audio;
};

}

TEST_F(Listening, a_match_is_heard)
{
    const auto& events = service<GameEvents>();
    const ShownPawn pawn(Pawn{.id = 5, .player = 1});
    const std::pair<std::string, std::function<void()>> EVENTS[] = {
        {"sfx_roll", [&] { events.dice_rolled.emit(1, 2, false); }},
        {"sfx_capture", [&] { events.capture_played.emit(pawn, pawn); }},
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
    // All slots keep their names but lose their files, so that no other slot can be the source of
    // a sound.
    const auto slots = std::exchange(audio->slots, {});
    for (const auto& [name, files] : slots)
        audio->slots[name] = {};
    // Each event happens twice: with its slot empty, which must be silent, and with its files
    // restored. Together this shows that the event plays this slot and no other.
    for (const auto& [slot, happens] : EVENTS) {
        heard.clear();
        happens();
        tree.run_for(0.2);
        EXPECT_EQ(heard.peak(), 0) << slot << " is empty";
        audio->slots[slot] = slots.at(slot);
        happens();
        tree.run_for(0.2);
        EXPECT_GT(heard.peak(), 0.01) << slot;
        audio->slots[slot] = {};
        // The sound has to fade out completely, or the next event would not begin in silence.
        tree.run_for(6);
    }
}
