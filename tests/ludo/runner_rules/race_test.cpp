/*
 * Runs many seeded races and checks that each ranks all of its seats and that the average pace
 * stays within bounds. A second test folds twenty races into one number, which shows whether play
 * has changed.
 */
#include "game/ludo/runner_rules/seeded_race.h"
#include <gtest/gtest.h>

/// LUDO_MATCHES=100000 runs more races.
TEST(Races, EndWithAFullRankingAtAGoodPace)
{
    const char* wanted = std::getenv("LUDO_MATCHES");
    const int races = wanted ? std::atoi(wanted) : 3000;
    std::int64_t cycles = 0, milliseconds = 0, idle_ms = 0;
    int longest = 0; ///< in cycles
    for (int number = 0; number < races; number++) {
        // Takes turns between two, three and four seats.
        const Seats seats = BoardConfig::seats_for(2 + number % 3);
        const RaceOutcome race = run_seeded_race(seats, std::uint64_t(number));
        Seats ranked = race.ranking;
        std::ranges::sort(ranked);
        // The race number is also the seed, so it is enough to replay a failure.
        ASSERT_EQ(ranked, seats) << number;
        longest = std::max(longest, race.cycles);
        cycles += race.cycles, milliseconds += race.milliseconds, idle_ms += race.idle_ms;
    }
    // Average length of a race: under six minutes.
    EXPECT_LT(milliseconds / races, 6 * 60'000);
    EXPECT_LT(longest, 100);
    // Averages over all cycles, so long races weigh more than short ones.
    EXPECT_GT(milliseconds / cycles, 5000);
    EXPECT_LT(idle_ms / cycles, 1500);
}

/// The signature only changes with the rules or the computer players.
TEST(Races, AreRepeatable)
{
    std::uint64_t signature = 0;
    // Multiplying by 31 makes the order of the races count. Unsigned overflow simply wraps around.
    for (std::uint64_t seed = 0; seed < 20; seed++)
        signature = signature * 31 + run_seeded_race({0, 1, 2, 3}, seed).signature;
    EXPECT_EQ(signature, 4984557357023637848u);
}
