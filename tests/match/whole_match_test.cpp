/*
 * Plays 400 seeded matches between computer players to their end on one reused HeadlessMatch, and
 * checks the length of each ranking and that its first seat has really won on the final board.
 */
#include "engine/scene/tree.h"
#include "game/match/headless_match.h"
#include "game/match/match_services.h"
#include <gtest/gtest.h>

using enum AiDifficulty;

static const HeadlessMatch::Players TABLES[] = {{RANDOM, std::nullopt, GREEDY, std::nullopt},
    {HEURISTIC, RANDOM, RANDOM, std::nullopt}, {RANDOM, RANDOM, RANDOM, RANDOM},
    {GREEDY, HEURISTIC, GREEDY, HEURISTIC}};

TEST(WholeMatch, EndsWithAFullOrFirstWinnerRanking)
{
    Tree tree;
    start_match_services(tree);
    auto& match = tree.root().add<HeadlessMatch>();
    for (int round = 0; round < 400; round++) {
        // Tables, rules and win formats repeat after 4 * 2 * 2 = 16 rounds, so each combination is
        // played 25 times. Round 13 takes TABLES[1], classic rules and WinFormat(1).
        const auto& players = TABLES[round % 4];
        MatchRules rules = round / 4 % 2 ? MatchRules::classic() : MatchRules::tamo();
        rules.win_format = WinFormat(round / 8 % 2);
        match.open(players, rules, std::uint64_t(round));
        const MatchOutcome outcome = match.run();
        const bool is_full = rules.win_format == WinFormat::FULL_RANKING;
        ASSERT_EQ(outcome.ranking.size(), is_full ? match.board.active_players.size() : 1) << "round " << round;
        EXPECT_TRUE(RuleEngine::has_player_won(outcome.ranking[0], match.board.all_pawns));
    }
}
