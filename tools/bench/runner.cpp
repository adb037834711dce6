#include "game/runner_rules/seeded_race.h"
#include "tools/bench/bench.h"

MEASURE(races_per_second, "whole races of four computer racers, by the rules alone")
{
    constexpr int RACES = 200;
    const double nanoseconds = nanoseconds_of([] {
        for (std::uint64_t seed = 0; seed < RACES; seed++)
            run_seeded_race({0, 1, 2, 3}, seed);
    });
    return RACES / nanoseconds * 1e9;
}
