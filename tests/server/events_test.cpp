/*
 * Follows timed events from the first match to the final prizes, mostly with Zoe winning against
 * Max. A finished match is handed to Winnings and adds to the players' points in its event. Points
 * open tiers, which players claim themselves, and after the end the ranks bring grants. Events
 * come from a built-in plan, from the configuration or from another module, and are read through
 * the same calls. Many checks depend on exact times, counted from a Friday morning in UTC.
 */
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "game/shared/goods/event_plan.h"
#include "server/configuration/configuration.h"
#include "server/economy/winnings.h"
#include "server/events/event_source.h"
#include "server/events/events.h"
#include "server/live/live_figures.h"
#include "server/matches/match_ends.h"
#include "tests/server/client.h"

// In seconds, like the steps and the times of events. The clock and the matches use milliseconds,
// hence the factors of 1000 below.
static constexpr std::int64_t HOUR = 3600, DAY = 24 * HOUR;

namespace {

/// Friday morning, with two players who take part in the weekend cup.
struct Fair : Direct {
    explicit Fair(ServerSettings settings = {}) : Direct(std::move(settings))
    {
        // With the step of one second, the tests begin at 08:00:01, and the later steps to the end
        // of the cup count from there.
        back_end.clock.set_unix_milliseconds((FRIDAY + 8 * HOUR) * 1000);
        back_end.step(1);
    }
    /// Records a match that Zoe wins, and returns the points that she gets.
    int play(const std::string& event_id = CUP, int turns = 20, bool is_alone = false)
    {
        MatchFacts match{.id = std::to_string(++_played), .mode = "quick", .event_id = event_id};
        // The match began ten minutes ago. This time decides whether it counts for an event, even
        // if it is recorded after the end.
        match.began_at_ms = back_end.clock.unix_milliseconds() - 600'000;
        match.players = {{.user_id = zoe.user_id, .seat = 0, .place = 1, .turns = turns},
            {.user_id = max.user_id, .seat = 2, .is_computer = is_alone, .place = 2, .turns = 20}};
        // The score is a sum over matches, so the difference gives the points of this one.
        const int before = points(zoe, event_id);
        static_cast<MatchExtra&>(back_end.part<Winnings>()).ended(match);
        message = dictionary_in(dictionary_in(zoe.event, "body"), "content");
        return points(zoe, event_id) - before;
    }
    int points(const Client& player, const std::string& event_id = CUP)
    {
        return back_end.part<EventScores>().score_of(player.user_id, event_id).points;
    }
    Json claim(const std::string& tier_id, const std::string& event_id = CUP)
    {
        return zoe.call("rpc_economy_claim_event", {{"event_id", event_id}, {"tier_id", tier_id}});
    }
    Json event(const std::string& id)
    {
        const Json list = zoe.call("rpc_events_list");
        for (const Json& event : list_in(list, "events"))
            if (text_in(event, "id") == id)
                return event;
        return nullptr;
    }

    // Midnight in UTC, so adding hours gives the time of day.
    static constexpr std::int64_t FRIDAY = 1'799'366'400; // 8 January 2027
    static constexpr char CUP[] = "weekend_cup_20270108", SNOW[] = "first_snow_20270104";
    Client zoe{*this, "the device of Zoe"}, max{*this, "the device of Max"};
    Json message; ///< the message to Zoe about the last match

private:
    int _played = 0;
};

}

TEST(Events, AnEventIsAlwaysRunningOrUpcoming)
{
    // The Monday that is in the id of SNOW. From here, the loop looks at one second of every hour
    // for a year.
    const std::int64_t season = Fair::FRIDAY - 4 * DAY;
    std::map<std::string, std::int64_t> ends;
    std::set<std::string> arenas;
    for (std::int64_t now = season; now < season + 365 * DAY; now += HOUR) {
        const auto running = planned_events(now, now + 1);
        // The projection turns cups into "cup" and other events into an empty text, so this counts
        // the festivals. A cup may run at the same time.
        ASSERT_EQ(std::ranges::count(
                      running, "", [](const PlannedEvent& event) { return event.plan->starts_in_week ? "cup" : ""; }),
            1)
            << "exactly one festival is running at any time";
        for (const PlannedEvent& event : running) {
            EXPECT_TRUE(now >= event.starts_at && now <= event.ends_at) << event.id();
            // emplace() keeps the end that was first seen for an id, so the next check fails if an
            // event changes its end while it runs.
            const auto [entry, is_new] = ends.emplace(event.id(), event.ends_at);
            EXPECT_EQ(entry->second, event.ends_at) << event.id();
            EXPECT_FALSE(event.arena.empty());
            arenas.insert(event.arena);
        }
    }
    // 52 weekly cups and 18 festivals, each once in the map however many hours it ran.
    EXPECT_EQ(ends.size(), 52u + 18u);
    EXPECT_EQ(arenas.size(), 5u) << "the arenas alternate";
    EXPECT_EQ(ends.at(Fair::CUP), Fair::FRIDAY + 2 * DAY + 18 * HOUR);
}

TEST(Events, CountThreeMatchesADayAgainstPeople)
{
    Fair fair;
    // A computer holds Max's seat, which leaves one human. The limit in the message is the number
    // of humans required.
    EXPECT_EQ(fair.play(Fair::CUP, 20, true), 0);
    EXPECT_EQ(fair.message["eventSkipped"], "too_few_humans");
    EXPECT_EQ(fair.message["eventSkippedLimit"], 2);
    EXPECT_EQ(fair.play(Fair::CUP, 3), 0) << "Zoe has played too few turns";
    EXPECT_EQ(fair.message["eventSkipped"], "hardly_played");
    EXPECT_EQ(fair.message["eventSkippedLimit"], 15);
    EXPECT_EQ(fair.play(), 3);
    EXPECT_EQ(fair.message["eventPoints"], 3);
    EXPECT_EQ(fair.message["eventSkipped"], "");
    EXPECT_EQ(fair.message["economy"]["events"][Fair::CUP]["score"], 3);
    EXPECT_EQ(fair.points(fair.max), 2) << "Max has played one match that counts";
    // Together with the win above, these fill the three matches of the day. The two skipped
    // matches haven't used up any of them.
    EXPECT_EQ(fair.play() + fair.play(), 6);
    EXPECT_EQ(fair.play(), 0);
    EXPECT_EQ(fair.message["eventSkipped"], "daily_cap");
    EXPECT_EQ(fair.message["eventSkippedLimit"], 3);
    EXPECT_EQ(fair.play(Fair::SNOW), 3) << "each event has its own limit";
    // It is Saturday now: the cup is still running, and the daily count starts again.
    fair.back_end.step(double(DAY));
    EXPECT_EQ(fair.play(), 3);
    // For an unknown event, the message has no points at all, whereas a skipped match gives its
    // reason.
    EXPECT_EQ(fair.play("nothing"), 0);
    EXPECT_FALSE(fair.message.contains("eventPoints"));
    EXPECT_EQ(fair.back_end.part<LiveFigures>().participants[Fair::CUP], 2);
    fair.max.call("delete_account");
    EXPECT_EQ(fair.back_end.part<LiveFigures>().participants[Fair::CUP], 1);
}

TEST(Events, PayEachReachedTierOnce)
{
    Fair fair;
    EXPECT_EQ(fair.claim("3")["error"], "not_reached");
    fair.play();
    // One win brings 3 points, just enough for this tier. A second claim is answered as a replay
    // and not as an error, so a client can repeat the call after a lost reply.
    const Json claimed = fair.claim("3");
    EXPECT_EQ(claimed["coins"], 15);
    EXPECT_EQ(claimed["replayed"], false);
    EXPECT_EQ(claimed["economy"]["events"][Fair::CUP]["claimed"], Json({"3"}));
    EXPECT_EQ(fair.claim("3")["replayed"], true);
    EXPECT_EQ(fair.claim("6")["error"], "not_reached");
    EXPECT_EQ(fair.claim("7")["error"], "unknown_tier");
    EXPECT_EQ(fair.claim("3", "nothing")["error"], "unknown_event");

    // An item is only won once. In the next such event, it counts as already claimed.
    fair.play(Fair::SNOW), fair.play(Fair::SNOW), fair.play(Fair::SNOW);
    EXPECT_EQ(fair.claim("Flocon", Fair::SNOW)["replayed"], false);
    EXPECT_TRUE(fair.back_end.part<Economy>().owns(fair.zoe.user_id, "id_badge_flocon"));
    const auto later = planned_events(Fair::FRIDAY + 30 * DAY, Fair::FRIDAY + 365 * DAY);
    const auto next = std::ranges::find(later, "first_snow", [](const PlannedEvent& event) { return event.plan->id; });
    // The clock stands at 08:00 and not at midnight, so this lands one day and eight hours after
    // the start of the next event.
    fair.back_end.step(double(next->starts_at + DAY - Fair::FRIDAY));
    const Json state = fair.zoe.call("rpc_economy_state");
    // Zoe has no points in this event, but she owns the badge, so its tier is shown as claimed.
    EXPECT_EQ(state["economy"]["events"][next->id()]["claimed"], Json({"Flocon"}));
    EXPECT_EQ(fair.claim("Flocon", next->id())["replayed"], true);
}

/// An operator's typing errors in a custom event.
TEST(Events, RetryFailedPayments)
{
    const FreshUserFolder fresh;
    // Writes a configuration with one event, which has long been running and ends when Saturday
    // begins. Its two item ids are parameters, so that a test can write wrong ones first and
    // correct them later.
    const auto plan = [](const char* badge, const char* prize) {
        const Json reward{{"tier_id", "badge"}, {"points_required", 3}, {"kind", "COSMETIC"}, {"item_id", badge}};
        const Json first{{"rank_from", 1}, {"reward", {{"item_id", prize}}}};
        const Json fair{{"starts_at", 1}, {"ends_at", Fair::FRIDAY + DAY}, {"points_per_win", 3}, {"rewards", {reward}},
            {"rank_rewards", {first}}};
        user_folder().write_json("configuration.json", {{"events", {{"fair", fair}}}});
    };
    plan("id_badge_flocn", "id_badge_organiser");
    Fair fair({.folder = user_folder().path_of("")});
    EXPECT_EQ(fair.play("fair"), 3);
    std::string log;
    {
        // Both errors are expected and read from the log. The claim fails at once, and the step of
        // a day passes the end of the event, where the prize for the first rank fails too.
        const LogCapture capture([&](LogLevel, const std::string& text) { log += text; });
        EXPECT_EQ(fair.claim("badge", "fair")["message"], "server_error");
        fair.back_end.step(DAY);
    }
    EXPECT_NE(log.find("id_badge_flocn"), std::string::npos);
    EXPECT_NE(log.find("id_badge_organiser"), std::string::npos);
    plan("id_badge_flocon", "id_badge_organizer");
    // The server keeps running while its file changes. Within these 120 seconds, it has to read
    // the new ids and try the prize again.
    fair.back_end.step(120);
    // The failed attempt must not have marked the tier as claimed, so this is a first claim and
    // not a replay.
    EXPECT_EQ(fair.claim("badge", "fair")["replayed"], false);
    EXPECT_TRUE(fair.back_end.part<Economy>().owns(fair.zoe.user_id, "id_badge_flocon"));
    const Json grants = fair.zoe.call("rpc_economy_state")["grants"];
    ASSERT_EQ(grants.size(), 1u);
    EXPECT_EQ(grants[0]["reward"]["itemId"], "id_badge_organizer");
}

TEST(Events, RewardTheTopRanksAtTheEnd)
{
    Fair fair;
    fair.play();
    // A win brings 3 points and a defeat 1, so Zoe leads. The limit cuts Max from the entries, but
    // his own rank comes separately.
    const Json board = fair.max.call("rpc_event_leaderboard", {{"event_id", Fair::CUP}, {"limit", 1}});
    EXPECT_EQ(board["entries"].size(), 1u);
    EXPECT_EQ(board["entries"][0]["userId"], fair.zoe.user_id);
    EXPECT_EQ(board["me"]["rank"], 2);
    EXPECT_EQ(board["me"]["score"], 1);
    const Json next = fair.max.call("rpc_event_leaderboard", {{"event_id", "weekend_cup_20270115"}});
    EXPECT_EQ(next["entries"], Json::array()) << "no match has been played yet";
    fair.back_end.step(2. * DAY + 10 * HOUR); // Sunday at 18:00
    EXPECT_EQ(fair.play(), 3) << "a match that began in time still counts";
    // Matches that began in time are still accepted, but no new one can be started for the event.
    EXPECT_EQ(fair.zoe.call("rpc_find_or_create_quick_match", {{"size", 2}, {"eventId", Fair::CUP}})["error"],
        "event_unavailable");
    // The prizes come about an hour after the end, so matches that are still running can be
    // finished first.
    fair.back_end.step(HOUR + 60);
    const Json grants = fair.max.call("rpc_economy_state")["grants"];
    ASSERT_EQ(grants.size(), 1u);
    EXPECT_EQ(grants[0]["title"], "Coupe du week-end");
    EXPECT_EQ(grants[0]["reward"]["gems"], 20);
    EXPECT_EQ(fair.zoe.call("rpc_economy_state")["grants"][0]["reward"]["gems"], 30);
    // Another day must not bring the same prizes again.
    fair.back_end.step(DAY);
    EXPECT_EQ(fair.max.call("rpc_economy_state")["grants"].size(), 1u);
    EXPECT_EQ(fair.claim("3")["coins"], 15) << "rewards can still be claimed after the event";
    EXPECT_TRUE(fair.event(Fair::CUP).is_object()) << "the event is still shown";
    fair.back_end.step(30. * DAY);
    EXPECT_TRUE(fair.event(Fair::CUP).is_null());
}

TEST(Events, RewardRanksOnceAllMatchesAreStored)
{
    Fair fair;
    fair.play();
    // Built by hand because play() lets Zoe win. This win takes Max from 1 point to 4, past Zoe's
    // 3, so his prize shows whether it was counted.
    MatchFacts last{.id = "last", .mode = "quick", .event_id = Fair::CUP};
    last.began_at_ms = fair.back_end.clock.unix_milliseconds();
    last.players = {{.user_id = fair.max.user_id, .place = 1, .turns = 20},
        {.user_id = fair.zoe.user_id, .place = 2, .left_because = "left"}};
    fair.back_end.step(2. * DAY + 11 * HOUR + 56); // four seconds before the prizes are given
    fair.back_end.database.run("PRAGMA query_only = 1"); // has the same effect as a full disk
    // The match can't be written now and is stored one second after the prizes are due. They have
    // to wait for it, or Zoe would get the first prize.
    fair.back_end.part<MatchEnds>().take(last);
    fair.back_end.database.run("PRAGMA query_only = 0"); // the match is stored five seconds later
    fair.back_end.step(120);
    EXPECT_EQ(fair.max.call("rpc_economy_state")["grants"][0]["reward"]["gems"], 30);
}

TEST(Events, RewardTheFinalRanksEvenIfTheClockWasAhead)
{
    Fair fair;
    const auto set_clock = [&](std::int64_t days) {
        Clock& clock = fair.back_end.clock;
        clock.set_unix_milliseconds(clock.unix_milliseconds() + days * DAY * 1000);
        fair.back_end.step(60);
    };
    fair.play();
    // A week ahead, the cup is over with Zoe in first place. Back again, it is still running.
    set_clock(7);
    set_clock(-7);
    // Puts Max ahead with 100 points against Zoe's 3. Prizes based on the ranks from the time
    // ahead would be the other way round.
    fair.back_end.database.run("UPDATE event_scores SET points = 100 WHERE user_id = $1", fair.max.user_id);
    fair.back_end.step(3. * DAY);
    EXPECT_EQ(fair.zoe.call("rpc_economy_state")["grants"][0]["reward"]["gems"], 20);
    EXPECT_EQ(fair.max.call("rpc_economy_state")["grants"][0]["reward"]["gems"], 30);
}

TEST(Events, KeepShowingPointsInLongEvents)
{
    const FreshUserFolder fresh;
    const Json summer{{"starts_at", Fair::FRIDAY}, {"ends_at", Fair::FRIDAY + 100 * DAY}, {"points_per_win", 3}};
    user_folder().write_json("configuration.json", {{"events", {{"summer", summer}}}});
    Fair fair({.folder = user_folder().path_of("")});
    EXPECT_EQ(fair.play("summer"), 3);
    // The event has ten days left. Its score must still be in the reply although the match was 90
    // days ago.
    fair.back_end.clock.set_unix_milliseconds((Fair::FRIDAY + 90 * DAY) * 1000);
    EXPECT_EQ(fair.zoe.call("rpc_economy_state")["economy"]["events"]["summer"]["score"], 3);
}

TEST(Events, AGiftToAllIsShownAsClaimedWithoutAnyMatch)
{
    const FreshUserFolder fresh;
    // No points are required, so the tier is open from the start. The claim has to appear in the
    // state even though Zoe has no score.
    const Json gift{{"tier_id", "gift"}, {"points_required", 0}, {"kind", "COINS"}, {"amount", 5}};
    const Json party{{"starts_at", Fair::FRIDAY}, {"ends_at", Fair::FRIDAY + DAY}, {"rewards", {gift}}};
    user_folder().write_json("configuration.json", {{"events", {{"party", party}}}});
    Fair fair({.folder = user_folder().path_of("")});
    EXPECT_EQ(fair.claim("gift", "party")["coins"], 5);
    EXPECT_EQ(fair.zoe.call("rpc_economy_state")["economy"]["events"]["party"]["claimed"], Json({"gift"}));
}

TEST(Events, AreListedFromTheLatest)
{
    Fair fair;
    // It is Friday again, 22 January, and the cup of that day is running. Those of the 15th and
    // the 8th are over, and the one of the 29th is still to come.
    fair.back_end.step(14. * DAY);
    std::vector<std::string> cups;
    const Json list = fair.zoe.call("rpc_events_list");
    for (const Json& event : list_in(list, "events"))
        if (event["plan"] == "weekend_cup")
            cups.push_back(text_in(event, "id"));
    EXPECT_EQ(cups,
        (std::vector<std::string>{
            "weekend_cup_20270122", "weekend_cup_20270115", "weekend_cup_20270108", "weekend_cup_20270129"}))
        << "running events first, then past and future ones";
}

TEST(Events, MatchesFollowTheRulesOfTheirEvent)
{
    Fair fair;
    const auto look = [&](const Json& wish) {
        return text_in(fair.zoe.call("rpc_find_or_create_quick_match", wish), "error");
    };
    EXPECT_EQ(look({{"size", 4}, {"eventId", Fair::CUP}}), "event_unavailable") << "this event is for two players";
    EXPECT_EQ(look({{"size", 2}, {"eventId", Fair::CUP}}), "");
    fair.back_end.part<Configuration>().switch_off("events", "Bientôt");
    EXPECT_EQ(look({{"size", 2}, {"eventId", Fair::CUP}}), "feature_disabled");
    EXPECT_EQ(look({{"size", 2}}), "");
}

TEST(Events, IncludeEventsOfOtherModules)
{
    // Acts as another module with one event for a single member. An empty optional means that the
    // event isn't known here, while false means that it is known but hidden from this player.
    struct Tournaments : EventSource {
        std::vector<Json> events_for(const std::string& user_id) override
        {
            return user_id == member ? std::vector<Json>{{{"id", "cup"}}} : std::vector<Json>();
        }
        std::optional<bool> may_read(const std::string& event_id, const std::string& user_id) override
        {
            return event_id == "cup" ? std::optional(user_id == member) : std::nullopt;
        }
        std::optional<EventScoring> scoring_of(const std::string& event_id) override
        {
            return event_id == "cup" ? std::optional(EventScoring{"cup", 1, Fair::FRIDAY + DAY, 5, 2}) : std::nullopt;
        }
        std::string member;
    } tournaments;
    // Declared after tournaments and therefore destroyed first, so the back end can't outlive the
    // object that it calls.
    Fair fair;
    fair.back_end.provide<EventSource>(tournaments);
    tournaments.member = fair.zoe.user_id;
    EXPECT_TRUE(fair.event("cup").is_object());
    EXPECT_EQ(fair.play("cup"), 5);
    EXPECT_EQ(fair.zoe.call("rpc_event_leaderboard", {{"event_id", "cup"}})["entries"].size(), 2u);
    // Max has a place in the list that Zoe sees, but he isn't the member, so for him the event
    // doesn't exist.
    EXPECT_EQ(fair.max.call("rpc_event_leaderboard", {{"event_id", "cup"}})["error"], "unknown_event");
}
