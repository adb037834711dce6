/*
 * Measures the rules without any drawing: how fast dice are played, how strong the computer
 * players are, and how long a match with items takes. The timed games take their seeds from a loop
 * counter, so each run plays the same seeds.
 */
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/ludo/rules/seeded_game.h"
#include "tools/bench/bench.h"
#include <chrono>

static double _dice_per_second(const MatchRules& rules)
{
    constexpr int GAMES = 500;
    std::int64_t dice = 0;
    const double nanoseconds = nanoseconds_of([&] {
        // Starts again in each run, so that the count fits the time of one run.
        dice = 0;
        for (std::uint64_t seed = 0; seed < GAMES; seed++)
            dice += SeededGame(rules, {0, 1, 2, 3}, {}, seed).play().dice_played;
    });
    // For example, 50,000 dice in 25,000,000 nanoseconds are 2,000,000 dice a second.
    return double(dice) / nanoseconds * 1e9;
}

MEASURE(dice_per_second_tamo, "dice played in random games by the Tamo rules")
{
    return _dice_per_second(MatchRules::tamo());
}
MEASURE(dice_per_second_classic, "dice played in random games by the classic rules")
{
    return _dice_per_second(MatchRules::classic());
}

MEASURE(greedy_beats_random_percent, "games of two seats that the greedy computer player wins against the random one")
{
    // Turns wins per thousand into percent: 873 become 87.3.
    return SeededGame::wins_in_thousand(AiDifficulty::GREEDY, AiDifficulty::RANDOM) / 10.0;
}
MEASURE(
    heuristic_beats_greedy_percent, "games of two seats that the heuristic computer player wins against the greedy one")
{
    return SeededGame::wins_in_thousand(AiDifficulty::HEURISTIC, AiDifficulty::GREEDY) / 10.0;
}

MEASURE(arsenal_match_ms, "a match of four computer players who use items, rules alone")
{
    constexpr int GAMES = 100;
    return nanoseconds_of([] {
        for (std::uint64_t seed = 0; seed < GAMES; seed++) {
            // Each match gets a session of its own, which has to live until play() returns.
            ArsenalSession session;
            const SeededGame::Difficulties players{
                AiDifficulty::HEURISTIC, AiDifficulty::HEURISTIC, AiDifficulty::HEURISTIC, AiDifficulty::HEURISTIC};
            SeededGame(MatchRules::tamo(), {0, 1, 2, 3}, players, seed, &session).play();
        }
    }) / GAMES
        / 1e6;
}
