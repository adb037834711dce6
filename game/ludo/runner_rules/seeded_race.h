#pragma once
#include "game/ludo/runner_rules/runner_racers.h"

struct RaceOutcome {
    Seats ranking; ///< empty if the race didn't end
    int cycles = 0;
    int actions = 0; ///< number of moves and mines
    std::int64_t idle_ms = 0; ///< total time between the last action of each cycle and its end
    std::int64_t milliseconds = 0; ///< how long the race would have taken
    std::uint64_t signature = 0; ///< a hash of all dice and actions
};

/// Runs a whole race between computer players at once, without showing it. The same seed gives the same race.
RaceOutcome run_seeded_race(const Seats& seats, std::uint64_t seed);
