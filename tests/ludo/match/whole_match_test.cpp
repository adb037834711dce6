/*
 * Plays whole matches between computer players, without a display, and checks how they end. Each
 * round number selects a table and a set of rules and also serves as the seed, so a failing round
 * can be repeated alone. The first test also inspects the pawns after each turn and folds all
 * results into one number; the second adds the items of the arsenal variant.
 */
#include "engine/scene/tree.h"
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/ludo/match/headless_match.h"
#include "game/ludo/match/open.h"
#include <gtest/gtest.h>

using enum AiDifficulty;

static constexpr auto EMPTY = std::nullopt;
// The five tables and the eight sets of rules have no common factor, so 40 rounds cover every
// pairing and 1000 rounds play each one 25 times.
static const HeadlessMatch::Players TABLES[] = {{RANDOM, EMPTY, GREEDY, EMPTY}, {HEURISTIC, RANDOM, RANDOM, EMPTY},
    {RANDOM, RANDOM, RANDOM, RANDOM}, {GREEDY, HEURISTIC, GREEDY, HEURISTIC}, {EMPTY, HEURISTIC, EMPTY, GREEDY}};

static MatchRules _rules_of(int round)
{
    // Round 13, for example, gives 13 % 4 = 1, the classic rules, and 13 / 4 % 2 = 1, a full
    // ranking.
    MatchRules rules = round % 4 == 1 ? MatchRules::classic() : MatchRules::tamo();
    if (round % 4 == 2) {
        rules.barriers_enabled = false;
        rules.reroll_rule = RerollRule::ON_SIX;
    } else if (round % 4 == 3) {
        rules.safe_squares_enabled = true;
        rules.start_squares_protected = true;
        rules.merge_wasted_dice = false;
    }
    rules.win_format = WinFormat(round / 4 % 2);
    return rules;
}

/// Returns true if every pawn's progress fits its state, and captors are still playing.
static bool _is_sound(const PawnList& pawns, const Seats& playing)
{
    return std::ranges::all_of(pawns, [&](const Pawn& pawn) {
        return RuleEngine::is_progress_valid_for_state(pawn.state, pawn.progress)
            && (pawn.state == PawnState::CAPTURED ? playing.contains(pawn.captor_id) : pawn.captor_id == -1);
    });
}

TEST(WholeMatch, EndsWithTheRightRankingAndIsRepeatable)
{
    Tree tree;
    open_match(tree);
    auto& match = tree.root().add<HeadlessMatch>();
    std::uint64_t signature = 0;
    // Counted in the handler and asserted after the match, where a failure can name its round and
    // end the test.
    int unsound = 0;
    service<GameEvents>().turn_ended.connect(&match, [&] {
        unsound += !_is_sound(match.board.all_pawns, service<TurnManager>().get_ranking_snapshot().remaining_players);
    });
    for (int round = 0; round < 1000; round++) {
        const MatchRules rules = _rules_of(round);
        match.open(TABLES[round % 5], rules, std::uint64_t(round));
        const MatchOutcome outcome = match.run();
        const Seats& seats = match.board.active_players;
        ASSERT_EQ(outcome.ranking.size(), rules.win_format == WinFormat::FULL_RANKING ? seats.size() : 1) << round;
        ASSERT_TRUE(RuleEngine::has_player_won(outcome.ranking[0], match.board.all_pawns)) << round;
        ASSERT_EQ(unsound, 0) << round;
        // Multiplying first makes the order of the matches count. Overflow is harmless, as
        // unsigned numbers wrap around.
        signature = signature * 31 + outcome.signature;
    }
    // The signature of all matches. It may only change if the rules, the computer players or the turns are changed on
    // purpose.
    EXPECT_EQ(signature, 4978169991352412064u);
}

TEST(WholeMatch, EndsWithItemsToo)
{
    Tree tree;
    open_match(tree);
    ArsenalSessions arsenal;
    tree.provide_service<FreestyleSessions>(arsenal);
    service<GameSetup>().freestyle_variant = FreestyleVariant::ARSENAL;
    auto& match = tree.root().add<HeadlessMatch>();
    std::set<std::string> event_types;
    service<GameEvents>().freestyle_event.connect(
        &match, [&](const Json& event) { event_types.insert(text_in(event, "type")); });
    for (int round = 0; round < 200; round++) {
        match.open(TABLES[round % 5], _rules_of(round), std::uint64_t(round));
        ASSERT_TRUE(RuleEngine::has_player_won(match.run().ranking[0], match.board.all_pawns)) << round;
    }
    // The matches could also end without a single item being used; the variety of events shows
    // that items take part.
    EXPECT_GE(event_types.size(), 25u);
}
