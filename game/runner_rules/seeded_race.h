#pragma once
#include "game/runner_rules/runner_racers.h"

struct RaceOutcome {
    Seats ranking; ///< empty when the race would not end
    int cycles = 0;
    int moves = 0;
    int mines = 0; ///< laid
    int hits = 0; ///< pawns sent home by mines
    int swallowed = 0; ///< pawns sent home by waves
    int idle_ms = 0; ///< with a cycle open in which nobody did anything any more
    std::int64_t milliseconds = 0; ///< that it would have taken
    std::uint64_t signature = 0; ///< of all dice and all that was done
};

/// A whole race between computer racers, run at once and shown to nobody. The same seed gives the same race.
RaceOutcome run_seeded_race(const Seats& seats, std::uint64_t seed, const RunnerConfig& config = {});
