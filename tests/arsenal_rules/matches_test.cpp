/*
 * Plays many whole matches between computer players under the arsenal rules, and prints how long
 * they were.
 */
#include "game/arsenal_rules/arsenal_session.h"
#include "game/rules/seeded_game.h"
#include <gtest/gtest.h>

TEST(ArsenalMatches, End)
{
    const char* wanted = std::getenv("LUDO_MATCHES");
    const int count = wanted ? std::atoi(wanted) : 1000;
    long turns = 0, most = 0;
    for (int seed = 0; seed < count; seed++) {
        ArsenalSession session;
        // Seed 5 gives 2 + 2 = 4 seats and the difficulties 2 and 1. Nine seeds in a row cover all
        // pairs of the first two difficulties.
        SeededGame game({}, BoardConfig::seats_for(2 + seed % 3),
            {AiDifficulty(seed % 3), AiDifficulty(seed / 3 % 3), AiDifficulty::GREEDY, AiDifficulty::HEURISTIC},
            std::uint64_t(seed), &session);
        const GameOutcome outcome = game.play();
        turns += outcome.turns;
        most = std::max<long>(most, outcome.turns);
    }
    printf("%ld turns, %ld at most\n", turns / count, most);
}
