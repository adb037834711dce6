/*
 * Measures the runner game in two ways: whole races by the rules alone, and frames of a race that
 * is drawn. SeenRace sets up the drawn race and moves for the human player, and the frame rate is
 * taken only after a minute of game time.
 */
#include "game/ludo/runner_rules/seeded_race.h"
#include "game/table/runner/controller/runner_controller.h"
#include "game/table/runner/open.h"
#include "tools/bench/bench.h"
#include "tools/bench/seen_match.h"

MEASURE(races_per_second, "whole races of four computer players, rules alone")
{
    constexpr int RACES = 200;
    const double nanoseconds = nanoseconds_of([] {
        for (std::uint64_t seed = 0; seed < RACES; seed++)
            run_seeded_race({0, 1, 2, 3}, seed);
    });
    // For example, 200 races in 50,000,000 nanoseconds are 4,000 races a second.
    return RACES / nanoseconds * 1e9;
}

namespace {

/// A race in which the human player moves, too, as fast as possible.
struct SeenRace : SeenMatch {
    explicit SeenRace(SettingsManager::GraphicsQuality quality)
        : SeenMatch(quality, 1, [](Tree& tree) {
              open_runner(tree);
              // Has to be set here: the constructor of SeenMatch changes to the match scene right
              // after this function, so the body of SeenRace would be too late.
              service<GameSetup>().freestyle_variant = FreestyleVariant::RUNNER;
          })
    {
    }
    void play()
    {
        auto& race = *tree.root().find<RunnerController>("RunnerController");
        // Without a turn to act, the list stays empty and no move is requested. Otherwise the
        // first legal move is taken.
        const auto moves = race.can_act() ? race.legal_moves_for() : RunnerSession::Moves();
        if (!moves.empty())
            race.request_move(moves[0].die, moves[0].pawn);
    }
};

}

/// Measures once there are mines and waves.
static double _frames_per_second(SettingsManager::GraphicsQuality quality)
{
    SeenRace match(quality);
    for (int second = 0; second < 60; second++) {
        // Steps the tree without drawing, with at most one human move after each second.
        match.tree.run_for(1);
        match.play();
    }
    return frames_per_second([&] {
        match.play();
        match.frame();
    });
}
MEASURE(race_fps_low, "frames a second of four racers at once under the heads-up display at 1280 × 720, low tier")
{
    return _frames_per_second(SettingsManager::LOW);
}
MEASURE(race_fps_high, "frames a second of four racers at once under the heads-up display at 1280 × 720, high tier")
{
    return _frames_per_second(SettingsManager::HIGH);
}
