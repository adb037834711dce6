/*
 * Checks how the standings services turn raw numbers into French text, and how long they keep a
 * player's figures. The formatting test sets the tree's clock and zone, because the words for a
 * date depend on the current local day. The caching test requests figures through the fake back
 * end, then uses finished games and a change of player to make them stale. The count of recorded
 * calls shows when a request was shared, repeated or refused.
 */
#include "game/ludo/match/game_events.h"
#include "tests/community/standings/records.h"

TEST_F(Records, DescribeResultsAndTimes)
{
    EXPECT_EQ(PlayerStatsManager::format_win_rate(57.14), "57,1 %");
    EXPECT_EQ(PlayerStatsManager::format_win_rate(-1), "—");
    EXPECT_EQ(PlayerStatsManager::format_placement(0), "—");
    EXPECT_EQ(PlayerStatsManager::format_placement(1), "1er");
    EXPECT_EQ(PlayerStatsManager::format_placement(3), "3e");
    EXPECT_EQ(MatchHistoryManager::result_label("?"), "Terminée");
    EXPECT_EQ(MatchHistoryManager::result_icon("DRAW"), "cancel");
    // Parts of a second are cut off, so 59'999 ms stays at 00:59, and minutes run past 60 instead
    // of becoming hours.
    for (const auto& [ms, text] : {std::pair(0, "—"), {59'999, "00:59"}, {60'000, "01:00"}, {4'500'000, "75:00"}})
        EXPECT_EQ(MatchHistoryManager::format_duration(ms), text);

    // In Paris, it is half past midnight on the 15th.
    constexpr std::int64_t HOUR = 3'600'000, NOW = 1'700'004'600'000;
    tree.clock().set_zone_minutes(60);
    tree.clock().set_unix_milliseconds(NOW);
    const auto& history = service<MatchHistoryManager>();
    EXPECT_EQ(history.format_when(0), "");
    EXPECT_EQ(history.format_when(NOW - HOUR / 4), "Aujourd'hui · 00:15");
    // One hour earlier is already the 14th in local time, so the calendar day decides, not the 24
    // hours passed.
    EXPECT_EQ(history.format_when(NOW - HOUR), "Hier · 23:30");
    EXPECT_EQ(history.format_when(NOW - 25 * HOUR), "13/11/2023");
    EXPECT_EQ(history.format_when(NOW + 24 * HOUR), "16/11/2023");
}

TEST_F(Records, OfThePlayerExpire)
{
    auto& stats = service<PlayerStatsManager>();
    int updates = 0;
    stats.stats_updated.connect([&] { updates++; });
    back_end.answers["rpc_player_stats"] = [](const Json&) {
        return Json{{"ok", true}, {"stats", {{"gamesPlayed", 5}, {"wins", 2}}}};
    };
    stats.refresh_async();
    const auto mine = stats.fetch_my_stats_async();
    step(40);
    ASSERT_TRUE(mine.is_done() && mine.result());
    EXPECT_EQ(mine.result()->games_played, 5);
    EXPECT_EQ(back_end.times("rpc_player_stats"), 1) << "both requests share one reply";
    auto& events = service<GameEvents>();
    events.game_over.emit({});
    // The second signal finds nothing left to drop, so the count stays at 2.
    events.game_over.emit({});
    EXPECT_FALSE(stats.get_my_stats());
    EXPECT_EQ(updates, 2) << "the figures were loaded, then dropped";

    // A player who signed in while the request was running gets their own figures.
    back_end.answers["rpc_player_stats"] = [games = 5](const Json&) mutable {
        // The first reply says 5 games and later ones 7, so a result of 7 proves that the figures
        // were requested again for max.
        return Json{{"ok", true}, {"stats", {{"gamesPlayed", std::exchange(games, 7)}}}};
    };
    const auto of_max = stats.fetch_my_stats_async();
    step(20);
    back_end.me = "max";
    back_end.player_changed.emit();
    step(45);
    ASSERT_TRUE(of_max.is_done() && of_max.result());
    EXPECT_EQ(of_max.result()->games_played, 7);
    EXPECT_EQ(back_end.times("rpc_player_stats"), 3);

    back_end.has_only_device = true;
    EXPECT_EQ(stats.fetch_stats_of_async("max").result().error, "account_required");
    EXPECT_EQ(service<MatchHistoryManager>().fetch_page_async().result().error, "account_required");
    // Both guest requests fail before they reach the back end, so the count is still 3.
    EXPECT_EQ(back_end.calls.size(), 3u);
}
