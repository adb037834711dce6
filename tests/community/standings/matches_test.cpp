/*
 * Runs the match history and match details screens against the fake back end and reads the texts
 * they show. Each test sets answers, opens a scene, and steps the tree far enough for the delayed
 * replies to arrive. In between, it swaps answers or emits the signals for a new player or a
 * restored connection, to see what the screens keep, reload or drop. The answers are looked up
 * when a reply is due, so they must be in place by then.
 */
#include "game/community/standings/matches/match_details_screen.h"
#include "game/community/standings/matches/match_history_screen.h"
#include "game/community/standings/matches/match_row.h"
#include "game/interface/widgets/kit/list_row.h"
#include "tests/community/standings/records.h"

static Json _entry(int number)
{
    // The empty opponent name must not appear: the row is expected to read only "Zoé" below the
    // game mode.
    return {{"matchId", fmt::format("m{}", number)}, {"gameMode", "quick"}, {"result", "WIN"}, {"endedAtMs", 1},
        {"opponentNames", {"", "Zoé"}}};
}

TEST_F(Records, OfMatchesAreLoadedInPagesAndSurviveAnError)
{
    back_end.answers["rpc_match_history"] = [](const Json& with) {
        // A request without a cursor gets the first page, whose cursor "next" leads to the second.
        // That one has an empty cursor, which ends the list.
        const bool is_first = text_in(with, "cursor").empty();
        return Json{{"ok", true}, {"entries", {_entry(is_first ? 1 : 2)}}, {"cursor", is_first ? "next" : ""}};
    };
    const auto rows = [this] { return tree.current_scene()->all<MatchRow>().size(); };
    // The row is looked up again on each call, so no reference to it is kept while the screen
    // changes.
    const auto more = [this]() -> DashedRow& { return *tree.current_scene()->all<DashedRow>().at(0); };
    go(MatchHistoryScreen::SCENE);
    step(30);
    EXPECT_EQ(rows(), 1u);
    EXPECT_TRUE(sees("Partie rapide\nZoé\n"));

    // Keeps the working answer for later while the back end reports an error.
    const auto answer = std::exchange(
        back_end.answers["rpc_match_history"], [](const Json&) { return Json{{"ok", false}, {"error", "busy"}}; });
    more().press();
    // This press comes while the page is still loading and must not start another request: one
    // call for the first page and one for this make 2.
    more().press();
    step(40);
    EXPECT_EQ(back_end.times("rpc_match_history"), 2) << "one page is loaded at a time";
    EXPECT_TRUE(sees("Historique indisponible pour le moment."));
    back_end.answers["rpc_match_history"] = answer;
    // Pressing again after the error retries the same page, and the rows already loaded stay.
    more().press();
    step(40);
    EXPECT_EQ(rows(), 2u);
    EXPECT_FALSE(more().is_visible());
    EXPECT_FALSE(sees("indisponible"));

    // Another player sees none of these matches.
    back_end.me = "max";
    back_end.has_only_device = true;
    back_end.player_changed.emit();
    step(2);
    EXPECT_EQ(rows(), 0u);
    EXPECT_TRUE(sees("Un compte est requis"));
}

TEST_F(Records, OfMatchesKeepTheirStatisticsAfterReconnecting)
{
    back_end.answers["rpc_match_history"] = [](const Json&) { return Json{{"ok", true}, {"entries", {_entry(1)}}}; };
    back_end.answers["rpc_player_stats"] = [](const Json&) {
        return Json{{"ok", true}, {"stats", {{"gamesPlayed", 5}, {"wins", 2}}}};
    };
    go(MatchHistoryScreen::SCENE);
    step(40);
    ASSERT_TRUE(sees("5 parties\n")) << seen();
    // A restored connection may reload the screen, but the statistics must still be there
    // afterwards.
    back_end.socket_connected.emit();
    step(40);
    EXPECT_TRUE(sees("5 parties\n")) << seen();
}

TEST_F(Records, AreForgottenWhenThePlayerSignsOut)
{
    back_end.answers["rpc_player_stats"] = [](const Json&) {
        return Json{{"ok", true}, {"stats", {{"gamesPlayed", 5}, {"wins", 2}}}};
    };
    auto& stats = service<PlayerStatsManager>();
    const std::string player = back_end.me;
    // The first round signs out after the reply has arrived, the second while the request is still
    // running.
    for (const bool has_reply : {true, false}) {
        back_end.me = player;
        stats.refresh_async();
        step(has_reply ? 60 : 1);
        EXPECT_EQ(stats.get_my_stats().has_value(), has_reply);
        back_end.me.clear();
        back_end.player_changed.emit();
        // Long enough for the pending reply to arrive, so figures stored too late would be
        // noticed.
        step(60);
        EXPECT_FALSE(stats.get_my_stats()) << (has_reply ? "" : "the reply is for the player who has left");
    }
}

TEST_F(Records, OfOneMatchAreFoundOnALaterPage)
{
    const auto player = [](const char* id, const char* name, int place, const char* result) {
        return Json{{"userId", id}, {"displayName", name}, {"placement", place}, {"seat", place}, {"result", result}};
    };
    // Max has placement 0, which is shown as a dash and listed after the third place. The last
    // player has no user id and no result.
    const Json match{{"matchId", "m"}, {"gameMode", "ranked"}, {"durationMs", 60'000}, {"winnerId", "me"},
        {"players",
            {player("me", "Moi", 1, "WIN"), player("zoe", "Zoé", 2, "LOSS"), player("max", "Max", 0, "ABANDONED"),
                Json{{"displayName", "Ordinateur"}, {"placement", 3}}}}};
    int page = 0;
    back_end.answers["rpc_match_details"] = [&](const Json&) {
        // The first two replies don't contain the match but carry a cursor, so the screen has to
        // continue its search. The third one has it.
        if (++page < 3)
            return Json{{"ok", false}, {"error", "not_found"}, {"cursor", std::to_string(page)}};
        return Json{{"ok", true}, {"match", match}};
    };
    turn_to({390, 844});
    MatchDetailsScreen::pending_match_id = "m";
    go(MatchDetailsScreen::SCENE);
    step(90);
    EXPECT_EQ(page, 3);
    for (const char* text : {"VICTOIRE\nClassé\n", "1er  Moi  (vous)", "Max a quitté la partie", "2e  Zoé\nDéfaite\n",
             "3e  Ordinateur", "—  Max\nAbandon\n", "CLASSEMENT (4 JOUEURS)"})
        EXPECT_TRUE(sees(text)) << text << seen();
    EXPECT_TRUE(part<Button>("RematchButton").is_shown());

    // Without answers, each call fails with status 500, which the screen reports differently from
    // a match that isn't found.
    const auto answers = std::exchange(back_end.answers, {});
    // The id is set again before each visit to the scene.
    MatchDetailsScreen::pending_match_id = "m";
    go(MatchDetailsScreen::SCENE);
    EXPECT_TRUE(sees("Détail indisponible pour le moment."));
    back_end.answers = answers;
    back_end.socket_connected.emit();
    step(40);
    EXPECT_TRUE(sees("1er  Moi  (vous)")) << "the connection is back";

    page = 0;
    MatchDetailsScreen::pending_match_id = "m";
    go(MatchDetailsScreen::SCENE);
    // The player changes while the search is running, so its result must not be shown.
    back_end.player_changed.emit();
    step(90);
    EXPECT_TRUE(sees("Cette partie n'est plus consultable.")) << "the reply is for another player";

    // Starting at -100 keeps the counter below 3 for the whole search, so only the screen's own
    // limit can end it. The difference from -100 is the number of pages requested.
    page = -100;
    MatchDetailsScreen::pending_match_id = "m";
    go(MatchDetailsScreen::SCENE);
    step(180);
    EXPECT_EQ(page, -100 + MatchDetailsScreen::MAX_LOOKUP_PAGES);
    EXPECT_TRUE(sees("Cette partie n'est plus consultable."));
    EXPECT_FALSE(part<Button>("RematchButton").is_shown());
}
