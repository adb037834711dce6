/*
 * Checks when missions can be claimed, what they pay, and when a player's day and week begin.
 * Goals moves the clock by hand and reports finished matches straight to Missions, so no match is
 * really played; claims then go through the same call as a player's. Days are counted from 1
 * January 1970, and the tests compare them with Wednesday, day 20,824. PlayerDays decides which
 * day it is for a player, and period_key turns a day into the name of its period.
 */
#include "game/shared/goods/season_definition.h"
#include "server/accounts/player_days.h"
#include "server/economy/economy.h"
#include "server/missions/missions.h"
#include "tests/server/client.h"

namespace {

constexpr std::int64_t HOUR = 3600;

struct Goals : Direct {
    Goals() { set_time("a Wednesday", 12); }

    /// Sets the clock to Wednesday, 6 January 2027, plus these hours in UTC. The text only tells readers when that is.
    void set_time(const char*, double hours)
    {
        // Fractions of an hour are allowed: 24 - 1.0 / HOUR is 23:59:59 on Wednesday, and 24 is
        // the start of Thursday.
        constexpr std::int64_t WEDNESDAY = 20'824;
        back_end.clock.set_unix_milliseconds(std::int64_t((double(WEDNESDAY) * 24 + hours) * HOUR * 1000));
    }
    // The defaults describe a match that counts. Each call takes a new number as the id, so that
    // no two matches of a test look like the same one.
    void finish_match(const char* left_because = "", int turns = 20)
    {
        const MatchFacts match{.id = std::to_string(++number),
            .players = {{.user_id = zoe.user_id, .seat = 0, .place = 1, .turns = turns, .left_because = left_because}}};
        back_end.part<Missions>().ended(match);
    }
    /// Returns "" if the reward was paid, or the reason why not.
    std::string claim(Client& device, const char* mission)
    {
        const Json answer = device.call("rpc_economy_claim_mission", {{"mission_id", mission}});
        return bool_in(answer, "replayed") ? "replayed" : text_in(answer, "error");
    }
    Json claimed() { return zoe.call("rpc_economy_state")["economy"]["missionsClaimed"]; }
    std::int64_t coins() { return back_end.part<Economy>().purse(zoe.user_id).coins - 100; }

    Client zoe{*this, "the device of Zoe"};
    int number = 0;
};

}

TEST(Missions, ArePaidOncePerPeriodIfEnoughWasPlayed)
{
    Goals g;
    Client tablet(g, "the device of Zoe");
    EXPECT_EQ(g.claim(g.zoe, "daily_play"), "not_eligible");
    g.finish_match("left");
    EXPECT_EQ(g.claim(g.zoe, "daily_play"), "not_eligible") << "Zoe left the match";
    g.finish_match("", 3);
    EXPECT_EQ(g.claim(g.zoe, "daily_play"), "not_eligible") << "the other players left at the beginning";
    g.finish_match();
    EXPECT_EQ(g.claim(g.zoe, "daily_play"), "");
    EXPECT_EQ(g.claim(tablet, "daily_play"), "replayed");
    EXPECT_EQ(g.claim(g.zoe, "weekly_play"), "not_eligible") << "five matches are needed";
    EXPECT_EQ(g.claim(g.zoe, "weekly_distance"), "not_eligible") << "a match counts for at most 800 cells";
    EXPECT_EQ(g.claim(g.zoe, "first_match"), "");
    EXPECT_EQ(g.claim(g.zoe, "daily_computer"), "") << "the back end doesn't see these matches";
    // An id with spaces is refused for its form, while "nothing" is well formed but names no
    // mission.
    EXPECT_EQ(g.claim(g.zoe, "no such mission"), "invalid_mission_id");
    EXPECT_EQ(g.claim(g.zoe, "nothing"), "unknown_mission");
    EXPECT_EQ(g.coins(), 8 + 20 + 6);
    // The list is sorted by name, not by the order of the claims.
    EXPECT_EQ(g.claimed(), Json({"daily_computer", "daily_play", "first_match"}));
    EXPECT_TRUE(g.back_end.part<Economy>().owns(g.zoe.user_id, "die_noyer"));

    g.set_time("Thursday", 24);
    EXPECT_EQ(g.claimed(), Json({"first_match"}));
    g.finish_match();
    EXPECT_EQ(g.claim(g.zoe, "daily_play"), "");
    EXPECT_EQ(g.claim(g.zoe, "weekly_distance"), "") << "two matches this week are enough";
    EXPECT_EQ(g.claim(g.zoe, "first_match"), "replayed");
    // Monday starts a new week, so the two matches of the previous one no longer help and a single
    // match is too little again.
    g.set_time("Monday", 5 * 24);
    g.finish_match();
    EXPECT_EQ(g.claim(g.zoe, "weekly_distance"), "not_eligible");
}

TEST(Missions, AClaimRepeatedAfterMidnightIsPaidOnce)
{
    Goals g;
    g.finish_match();
    g.set_time("a second before midnight", 24 - 1.0 / HOUR);
    EXPECT_EQ(g.claim(g.zoe, "daily_computer"), "");
    EXPECT_EQ(g.claim(g.zoe, "daily_play"), "");
    g.back_end.step(2);
    EXPECT_EQ(g.claimed(), Json::array()) << "a new day has begun";
    // Just after midnight, a claim is still taken for a repetition of yesterday's. Otherwise
    // daily_computer, which needs no match, would be paid twice and the coins would exceed 14.
    for (const char* mission : {"daily_computer", "daily_play"})
        EXPECT_EQ(g.claim(g.zoe, mission), "replayed") << mission;
    EXPECT_EQ(g.coins(), 14);
    g.back_end.step(300);
    EXPECT_EQ(g.claim(g.zoe, "daily_computer"), "") << "a new day's mission";
}

TEST(Missions, TheDayStartsAtThePlayersMidnight)
{
    Goals g;
    const auto& days = g.back_end.part<PlayerDays>();
    constexpr int PARIS = 60, MONTREAL = -5 * 60, TOKYO = 9 * 60;
    const auto sign_in = [&](int zone) {
        g.call("sign_in_device", {{"device", "the device of Zoe"}, {"zone", zone}});
        EXPECT_EQ(g.status, 200);
    };
    // Returns the player's day relative to Wednesday. In Paris, 23.5 hours UTC is 0:30 on
    // Thursday, which gives 1.
    const auto day_at = [&](double hours) {
        g.set_time("", hours);
        return days.today(g.zoe.user_id) - 20'824;
    };
    EXPECT_EQ(day_at(23.5), 0) << "UTC is used if the time zone is unknown";
    sign_in(PARIS);
    EXPECT_EQ(day_at(23.5), 1) << "the first known zone applies immediately";
    EXPECT_EQ(day_at(24 + 22.5), 1);
    EXPECT_EQ(day_at(24 + 23.5), 2) << "it is midnight in Paris";

    sign_in(MONTREAL); // at half past midnight; the new zone applies from the next day on
    EXPECT_EQ(day_at(48 + 22.5), 2);
    // This is 0:30 on day 3 in Paris but 18:30 on day 2 in Montreal, so the new zone is now in
    // use.
    EXPECT_EQ(day_at(48 + 23.5), 2) << "no day is repeated, and none begins too early";
    EXPECT_EQ(day_at(72 + 5.5), 3);

    sign_in(TOKYO);
    EXPECT_EQ(day_at(72 + 15.5), 3) << "it is midnight in Tokyo, but the player has already had this day";
    EXPECT_EQ(day_at(96 + 5.5), 4);
    // It is 0:30 on day 5 in Tokyo and still day 4 in Montreal: the change to Tokyo took effect
    // when day 4 began.
    EXPECT_EQ(day_at(96 + 15.5), 5);
    g.call("sign_in_device", {{"device", "the device of Zoe"}, {"zone", 100'000}});
    EXPECT_EQ(g.status, 400);
}

TEST(Missions, AreResetDailyEvenAfterAWrongClock)
{
    Goals g;
    g.set_time("next year", 400 * 24);
    g.call("sign_in_device", {{"device", "the device of Zoe"}, {"zone", 60}});
    // The day has to follow the clock back, although the player was already seen 400 days later.
    for (const int day : {0, 1, 2}) {
        g.set_time("", day * 24 + 12);
        EXPECT_EQ(g.back_end.part<PlayerDays>().today(g.zoe.user_id), 20'824 + day);
    }
}

TEST(Missions, ChangingTheTimeZoneGivesNoExtraDays)
{
    Goals g;
    auto& days = g.back_end.part<PlayerDays>();
    std::set<std::int64_t> dates;
    std::int64_t last = 0;
    for (int hour = 0; hour < 30 * 24; hour++) {
        g.set_time("", hour);
        // Jumps to another zone every hour, between -12 and +14 hours: -12, -4, 4, 12, -7 and so
        // on. The day must never go back, and 30 days may give at most one extra date. The lower
        // bound of 20 shows that days still pass.
        days.note_zone(g.zoe.user_id, (hour * 7919 % 27 - 12) * 60);
        EXPECT_GE(days.today(g.zoe.user_id), last);
        dates.insert(last = days.today(g.zoe.user_id));
    }
    EXPECT_LE(dates.size(), 31u);
    EXPECT_GE(dates.size(), 20u);
}

// A week starts on Monday and belongs to the year that contains its Thursday. So 29 December 2025
// (20,451) is already in 2026-W01, while 1 to 3 January 2027 (20,819 to 20,821) are still in
// 2026-W53.
TEST(Missions, WeeksFollowTheCalendar)
{
    // Days since 1 January 1970
    for (const auto& [day, week] : {std::pair(16'800, "2015-W53"), {20'451, "2026-W01"}, {20'818, "2026-W53"},
             {20'819, "2026-W53"}, {20'821, "2026-W53"}, {20'822, "2027-W01"}})
        EXPECT_EQ(period_key(MissionDefinition::WEEKLY, day, "season"), week);
    EXPECT_EQ(period_key(MissionDefinition::DAILY, 20'824, "season"), "2027-01-06");
}
