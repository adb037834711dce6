/*
 * Checks the daily wheel of fortune from drawing a prize to paying it. The fixture starts its
 * clock at midnight and moves it by whole days, since free spins are counted per day. A spin uses
 * up a spin and leaves a pending transaction; claiming that transaction pays the reward. The tests
 * cover the odds and average value, the storage of spins, repeated requests, the order of looks,
 * advertisements and the limit on pending results.
 */
#include "game/shared/goods/wheel_rules.h"
#include "server/economy/economy.h"
#include "server/wheel/fortune_wheel.h"
#include "tests/server/client.h"

namespace {

struct WheelTown : Direct {
    explicit WheelTown(ServerSettings settings = {.is_development = true}) : Direct(std::move(settings))
    {
        // Integer division drops the part of the day that has passed: 90,000,000 ms becomes
        // 86,400,000. The tests rely on it when they expect the next free spins exactly one day
        // from now.
        back_end.clock.set_unix_milliseconds(back_end.clock.unix_milliseconds() / DAY_MS * DAY_MS); // midnight
    }
    static constexpr std::int64_t DAY_MS = 24 * 3600 * 1000;

    // A negative number turns the clock back, which some tests use to imitate a wrong clock.
    void pass_days(int days)
    {
        back_end.clock.set_unix_milliseconds(back_end.clock.unix_milliseconds() + days * DAY_MS);
    }
    // The request id identifies the spin: sending the same one again returns the earlier result
    // instead of drawing anew.
    Json spin(Client& player, const std::string& request, const std::string& forced = "")
    {
        return player.call(
            "rpc_fortune_wheel_spin", {{"wheel_id", "daily_wheel"}, {"request_id", request}, {"debug_force", forced}});
    }
    // Needs the reply to a successful spin, because the id is read from its transaction. The
    // player may be another client than the one that spun.
    Json claim(Client& player, const Json& spun)
    {
        const Json& id = spun["transaction"]["transactionId"];
        return player.call("rpc_fortune_wheel_claim", {{"claims", {{{"transaction_id", id}, {"outcome", "ITEM"}}}}});
    }
    Json wheel() { return zoe.call("rpc_fortune_wheel_state")["wheels"][0]; }
    Json spins() { return wheel()["spins"]; }
    void give(int count) { zoe.call("rpc_fortune_wheel_debug", {{"action", "grant_spins"}, {"count", count}}); }
    Worth purse() { return back_end.part<Economy>().purse(zoe.user_id); }

    Client zoe{*this, "the device of Zoe"};
};

/// Returns how far the results are from their expected distribution.
double chi_square(const std::map<std::string, int>& came, const std::map<std::string, int>& chances)
{
    double all = 0, chance_of_all = 0, sum = 0;
    for (const auto& [id, count] : came)
        all += count;
    for (const auto& [id, chance] : chances)
        chance_of_all += chance;
    // Goes through the expected prizes rather than those that came, so a prize that never came
    // still adds to the sum. With 100 results and a chance of 1 in 4, 25 are expected; 30 found
    // add 5 * 5 / 25 = 1. Each chance must be above zero, as the expected count is a divisor.
    for (const auto& [id, chance] : chances) {
        const double expected = all * chance / chance_of_all;
        const auto found = came.find(id);
        const double count = found == came.end() ? 0 : found->second;
        sum += (count - expected) * (count - expected) / expected;
    }
    return sum;
}

}

/// LUDO_SPINS=1000000 spins that many times.
TEST(Wheel, DrawsPrizesWithTheShownProbabilities)
{
    WheelTown town;
    auto& wheel = town.back_end.part<FortuneWheel>();
    std::map<std::string, int> came, came_by_guarantee, chances, good_chances;
    const Json shown = town.wheel();
    for (const Json& segment : shown["segments"]) {
        // Rounds to whole ten-thousandths, because a plain conversion could turn 699.9999 into
        // 699.
        const int chance = int(std::lround(real_in(segment, "probability") * 10'000));
        chances[text_in(segment, "id")] = chance;
        if (Rarity::from_key(text_in(segment, "rarity")) >= Rarity::SUPER_RARE)
            good_chances[text_in(segment, "id")] = chance;
    }
    ASSERT_EQ(chances.size(), 10u);

    const char* wanted = std::getenv("LUDO_SPINS");
    const int most = wanted ? std::atoi(wanted) : 20'000;
    int number = 0, without = 0, days = 0;
    while (number < most) {
        town.back_end.calls.together([&] {
            for (;;) {
                // The number serves as the request id and grows only after a successful spin, so
                // each draw is new and not a replay.
                const auto spun = wheel.spin(town.zoe.user_id, std::to_string(number));
                if (!spun.refusal.empty())
                    return Reply();
                number++;
                const std::string id = text_in(spun.result, "segmentId");
                // Guaranteed results are counted apart because they are drawn from the good prizes
                // alone; mixed in, they would distort the ordinary distribution.
                const bool is_guaranteed = bool_in(spun.result, "pityTriggered");
                (is_guaranteed ? came_by_guarantee : came)[id]++;
                // After 19 spins in a row without a good prize, the 20th must be guaranteed, and
                // no other may be.
                EXPECT_EQ(is_guaranteed, without == 19);
                without = good_chances.contains(id) ? 0 : without + 1;
                // Claiming at once keeps results from piling up until the limit on pending ones
                // stops the spins.
                EXPECT_EQ(wheel.claim(town.zoe.user_id, text_in(spun.result, "transactionId")), FortuneWheel::CLAIMED);
            }
        });
        // The waits repeat as 1, 2 and 4 days: the day count goes 0, 1, 3, 7, and 7 % 7 starts
        // again. They stay within a week, so no free spins are lost.
        const int passed = 1 + days % 7;
        days += passed;
        town.pass_days(passed);
    }
    // The days include the last wait, whose spins nobody used, hence the margin.
    EXPECT_NEAR(number, 2 * days, 14) << "two spins per day, no matter when the player came";
    // By chance alone, these limits are only exceeded once in a million times.
    EXPECT_LT(chi_square(came, chances), 53);
    EXPECT_LT(chi_square(came_by_guarantee, good_chances), 41);
}

/// Calculates the average rewards, including the guarantee. After changing a slice, compare them with the economy.
TEST(Wheel, PaysWhatTheEconomyExpects)
{
    const auto& rules = WheelRules::shared();
    const auto is_good = [&](const WheelSegment& segment) { return segment.rarity >= rules.guarantee; };
    double good = 0;
    for (const WheelSegment& segment : rules.segments)
        good += is_good(segment) ? double(segment.chance) / WheelRules::ALL_CHANCES : 0;
    // With a chance p per spin and a good prize forced at spin n, the average wait is (1 - (1 -
    // p)^n) / p spins, and the share is its inverse. For p = 0.1 and n = 20 that is 0.1 / 0.878,
    // or about 0.114.
    const double good_share = good / (1 - std::pow(1 - good, rules.within));
    double coins = 0, gems = 0, xp = 0, looks = 0;
    for (const WheelSegment& segment : rules.segments) {
        // Scales the good slices up to their raised share and the others down to the rest, keeping
        // the proportions within each group, so all shares still add up to 1. Both groups must
        // have some chance, or this divides by zero.
        const double share = double(segment.chance) / WheelRules::ALL_CHANCES
            * (is_good(segment) ? good_share / good : (1 - good_share) / (1 - good));
        coins += share * segment.prize.coins;
        gems += share * segment.prize.gems;
        xp += share * segment.prize.xp;
        looks += segment.looks.empty() ? 0 : share;
    }
    EXPECT_NEAR(coins, 2.41, 0.01);
    EXPECT_NEAR(gems, 3.59, 0.01);
    EXPECT_NEAR(xp, 1.46, 0.01);
    EXPECT_NEAR(looks, 1 / 8.0, 0.001);
}

TEST(Wheel, KeepsSpinsForAWeek)
{
    WheelTown town;
    EXPECT_EQ(town.spins()["total"], 2);
    EXPECT_EQ(town.spins()["nextFreeAtMs"], town.back_end.clock.unix_milliseconds() + WheelTown::DAY_MS);
    town.pass_days(1);
    EXPECT_EQ(town.spins()["free"], 4);
    town.pass_days(100);
    // Seven days of two spins are kept; older ones lapse.
    EXPECT_EQ(town.spins()["free"], 14);

    town.back_end.part<Economy>().pay(town.zoe.user_id, {.gems = 500}, "test", "");
    town.zoe.call("rpc_economy_unlock_premium");
    EXPECT_EQ(town.spins()["pass"], 1) << "there are no extra spins for earlier days";
    town.pass_days(100);
    EXPECT_EQ(town.spins()["pass"], 7);
    // 14 free spins and 7 from the pass, each kept for a week.
    EXPECT_EQ(town.spins()["total"], 21);

    town.pass_days(-50); // the clock had been wrong
    EXPECT_EQ(town.spins()["total"], 21);
    EXPECT_EQ(town.spins()["nextFreeAtMs"], town.back_end.clock.unix_milliseconds() + WheelTown::DAY_MS);
    town.spin(town.zoe, "one");
    town.spin(town.zoe, "another");
    // Free spins are used before those of the pass.
    EXPECT_EQ(town.spins()["free"], 12);
    // Days count from the corrected date at once: 12 + 2 = 14, without waiting for the 50 days to
    // come round again.
    town.pass_days(1);
    EXPECT_EQ(town.spins()["free"], 14);
}

TEST(Wheel, GivesNewSpinsAfterAWrongClock)
{
    WheelTown town;
    town.pass_days(400);
    // Uses up the spins of the wrong date. There are 14, fewer than the 20 results that may stay
    // pending, so nothing needs claiming.
    for (int i = 0; int_in(town.spins(), "total") > 0; i++)
        town.spin(town.zoe, std::to_string(i));
    town.pass_days(-400);
    EXPECT_EQ(town.spins()["total"], 0);
    // If the server waited for the date of the last spin to return, the player would get nothing
    // for 400 days. Instead the total is 2 after one day and 4 after two.
    for (const int day : {1, 2}) {
        town.pass_days(1);
        EXPECT_EQ(town.spins()["total"], 2 * day);
    }
}

TEST(Wheel, ARepeatedSpinHasTheSameResultAndIsPaidOnce)
{
    WheelTown town;
    const Json spun = town.spin(town.zoe, "first", "JACKPOT");
    EXPECT_EQ(spun["transaction"]["reward"]["id"], "sticker_slippers");
    EXPECT_EQ(spun["wheel"]["spins"]["total"], 1);
    EXPECT_FALSE(town.back_end.part<Economy>().owns(town.zoe.user_id, "sticker_slippers"))
        << "Zoe hasn't seen the result yet";

    // Nothing is forced this time, yet the stored result comes back and no second spin is used.
    const Json again = town.spin(town.zoe, "first");
    EXPECT_TRUE(again["replayed"]);
    EXPECT_EQ(again["transaction"], spun["transaction"]);
    EXPECT_EQ(again["wheel"]["spins"]["total"], 1);
    // The same device name leads to the same player, so a second client sees the result that the
    // first one left pending.
    Client tablet(town, "the device of Zoe");
    EXPECT_EQ(tablet.call("rpc_fortune_wheel_state")["pending"], Json::array({spun["transaction"]}));

    const Json& id = spun["transaction"]["transactionId"];
    const Json paid = town.claim(tablet, spun);
    EXPECT_EQ(paid["claimed"], Json::array({id}));
    EXPECT_EQ(paid["economy"]["inventory"], Json({"sticker_slippers"}));
    EXPECT_EQ(town.claim(town.zoe, spun)["alreadyClaimed"], Json::array({id}));
    EXPECT_TRUE(town.zoe.call("rpc_fortune_wheel_state")["pending"].empty());
    Client max(town, "the device of Max");
    EXPECT_EQ(town.claim(max, spun)["unknown"], Json::array({id})) << "the result belongs to another player";

    // The slippers are owned by now, so the same kind of prize moves on to the next look.
    const Json second = town.spin(town.zoe, "second", "JACKPOT");
    EXPECT_EQ(second["transaction"]["reward"]["id"], "sticker_carpet");
    EXPECT_EQ(town.spin(town.zoe, "third")["error"], "NO_SPINS");
    // Gives her the carpet between the spin and the claim, so the promised reward has become a
    // duplicate.
    town.back_end.part<Economy>().pay(town.zoe.user_id, {.item = "sticker_carpet"}, "test", "");
    town.claim(town.zoe, second);
    EXPECT_EQ(town.purse().gems, 50) << "Zoe owns the item meanwhile, so she gets gems";
}

TEST(Wheel, LooksAreWonInOrder)
{
    WheelTown town;
    // Together with the two free spins of the day this makes seven, enough for the six below.
    town.give(5);
    std::vector<std::string> won;
    for (const char* request : {"a", "b", "c", "d", "e", "f"}) {
        const Json spun = town.spin(town.zoe, request, "EPIC");
        won.push_back(text_in(spun["transaction"]["reward"], "id"));
        // The carpet stays pending, but the third spin must still give the moon: promised looks
        // count as taken. At the sixth, all five are owned or pending, so the slippers come again
        // and pay 50 gems.
        if (won.size() != 2) // one reward stays unclaimed
            town.claim(town.zoe, spun);
    }
    EXPECT_EQ(won,
        (std::vector<std::string>{"sticker_slippers", "sticker_carpet", "sticker_moon", "sticker_cake",
            "sticker_shadow", "sticker_slippers"}));
    EXPECT_EQ(town.purse().gems, 50);
}

TEST(Wheel, GivesASpinForAnAdvertisement)
{
    WheelTown town;
    const Json wheel{{"wheel_id", "daily_wheel"}};
    const auto end = [&](const Json& begun) {
        const Json reply =
            town.zoe.call("rpc_fortune_wheel_ad_complete", {{"wheel_id", "daily_wheel"}, {"nonce", begun["nonce"]}});
        return text_in(reply, "error");
    };
    const Json begun = town.zoe.call("rpc_fortune_wheel_ad_begin", wheel);
    EXPECT_EQ(end(begun), "AD_TOO_FAST");
    town.back_end.step(FortuneWheel::LEAST_SECONDS_WATCHED);
    // Begun on the first day and kept open until the end of the test, to be completed after that
    // day's allowance is used.
    const Json other = town.zoe.call("rpc_fortune_wheel_ad_begin", wheel);
    for (int times = 0; times < 2; times++) // the second call has the same effect as after a lost reply
        EXPECT_EQ(end(begun), "");
    EXPECT_EQ(town.spins()["ad"], 1);
    EXPECT_EQ(end({{"nonce", "made_up"}}), "AD_INVALID_TOKEN");
    EXPECT_EQ(town.zoe.call("rpc_fortune_wheel_ad_begin", wheel)["error"], "AD_LIMIT_REACHED");
    town.pass_days(1);
    const Json late = town.zoe.call("rpc_fortune_wheel_ad_begin", wheel);
    town.pass_days(1);
    // Begun on one day and completed on the next, it uses up the allowance of the day it began.
    EXPECT_EQ(end(late), "");
    EXPECT_TRUE(town.wheel()["ad"]["canWatch"]) << "that one counted for the day before";
    town.zoe.call("rpc_fortune_wheel_ad_begin", wheel);
    EXPECT_EQ(end(other), "AD_LIMIT_REACHED") << "an advertisement doesn't expire, but still counts for its own day";
}

/// An older version of the game doesn't claim results that it can't show.
TEST(Wheel, CanBeSpunWhileSomeResultsStayUnclaimed)
{
    WheelTown town;
    // Plenty of spins, so that the refusal below can only come from the pending results.
    town.give(100);
    for (int i = 0; i < 20; i++)
        EXPECT_TRUE(town.spin(town.zoe, std::to_string(i))["ok"]);
    EXPECT_EQ(town.spin(town.zoe, "20")["error"], "PENDING_LIMIT");
    town.back_end.step(1);
    // Request 19 was already answered, so repeating it works even at the limit and returns the
    // transaction to claim.
    town.claim(town.zoe, town.spin(town.zoe, "19"));
    town.back_end.step(1);
    // The refused request wasn't stored as a result, so the same id can succeed now. It fills the
    // place just freed: 19 + 1 = 20.
    EXPECT_TRUE(town.spin(town.zoe, "20")["ok"]);
    EXPECT_EQ(town.zoe.call("rpc_fortune_wheel_state")["pending"].size(), 20u);
}
