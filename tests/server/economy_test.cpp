/*
 * Checks how matches, purchases, grants and advertisements change a player's purse, through a
 * client's calls or directly on the economy. The common rule is that one event moves money once: a
 * repeat leaves the balance alone. Several tests end by comparing the purses with the ledger of
 * all movements. The daily limits make the time of day matter, so the shared setup starts at
 * midnight.
 */
#include "game/shared/goods/good.h"
#include "server/economy/economy.h"
#include "server/economy/winnings.h"
#include "tests/server/client.h"

namespace {

struct Purses : Direct {
    // The development settings enable rpc_economy_debug, which a test needs to set a balance.
    // Without them, that call is unknown.
    Purses() : Direct(settings())
    {
        constexpr std::int64_t DAY = 24 * 3600 * 1000;
        // The integer division cuts off the time of day, which leaves a whole day for small steps.
        // Ten advertisements 100 seconds apart, for example, end 1000 seconds after midnight.
        back_end.clock.set_unix_milliseconds(back_end.clock.unix_milliseconds() / DAY * DAY); // midnight
    }
    static ServerSettings settings()
    {
        ServerSettings settings;
        settings.is_development = true;
        return settings;
    }

    Economy& economy = back_end.part<Economy>();
    Client zoe{*this, "the device of Zoe"};

    static Json purse(const Json& reply) { return dictionary_in(dictionary_in(reply, "economy"), "wallet"); }
    std::int64_t coins(const Client& player) const { return economy.purse(player.user_id).coins; }
    /// Checks that the players' balances and the sums of all sources add up to zero.
    void expect_balance()
    {
        // Counts the purses whose coins or gems differ from the sum of their ledger rows. The
        // starting balance has to be in the ledger too, or the sums would be too low.
        EXPECT_EQ(
            back_end.database.first<int>(
                "SELECT (SELECT COUNT(*) FROM purses p WHERE coins != (SELECT SUM(coins) FROM ledger l WHERE "
                "l.user_id = p.user_id) OR gems != (SELECT SUM(gems) FROM ledger l WHERE l.user_id = p.user_id))"),
            0);
    }
};

}

TEST(Economy, TheSameEventIsPaidAndChargedOnce)
{
    Purses p;
    EXPECT_EQ(p.coins(p.zoe), 100) << "the starting balance";
    const auto move = [&](int coins, const char* reference) {
        return coins > 0 ? p.economy.pay(p.zoe.user_id, {.coins = coins}, "match", reference)
                         : p.economy.charge(p.zoe.user_id, {.coins = -coins}, "match", reference);
    };
    EXPECT_EQ(move(40, "a"), Economy::DONE);
    EXPECT_EQ(move(40, "a"), Economy::REPEATED);
    // The purse holds 100 + 40 = 140 coins, one too few. A refused charge must not use up its
    // reference, or the later attempt would be taken for a repeat.
    EXPECT_EQ(move(-141, "b"), Economy::REFUSED);
    EXPECT_EQ(move(1, "c"), Economy::DONE);
    EXPECT_EQ(move(-141, "b"), Economy::DONE) << "the refused charge succeeds now that there are enough coins";
    EXPECT_EQ(move(-141, "b"), Economy::REPEATED);
    EXPECT_EQ(p.coins(p.zoe), 0);
    p.expect_balance();
}

TEST(Economy, APurchaseIsChargedOnceAndOwned)
{
    Purses p;
    // The same device signs in to the same account, so both clients share one purse.
    Client other(p, "the device of Zoe"); // Zoe's second device
    p.zoe.call("rpc_economy_debug", {{"currency", "coins"}, {"set", 450}});
    // Forgets earlier events, so that the one checked below comes from the purchase.
    other.event = nullptr;

    const Json bought = p.zoe.call("rpc_economy_purchase", {{"item_id", "offer_marelle"}});
    EXPECT_TRUE(bought["ok"]);
    // The offer costs 200 of the 450 coins.
    EXPECT_EQ(Purses::purse(bought)["coins"], 250);
    EXPECT_EQ(bought["economy"]["inventory"], Json({"yard_marelle", "offer_marelle"}))
        << "the offer and its item are both owned";
    EXPECT_EQ(dictionary_in(other.event, "body")["content"]["economy"], bought["economy"]);
    EXPECT_EQ(p.zoe.event, nullptr) << "this device gets the new balance with the reply";

    // The item came with the offer, so buying it separately is refused and charges nothing.
    const Json again = p.zoe.call("rpc_economy_purchase", {{"item_id", "yard_marelle"}});
    EXPECT_EQ(again["error"], "already_owned");
    EXPECT_EQ(again["economy"], bought["economy"]) << "after a lost reply, the player sees that the item is owned";

    const auto refusal = [&](const char* item) {
        return text_in(p.zoe.call("rpc_economy_purchase", {{"item_id", item}}), "error");
    };
    EXPECT_EQ(refusal("skin_theiere"), "insufficient_funds");
    EXPECT_EQ(refusal("skin_maison"), "insufficient_funds") << "the price is in gems";
    for (const char* not_sold : {"skin_tortue", "die_classic", "arena_neige", "nothing"})
        EXPECT_EQ(refusal(not_sold), "unknown_item") << not_sold;
    EXPECT_EQ(p.coins(p.zoe), 250);
    p.expect_balance();
}

TEST(Economy, SellsOnlyItemsThatTheGameCanShow)
{
    Direct direct;
    Client max(direct, "the device of Max");
    direct.back_end.part<Economy>().pay(max.user_id, {.coins = 100'000, .gems = 100'000}, "test", "");
    for (const Good* good : all_goods()) {
        const std::string error = text_in(max.call("rpc_economy_purchase", {{"item_id", good->id}}), "error");
        // Other errors, such as already_owned, are fine here, because they still show that the
        // shop knows the item.
        EXPECT_EQ(error != "unknown_item", good->is_for_sale()) << good->id << ": " << error;
        direct.back_end.step(1);
    }
    EXPECT_EQ(max.call("rpc_economy_debug", {{"currency", "coins"}, {"add", 5}})["message"], "unknown_call");
}

TEST(Economy, AGrantCanBeClaimedOnce)
{
    Purses p;
    const auto grant = [&] {
        return p.economy.grant(p.zoe.user_id, {.gems = 15, .item = "skin_tortue"}, "Bravo", "cup", "first");
    };
    EXPECT_EQ(grant(), Economy::DONE);
    EXPECT_EQ(grant(), Economy::REPEATED);
    const Json waiting = p.zoe.call("rpc_economy_state");
    ASSERT_EQ(waiting["grants"].size(), 1u);
    // A waiting grant isn't owned yet: the item and the gems arrive with the claim.
    EXPECT_EQ(waiting["economy"]["inventory"], Json::array());
    const Json claim{{"grant_id", waiting["grants"][0]["grantId"]}};
    // The second round acts like a client that lost the first reply. It sees the same reward, but
    // the purse stays at 15 gems.
    for (int times = 0; times < 2; times++) {
        const Json claimed = p.zoe.call("rpc_economy_claim_grant", claim);
        EXPECT_EQ(claimed["reward"]["itemId"], "skin_tortue");
        EXPECT_EQ(claimed["grants"], Json::array());
        EXPECT_EQ(Purses::purse(claimed)["gems"], 15);
    }
    EXPECT_TRUE(p.economy.owns(p.zoe.user_id, "skin_tortue"));
    Client thief(p, "the device of a thief");
    EXPECT_EQ(thief.call("rpc_economy_claim_grant", claim)["error"], "expired");
}

TEST(Economy, OnlyFinishedMatchesArePaid)
{
    Purses p;
    Client max(p, "the device of Max");
    MatchExtra& winnings = p.back_end.part<Winnings>();
    int number = 0;
    const auto play = [&](int turns = 15, const char* left_because = "") {
        // Each match gets a new id, so that none is taken for a repeat.
        MatchFacts match{.id = std::to_string(++number), .mode = "quick"};
        match.players = {{.user_id = p.zoe.user_id, .seat = 0, .place = 1, .turns = turns},
            {.user_id = max.user_id, .seat = 2, .place = 2, .turns = 20, .left_because = left_because}};
        const std::int64_t before = p.coins(p.zoe), before_max = p.coins(max);
        winnings.ended(match);
        return std::pair(p.coins(p.zoe) - before, p.coins(max) - before_max);
    };
    using Paid = std::pair<std::int64_t, std::int64_t>;
    // Fifteen turns are the least that is paid. Max still gets 10 coins for his defeat, as Zoe's
    // turns don't affect him.
    EXPECT_EQ(play(14), Paid(0, 10)) << "Zoe has played too few turns";
    EXPECT_EQ(play(15, "disconnected"), Paid(40, 0));
    EXPECT_EQ(int_in(dictionary_in(dictionary_in(p.zoe.event, "body"), "content"), "coins"), 40);
    EXPECT_EQ(play(), Paid(10, 10)) << "it is the second win against Max today";
    // Both players have been paid for two matches so far: Zoe for the last two, Max for the first
    // and the third. Three more bring both to five.
    for (int i = 0; i < 3; i++)
        play();
    EXPECT_EQ(play(), Paid(0, 0)) << "only five matches a day are paid";
    // With -1 as the default, a 0 proves that the message contains the field.
    EXPECT_EQ(int_in(dictionary_in(dictionary_in(p.zoe.event, "body"), "content"), "coins", -1), 0);
    p.back_end.step(24 * 3600);
    EXPECT_EQ(play(), Paid(40, 10));
    // Six paid matches bring 30 each: five on the first day and one on the second. Matches without
    // coins add nothing.
    EXPECT_EQ(p.economy.purse(p.zoe.user_id).xp, 6 * 30);
    p.expect_balance();
}

TEST(Economy, LaterAdvertisementsOfADayPayLess)
{
    Purses p;
    const auto watch = [&](const Json& ad) {
        p.back_end.step(100);
        const std::string nonce = text_in(p.zoe.call("rpc_economy_ad_begin", ad), "nonce");
        // The amount that the client sends has no effect on the reward.
        const Json paid = p.zoe.call("rpc_economy_ad_complete", {{"nonce", nonce}, {"amount", 1000}});
        const std::int64_t coins = p.coins(p.zoe);
        const Json repeat = p.zoe.call("rpc_economy_ad_complete", {{"nonce", nonce}});
        EXPECT_EQ(p.coins(p.zoe), coins);
        EXPECT_TRUE(repeat["ok"] == paid["ok"] || repeat["error"] == "already_claimed");
        return int_in(paid, "coins", -1);
    };
    std::vector<std::int64_t> paid;
    for (int i = 0; i < 10; i++)
        paid.push_back(watch({{"purpose", "COINS"}}));
    // The first pays 20, the next eight pay 2 each, and the tenth reply has no coins, which shows
    // as -1.
    EXPECT_EQ(paid, (std::vector<std::int64_t>{20, 2, 2, 2, 2, 2, 2, 2, 2, -1}));

    // Beginning several advertisements in the evening doesn't bring more of them the next day.
    p.back_end.step(24 * 3600);
    // The day of completion decides: both are completed on the next day and share its rates of 20
    // and 2.
    const std::string evening[] = {text_in(p.zoe.call("rpc_economy_ad_begin", {{"purpose", "COINS"}}), "nonce"),
        text_in(p.zoe.call("rpc_economy_ad_begin", {{"purpose", "COINS"}}), "nonce")};
    p.back_end.step(24 * 3600);
    EXPECT_EQ(p.zoe.call("rpc_economy_ad_complete", {{"nonce", evening[0]}})["coins"], 20);
    EXPECT_EQ(p.zoe.call("rpc_economy_ad_complete", {{"nonce", evening[1]}})["coins"], 2);

    MatchFacts match{.id = "m", .players = {{.user_id = p.zoe.user_id, .place = 1, .turns = 20}}};
    static_cast<MatchExtra&>(p.back_end.part<Winnings>()).ended(match);
    // Pays the 40 coins of the won match a second time. This works once for a match, and not for
    // one that Zoe hasn't played.
    EXPECT_EQ(watch({{"purpose", "MATCH_DOUBLE"}, {"match_id", "m"}}), 40);
    EXPECT_EQ(watch({{"purpose", "MATCH_DOUBLE"}, {"match_id", "m"}}), -1);
    EXPECT_EQ(watch({{"purpose", "MATCH_DOUBLE"}, {"match_id", "another"}}), -1);
    p.expect_balance();
}
