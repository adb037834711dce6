#pragma once
#include "game/ludo/runner_rules/runner_racers.h"

struct RaceOutcome {
    Seats ranking; ///< empty when the race would not end
    int cycles = 0;
    int actions = 0; ///< moves and mines
    std::int64_t idle_ms = 0; ///< between the last action of a cycle and its end
    std::int64_t milliseconds = 0; ///< that it would have taken
    std::uint64_t signature = 0; ///< of all dice and all that was done
};

/// A whole race between computer racers, run at once and shown to nobody. The same seed gives the same race.
RaceOutcome run_seeded_race(const Seats& seats, std::uint64_t seed, const RunnerConfig& config = {});
