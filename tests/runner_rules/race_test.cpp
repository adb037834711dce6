/*
 * Runs many seeded races, requires a complete ranking from each, and prints the averages per race.
 * The loop's number is both the seed and the choice of seats, so a number printed by a failure is
 * enough to repeat that race.
 */
#include "game/runner_rules/seeded_race.h"
#include <gtest/gtest.h>

/// All of them with LUDO_MATCHES=100000.
static int _races_to_run()
{
    const char* wanted = std::getenv("LUDO_MATCHES");
    return wanted ? std::atoi(wanted) : 3000;
}

TEST(Races, EndWithAFullRanking)
{
    double cycles = 0, seconds = 0, idle = 0, moves = 0, mines = 0, hits = 0, swallowed = 0;
    int longest = 0;
    for (int number = 0; number < _races_to_run(); number++) {
        // Numbers 0, 1 and 2 give 2, 3 and 4 seats, then it starts over.
        const Seats seats = BoardConfig::seats_for(2 + number % 3);
        const RaceOutcome race = run_seeded_race(seats, std::uint64_t(number));
        Seats ranked = race.ranking;
        // Sorting removes the order of arrival, so a missing or repeated seat makes the comparison
        // fail.
        std::sort(ranked.begin(), ranked.end());
        ASSERT_EQ(ranked, seats) << number;
        cycles += race.cycles, seconds += double(race.milliseconds) / 1000, idle += race.idle_ms / 1000.0;
        moves += race.moves, mines += race.mines, hits += race.hits, swallowed += race.swallowed;
        longest = std::max(longest, race.cycles);
    }
    const double n = _races_to_run();
    fmt::print("cycles {} (longest {}) seconds {} idle {} moves {} mines {} hits {} swallowed {}\n", cycles / n,
        longest, seconds / n, idle / n, moves / n, mines / n, hits / n, swallowed / n);
}
