/*
 * Plays matches with an entry fee and follows the coins from the purses into the pot and back.
 * StakeRoom prepares three players with enough experience, and sit_down() takes one of them
 * through matchmaking into a match. The fee is charged when the match starts, not when a player
 * sits down, so most tests step the clock by four seconds after the second player has joined. A
 * match ends quickly by letting one player leave. The last two tests stop the back end or block
 * its database in between, and check that no coins are lost or paid twice.
 */
#include "engine/files/folder.h"
#include "server/accounts/shared_phones.h"
#include "server/stakes/stakes.h"
#include "tests/server/client.h"

namespace {

struct StakeRoom : Direct {
    explicit StakeRoom(ServerSettings settings = {}) : Direct(std::move(settings))
    {
        // Writes 20 played results straight into the database, as the tables stay closed to a
        // player without experience.
        for (Client* player : {&zoe, &max, &tom})
            back_end.database.run("INSERT INTO played_results (user_id, mode, result, place, times) "
                                  "VALUES ($1, 'quick', 'LOSS', 2, 20)",
                player->user_id);
    }
    std::string sit_down(Client& player, const char* table = "stake_25")
    {
        const Json answer = player.call("rpc_find_or_create_quick_match", {{"size", 2}, {"table", table}});
        // Returns the reason from the matchmaking or from joining, or an empty text once the
        // player is seated.
        return bool_in(answer, "ok") ? player.join(text_in(answer, "matchId")) : text_in(answer, "error");
    }
    static std::size_t open_tables(Client& player) { return player.call("rpc_stake_tables")["tables"].size(); }
    std::int64_t coins(const Client& player) { return back_end.part<Economy>().purse(player.user_id).coins; }

    Client zoe{*this, "the device of Zoe"}, max{*this, "the device of Max"}, tom{*this, "the device of Tom"};
};

}

TEST(Stakes, TheWinnerGetsThePot)
{
    StakeRoom s;
    // The prize is the fee times the number of players: 25 * 2 = 50, 25 * 3 = 75 and 25 * 4 = 100.
    EXPECT_EQ(s.zoe.call("rpc_stake_tables")["tables"][1],
        (Json{{"id", "stake_25"}, {"name", "Table ronde"}, {"amount", 25},
            {"prizes", {{"2", 50}, {"3", 75}, {"4", 100}}}}));
    EXPECT_EQ(s.sit_down(s.zoe), "");
    // A minute is far longer than the four seconds in which the match starts once Max is there.
    s.back_end.step(60);
    EXPECT_TRUE(s.zoe.heard(MatchOp::MATCH_START).is_null()) << "computer players can't pay an entry fee";
    EXPECT_EQ(s.coins(s.zoe), 100) << "the player can still leave";
    EXPECT_EQ(s.sit_down(s.max), "");
    const Json stake{{"table", "stake_25"}, {"name", "Table ronde"}, {"amount", 25}, {"payout", 50}, {"pot", 50}};
    EXPECT_EQ(s.max.heard(MatchOp::LOBBY_STATE)["stake"], stake);
    s.back_end.step(4);
    EXPECT_EQ(s.zoe.heard(MatchOp::MATCH_START)["stake"], stake);
    EXPECT_EQ(s.coins(s.zoe), 75);
    // Leaving gives the match to Zoe: 75 + 50 = 125, while Max's fee stays in the pot.
    s.max.call("leave_match", {{"match_id", s.max.match_id}});
    EXPECT_EQ(s.coins(s.zoe), 125);
    EXPECT_EQ(s.coins(s.max), 75);
    const Json result = dictionary_in(dictionary_in(s.zoe.event, "body"), "content");
    for (const auto& [name, value] : {std::pair("coins", 50), {"stake", 25}, {"pot", 50}})
        EXPECT_EQ(result[name], value) << name;
}

TEST(Stakes, RequireExperienceAndCoins)
{
    StakeRoom s;
    Client newcomer(s, "the device of a newcomer");
    EXPECT_EQ(s.open_tables(newcomer), 0u);
    EXPECT_EQ(s.sit_down(newcomer), "stake_unavailable");
    EXPECT_EQ(s.sit_down(s.zoe, "stake_1000"), "stake_unavailable");
    // Leaves Tom with 100 - 80 = 20 coins, less than the fee of 25.
    s.back_end.part<Economy>().charge(s.tom.user_id, {.coins = 80}, "test", "");
    EXPECT_EQ(s.sit_down(s.tom), "insufficient_funds");

    auto& phones = *s.back_end.find<SharedPhones>();
    // Two accounts seen on one telephone may both play, but they must not be seated in the same
    // match, where one could pass its coins to the other.
    phones.note_device(s.zoe.user_id, "one telephone");
    phones.note_device(s.max.user_id, "one telephone");
    EXPECT_EQ(s.sit_down(s.zoe), "");
    EXPECT_EQ(s.sit_down(s.max), "");
    EXPECT_NE(s.zoe.match_id, s.max.match_id);

    s.back_end.part<Economy>().pay(s.tom.user_id, {.coins = 500}, "test", "more");
    // Tom loses 50 coins in each of two rounds. The tables are still open to him after the first
    // 50 and closed after 100, though he has 520 - 100 = 420 coins left.
    for (int lost = 0; lost < 100; lost += 50) {
        EXPECT_EQ(s.open_tables(s.tom), 3u);
        EXPECT_EQ(s.sit_down(s.max, "stake_50"), "");
        EXPECT_EQ(s.sit_down(s.tom, "stake_50"), "");
        s.back_end.step(4);
        s.tom.call("leave_match", {{"match_id", s.tom.match_id}});
        // Lets the back end take a step after the loss before the tables are counted again.
        s.back_end.step(1);
    }
    EXPECT_EQ(s.open_tables(s.tom), 0u) << "the daily limit is reached";
    s.back_end.step(24 * 3600);
    EXPECT_EQ(s.open_tables(s.tom), 3u);
}

TEST(Stakes, AreRefundedWhenTheBackEndStops)
{
    const FreshUserFolder folder;
    const ServerSettings settings{.folder = user_folder().path_of("")};
    std::string zoe;
    {
        StakeRoom s(settings);
        // The id is copied, as the client is gone when the second back end looks into the purse.
        zoe = s.zoe.user_id;
        s.sit_down(s.zoe);
        s.sit_down(s.max);
        s.back_end.step(4);
        // Shows that the fee was charged, so the 100 coins below are a refund.
        EXPECT_EQ(s.coins(s.zoe), 75);
    }
    Direct again(settings);
    // The clock doesn't have to advance for the refund, but the back end has to run one step.
    again.back_end.step(0);
    EXPECT_EQ(again.back_end.part<Economy>().purse(zoe).coins, 100);
}

TEST(Stakes, ArePaidOnceTheDiskHasSpaceAgain)
{
    // The payment has to be made up for in both cases: by the back end that ran the match, or by a
    // new one on the same folder.
    for (const bool ends_meanwhile : {false, true}) {
        const FreshUserFolder folder;
        const ServerSettings settings{.folder = user_folder().path_of("")};
        auto room = std::make_unique<StakeRoom>(settings);
        const std::string zoe = room->zoe.user_id, max = room->max.user_id;
        room->sit_down(room->zoe);
        room->sit_down(room->max);
        room->back_end.step(4);
        room->back_end.database.run("PRAGMA query_only = 1"); // has the same effect as a full disk
        room->max.call("leave_match", {{"match_id", room->max.match_id}});
        // The players see the end of the match even though its result can't be stored yet.
        EXPECT_FALSE(room->zoe.heard(MatchOp::GAME_OVER).is_null());
        room->back_end.step(60);
        EXPECT_EQ(room->coins(room->zoe), 75);
        EXPECT_GT(int32_in(room->call("health"), "refused_changes"), 0);
        room->back_end.database.run("PRAGMA query_only = 0");
        // The old back end must be destroyed before the new one opens the same folder; the comma
        // operator guarantees this order.
        const auto again = ends_meanwhile ? (room.reset(), std::make_unique<Direct>(settings)) : nullptr;
        BackEnd& back_end = again ? again->back_end : room->back_end;
        // The second round would reveal a payment that is made again with each attempt.
        for (int i = 0; i < 2; i++) {
            back_end.step(10);
            EXPECT_EQ(back_end.part<Economy>().purse(zoe).coins, 125) << "once";
            EXPECT_EQ(back_end.part<Economy>().purse(max).coins, 75);
            EXPECT_EQ(back_end.database.first<int>("SELECT COUNT(*) FROM played_matches"), 1);
        }
    }
}
