/*
 * Measures how long whole matches take without a display. One `HeadlessMatch` is opened and run
 * again for each match, with four computer players of the same difficulty. The tree and its module
 * are ready before the clock starts, so only opening and playing are timed.
 */
#include "engine/scene/tree.h"
#include "game/ludo/match/headless_match.h"
#include "game/ludo/match/open.h"
#include "tools/bench/bench.h"
#include <chrono>

/// Returns the mean duration of a match, in milliseconds, over a fixed series of matches.
static double _match_ms(AiDifficulty difficulty, int matches)
{
    Tree tree;
    open_match(tree);
    auto& match = tree.root().add<HeadlessMatch>();
    const auto start = std::chrono::steady_clock::now();
    for (int seed = 0; seed < matches; seed++) {
        // The seeds count up from 0, so each run of the benchmark begins its matches from the same
        // seeds.
        match.open({difficulty, difficulty, difficulty, difficulty}, MatchRules::tamo(), std::uint64_t(seed));
        match.run();
    }
    const std::chrono::duration<double, std::milli> duration = std::chrono::steady_clock::now() - start;
    return duration.count() / matches;
}

MEASURE(match_ms, "a match of four random computer players, every signal included")
{
    return _match_ms(AiDifficulty::RANDOM, 200);
}
MEASURE(match_heuristic_ms, "a match of four heuristic computer players, every signal included")
{
    return _match_ms(AiDifficulty::HEURISTIC, 100);
}
