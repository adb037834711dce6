/*
 * Drives the leaderboard screen through its tabs and checks the rows and the messages that replace
 * them. The replies come from the fake back end after a delay, so a tab can be left before its
 * reply arrives. The second test goes through the reasons for having no rows: no account, no
 * entries, a failed request and no player.
 */
#include "engine/ui/widgets/scroll_view.h"
#include "game/community/standings/ranking/leaderboard_screen.h"
#include "tests/community/standings/records.h"

/// Returns a leaderboard of `count` players, each of whom has 10 points less than the one before. The player is at
/// index `own`.
static Json _standings(int count, int own)
{
    Json records = Json::array();
    // Indices start at 1, so the first score is 1990, and an `own` of 0 marks nobody as the
    // player.
    for (int i = 1; i <= count; i++)
        records.push_back({{"rank", i}, {"username", fmt::format("Player {}", i)}, {"score", 2000 - 10 * i},
            {"owner_id", i == own ? "me" : std::to_string(i)}});
    return {{"records", records}};
}

TEST_F(Records, LeaderboardsAlwaysShowTheOwnRank)
{
    back_end.answers["list_leaderboard"] = [](const Json& with) {
        // A request that names owners gets a single record, so its reply can be told from the one
        // with 20 players.
        return _standings(with.contains("owner_ids") ? 1 : 20, 12);
    };
    turn_to({390, 844});
    go(LeaderboardScreen::SCENE);
    choose("Filters", LeaderboardScreen::WORLD);
    step(40);
    EXPECT_TRUE(sees("1er  Player 1\n1\u00a0990 points")) << seen();
    auto& own = part<LeaderboardRow>("OwnPlace");
    EXPECT_TRUE(own.is_shown());
    // Player 11 has 1890 points and Player 12 has 1880, hence the 10 points.
    EXPECT_TRUE(sees("#12  Player 12\nvous\n10 points derrière Player 11\n")) << seen();
    auto& list = part<ScrollView>("ListScroll");
    list.set_offset(list.largest_offset());
    step(2);
    EXPECT_FALSE(own.is_shown()) << "the list shows the player's own row itself";

    // A late reply for one tab doesn't change another one.
    choose("Filters", LeaderboardScreen::FRIENDS);
    choose("Filters", LeaderboardScreen::WORLD);
    choose("Filters", LeaderboardScreen::GROUP);
    // The replies for the tabs left behind arrive during these steps.
    step(60);
    EXPECT_TRUE(sees("Aucun groupe")) << seen();
}

TEST_F(Records, EmptyLeaderboardsExplainWhy)
{
    back_end.has_only_device = true;
    go(LeaderboardScreen::SCENE);
    EXPECT_TRUE(sees("Compte requis"));
    back_end.answers["list_leaderboard"] = [](const Json&) { return _standings(0, 0); };
    choose("Filters", LeaderboardScreen::WORLD);
    step(40);
    EXPECT_TRUE(sees("Classement vide"));
    // With no answer set, the next request fails.
    back_end.answers.clear();
    choose("Filters", LeaderboardScreen::FRIENDS);
    // Leaving the tab and coming back makes it load again.
    choose("Filters", LeaderboardScreen::WORLD);
    step(40);
    EXPECT_TRUE(sees("Connexion requise")) << "loading failed";
    back_end.answers["list_leaderboard"] = [](const Json&) { return _standings(3, 0); };
    back_end.socket_connected.emit();
    step(40);
    EXPECT_TRUE(sees("1er  Player 1")) << "the connection is back";
    back_end.me.clear();
    choose("Filters", LeaderboardScreen::FRIENDS);
    EXPECT_TRUE(sees("Connexion requise"));
}
