/*
 * Plays whole matches between computer players, in which the seed decides all chance, and compares
 * the outcomes. Some matches are played a second time with a session that is written to JSON and
 * read back again and again; an equal signature shows that the snapshot carries all that matters
 * for the play. The last test sets a player with items against one without.
 */
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/ludo/rules/seeded_game.h"
#include <gtest/gtest.h>

namespace {

/// Saves and restores itself before everything that happens.
class RestlessSession : public ArsenalSession {
public:
    Json begin_turn(int seat) override { return _anew(), ArsenalSession::begin_turn(seat); }
    Json end_turn(int seat) override { return _anew(), ArsenalSession::end_turn(seat); }
    Json on_pawn_landed(Pawn& pawn, PawnList& pawns, const MatchRules& rules) override
    {
        return _anew(), ArsenalSession::on_pawn_landed(pawn, pawns, rules);
    }
    ItemResult resolve_choice(std::string_view action, int slot) override
    {
        return _anew(), ArsenalSession::resolve_choice(action, slot);
    }
    ItemResult resolve_portal(bool traverse, PawnList& pawns) override
    {
        return _anew(), ArsenalSession::resolve_portal(traverse, pawns);
    }
    ItemResult activate(const ItemTurn& turn, int slot, int target, int second, DicePool& pool) override
    {
        _anew();
        ItemResult result = ArsenalSession::activate(turn, slot, target, second, pool);
        EXPECT_TRUE(result.ok) << result.reason;
        // The first event of a use names its item. The test compares the names collected here with
        // the whole catalog.
        used.insert(text_in(result.events[0], "item_id"));
        return result;
    }

    std::set<std::string> used;

private:
    void _anew()
    {
        const Json snapshot = ArsenalSession::snapshot();
        // Going through text shows that the state survives being stored, not just being copied.
        restore(*parse_json(snapshot.dump()));
        ASSERT_EQ(ArsenalSession::snapshot(), snapshot);
    }
};

/// A session in which one seat uses no items.
class ShySession : public ArsenalSession {
public:
    int shy_seat = -1;

    std::optional<Activation> choose_activation(
        const ItemTurn& turn, AiDifficulty difficulty, Random& random) const override
    {
        return turn.seat == shy_seat ? std::nullopt : ArsenalSession::choose_activation(turn, difficulty, random);
    }
};

}

/// LUDO_MATCHES=100000 plays more matches.
TEST(ArsenalMatches, EndAndContinueIdenticallyFromEverySnapshot)
{
    const char* wanted = std::getenv("LUDO_MATCHES");
    std::set<std::string> used;
    for (int seed = 0; seed < (wanted ? std::atoi(wanted) : 500); seed++) {
        SCOPED_TRACE(seed);
        MatchRules rules = seed % 5 ? MatchRules::tamo() : MatchRules::classic();
        // Odd seeds play on until all seats are ranked, even ones stop at the first winner.
        rules.win_format = WinFormat(seed % 2);
        const Seats seats = BoardConfig::seats_for(2 + seed % 3);
        const SeededGame::Difficulties players{
            AiDifficulty(seed % 3), AiDifficulty::GREEDY, AiDifficulty::HEURISTIC, AiDifficulty::RANDOM};
        ArsenalSession session;
        const GameOutcome outcome = SeededGame(rules, seats, players, std::uint64_t(seed), &session).play();
        EXPECT_LT(outcome.turns, 5000);
        EXPECT_EQ(outcome.ranking.size(), seed % 2 ? seats.size() : 1);
        if (seed % 10)
            continue;
        RestlessSession restless;
        const GameOutcome again = SeededGame(rules, seats, players, std::uint64_t(seed), &restless).play();
        EXPECT_EQ(again.signature, outcome.signature);
        used.merge(restless.used);
    }
    EXPECT_EQ(used.size(), ItemCatalog::shared().all().size()) << "every item is used";
}

TEST(ArsenalMatches, AreWonByPlayersWhoUseItems)
{
    int wins = 0;
    for (int match = 0; match < 1000; match++) {
        ShySession session;
        // Gives 0, 2, 0, 2 and so on, so that an advantage of one seat cancels out.
        session.shy_seat = match % 2 * 2;
        const auto players = SeededGame::Difficulties{AiDifficulty::HEURISTIC, {}, AiDifficulty::HEURISTIC, {}};
        SeededGame game({}, {0, 2}, players, std::uint64_t(match), &session);
        wins += game.play().ranking[0] != session.shy_seat;
    }
    // If items were worth nothing, about 500 wins would be expected, with a standard deviation of
    // about 16. So 580 is five deviations above chance.
    EXPECT_GT(wins, 580);
}
