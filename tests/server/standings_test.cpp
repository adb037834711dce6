/*
 * Checks what the server derives from finished matches: ratings, histories, statistics, the
 * leaderboard and the search for opponents. Most tests build a Standings, feed it results through
 * end_match, and then read the outcome through the same calls a client makes. Match ids and end
 * times come from one counter in the fixture, so the order of end_match calls decides which match
 * is the latest. The first test needs no server: it simulates many matches against points_taken
 * alone.
 */
#include "engine/base/random.h"
#include "server/matches/match_extra.h"
#include "server/standings/played_matches.h"
#include "server/standings/ranking.h"
#include "tests/server/client.h"

namespace {

struct Standings : Direct {
    Standings()
    {
        // The clients are members, so they are built before this body runs. Zoe alone gets a
        // display name; the others keep a generated one that begins with "Joue".
        for (Client* client : {&zoe, &max, &ida})
            client->open_accounts();
        zoe.call("update_account", {{"display_name", "Zoé"}});
    }
    /// Records a match that ends with these places. 0 stands for a player who has left.
    void end_match(const std::string& mode, const std::vector<std::pair<std::string, int>>& places)
    {
        // The counter is raised here and read again on the next line: the first match is match-1
        // and ends at 1001 ms, the 102nd ends at 1102 ms. Later calls thus make later matches.
        MatchFacts match{.id = fmt::format("match-{}", ++matches), .mode = mode, .began_at_ms = 1000};
        match.ended_at_ms = 1000 + matches;
        for (const auto& [id, place] : places) {
            const int seat = int(match.players.size());
            // Seats follow the order of the list. A player with place 0 is stored in the last
            // place and with a reason for leaving: in a list of three, Max with 0 gets place 3 and
            // "left".
            match.players.push_back({.user_id = id,
                .seat = seat,
                .is_computer = id.starts_with(COMPUTER_USER_ID),
                .place = place > 0 ? place : int(places.size()),
                .turns = 20,
                .left_because = place > 0 ? "" : "left"});
        }
        // Hands the facts to the extras directly, without playing a match. They are not told of a
        // beginning, just of the end.
        for (MatchExtra* extra : back_end.all<MatchExtra>())
            extra->ended(match);
    }
    // The record is seen from the side of the first player, so "theirWins" counts the victories of
    // the second.
    static Json head_to_head(Client& one, const Client& other)
    {
        return dictionary_in(one.call("rpc_head_to_head", {{"user_id", other.user_id}}), "head_to_head");
    }
    /// Returns the entries as "name rank score".
    static std::vector<std::string> board(const Json& answer)
    {
        std::vector<std::string> lines;
        // Four bytes are just enough for "Zoé", whose last letter takes two in UTF-8. The
        // generated names are cut to "Joue", so that expectations don't depend on the rest.
        for (const Json& record : answer["records"])
            lines.push_back(fmt::format(
                "{} {} {}", text_in(record, "username").substr(0, 4), int_in(record, "rank"), int_in(record, "score")));
        return lines;
    }

    int matches = 0;
    Client zoe{*this, "the device of Zoe"}, max{*this, "the device of Max"}, ida{*this, "the device of Ida"};
};

}

// Plays 40,000 simulated matches between players of known strength and compares the average
// ratings with the gaps that these strengths imply.
TEST(Standings, RateStrongerPlayersHigherAndConserveTheSum)
{
    constexpr int PLAYERS = 8;
    std::vector<int> ratings(PLAYERS, Ranking::FIRST_RATING);
    std::vector<double> sums(PLAYERS);
    // A fixed seed makes each run draw the same matches.
    Random random(7);
    for (int match = 0; match < 40'000; match++) {
        std::set<int> players;
        // The set ignores a player who is drawn twice, so the loop runs until there are 2 to 4
        // different ones.
        for (const int size = random.between(2, 4); int(players.size()) < size;)
            players.insert(random.between(0, PLAYERS - 1));
        // Each player is 1.5 times as strong as the one before.
        double all = 0;
        for (const int player : players)
            all += std::pow(1.5, player);
        // Draws the winner in proportion to strength. With players 0 and 2 the weights are 1 and
        // 2.25: a draw of 0.7 falls to player 0, a draw of 2.0 leaves 1.0 and falls to player 2.
        // Stopping at the last player keeps a rounding error from running past the end.
        double drawn = random.between(0.0, all);
        auto winner = players.begin();
        while (std::next(winner) != players.end() && (drawn -= std::pow(1.5, *winner)) > 0)
            ++winner;
        // The rating from before the match is used against each loser, so the order of the losers
        // doesn't change the points.
        const int before = ratings[std::size_t(*winner)];
        for (const int loser : players) {
            if (loser == *winner)
                continue;
            const int points = points_taken(before, ratings[std::size_t(loser)], int(players.size()));
            ASSERT_GE(points, 0);
            // The winner gains exactly what the loser gives, which is why the sum of the ratings
            // stays the same.
            ratings[std::size_t(*winner)] += points;
            ratings[std::size_t(loser)] -= points;
        }
        // Adds up the average over the whole run, as the final ratings alone would vary too much.
        for (int i = 0; i < PLAYERS; i++)
            sums[std::size_t(i)] += ratings[std::size_t(i)] / 40'000.0;
    }
    EXPECT_EQ(std::accumulate(ratings.begin(), ratings.end(), 0), PLAYERS * Ranking::FIRST_RATING);
    // A player who is 1.5 times as strong should be rated 400 * log10(1.5), about 70.4 points,
    // higher. The average may miss that by 15.
    for (int i = 1; i < PLAYERS; i++)
        EXPECT_NEAR(sums[std::size_t(i)] - sums[std::size_t(i - 1)], 400 * std::log10(1.5), 15) << i;
    EXPECT_EQ(points_taken(2000, 0, 2), 0) << "ratings never get negative";
}

// Plays a real match in which three players end differently, then checks who may read the result
// and how it enters the statistics.
TEST(Standings, StoreTheResultOfEachPlayer)
{
    Standings s;
    const Json room = s.zoe.call("rpc_create_private_match", {{"size", 4}, {"freestyle", "runner"}});
    for (Client* client : {&s.zoe, &s.max, &s.ida})
        client->join(text_in(room, "matchId"));
    s.zoe.wish(MatchOp::INTENT_START_NOW);
    // The match lasts the 60 seconds stepped here, which is the duration expected below.
    s.back_end.step(60);
    // Ida leaves by a call and Max loses his connection. The two cases are stored as ABANDONED and
    // DISCONNECTED, both with placement 0, and Zoe wins as the last one present.
    s.ida.call("leave_match", {{"match_id", s.ida.match_id}});
    s.back_end.lines.close(*s.max.line, "");
    EXPECT_TRUE(s.zoe.heard(MatchOp::GAME_OVER).is_object());

    const Json entry = s.zoe.call("rpc_match_history")["entries"][0];
    EXPECT_EQ(text_in(entry, "result"), "WIN");
    EXPECT_EQ(int_in(entry, "durationMs"), 60'000);
    EXPECT_EQ(text_in(entry, "winnerName"), "Zoé");
    const Json match = s.ida.call("rpc_match_details", {{"match_id", s.ida.match_id}})["match"];
    EXPECT_EQ(text_in(match, "freestyle"), "runner") << "the rematch is one, too";
    std::string results;
    for (const Json& player : match["players"])
        results += fmt::format("{} {}, ", text_in(player, "result"), int_in(player, "placement"));
    EXPECT_EQ(results, "WIN 1, DISCONNECTED 0, ABANDONED 0, ");
    Client stranger(s, "the device of a stranger");
    stranger.open_accounts();
    EXPECT_EQ(text_in(stranger.call("rpc_match_details", {{"match_id", s.ida.match_id}}), "error"), "not_found");

    // Ida's second match is a victory, so she has one win in two games, a rate of 50, and still
    // one abandoned match.
    s.end_match("quick", {{s.ida.user_id, 1}, {"computer-1", 2}});
    const Json figures = s.zoe.call("rpc_player_stats", {{"user_id", s.ida.user_id}})["stats"];
    EXPECT_EQ(int_in(figures, "gamesPlayed"), 2);
    EXPECT_EQ(int_in(figures, "abandons"), 1);
    EXPECT_EQ(real_in(figures, "winRate"), 50);
    EXPECT_EQ(int_in(figures["byMode"]["quick"], "wins"), 1);
    s.ida.call("rpc_set_privacy_settings", {{"stats", "FRIENDS"}});
    EXPECT_EQ(text_in(s.zoe.call("rpc_player_stats", {{"user_id", s.ida.user_id}}), "error"), "stats_private");
    EXPECT_TRUE(bool_in(s.ida.call("rpc_player_stats", {{"user_id", ""}}), "ok"))
        << "players always see their own statistics";
}

// Overfills Zoe's history and checks that a match is stored as long as one of its players still
// keeps it.
TEST(Standings, KeepTheLatestMatchesOfEachPlayer)
{
    Standings s;
    s.end_match("private", {{s.zoe.user_id, 1}, {s.max.user_id, 2}});
    s.end_match("private", {{s.zoe.user_id, 1}, {"computer-1", 2}});
    // These are match-3 to match-102, so they push the first two out of Zoe's history. Match-2 had
    // no other human player and disappears, while match-1 stays for Max.
    for (int i = 0; i < PlayedMatches::MOST_KEPT; i++)
        s.end_match("private", {{s.ida.user_id, 1}, {s.zoe.user_id, 2}});
    std::vector<std::string> ids;
    Json page;
    do {
        // The first pass sends an empty cursor, as there is no page yet. An empty cursor in a
        // reply ends the loop.
        page = s.zoe.call("rpc_match_history", {{"limit", 30}, {"cursor", text_in(page, "cursor")}});
        for (const Json& entry : page["entries"])
            ids.push_back(text_in(entry, "matchId"));
    } while (!text_in(page, "cursor").empty());
    ASSERT_EQ(int(ids.size()), PlayedMatches::MOST_KEPT);
    EXPECT_EQ(ids.front(), "match-102");
    EXPECT_EQ(ids.back(), "match-3");
    const auto count = [&] { return s.back_end.database.first<int>("SELECT COUNT(*) FROM played_matches"); };
    EXPECT_EQ(count(), PlayedMatches::MOST_KEPT + 1) << "Max's history still contains the first match";
    EXPECT_EQ(s.max.call("rpc_match_history")["entries"][0]["opponentNames"], Json({"Zoé"}));

    const Json record = Standings::head_to_head(s.zoe, s.ida);
    EXPECT_EQ(int_in(record, "theirWins"), PlayedMatches::MOST_KEPT);
    EXPECT_EQ(int_in(record, "lastPlayedAtMs"), 1102);
    EXPECT_TRUE(bool_in(record, "truncated"));
    // Zoe's victory in match-1 is gone from her own history, but it still counts when Max asks.
    EXPECT_EQ(int_in(Standings::head_to_head(s.max, s.zoe), "theirWins"), 1);

    s.zoe.call("delete_account");
    // A deleted player stays in the matches of others as an empty name.
    EXPECT_EQ(s.max.call("rpc_match_history")["entries"][0]["opponentNames"], Json({""}));
    EXPECT_EQ(count(), PlayedMatches::MOST_KEPT + 1);
    s.max.call("delete_account");
    s.ida.call("delete_account");
    EXPECT_EQ(count(), 0) << "matches are deleted with their last player";
}

// Follows three players through the leaderboard, which takes ranked matches into account and
// ignores quick ones.
TEST(Standings, RankPlayersOfRankedMatches)
{
    Standings s;
    s.end_match("quick", {{s.zoe.user_id, 1}, {s.max.user_id, 2}});
    EXPECT_EQ(Standings::board(s.zoe.call("list_leaderboard")), std::vector<std::string>());
    // A victory of the computer costs nobody points. Both players enter the board with 1000 and
    // share rank 1.
    s.end_match("ranked", {{"computer-1", 1}, {s.ida.user_id, 2}, {s.max.user_id, 0}});
    EXPECT_EQ(
        Standings::board(s.zoe.call("list_leaderboard")), (std::vector<std::string>{"Joue 1 1000", "Joue 1 1000"}));
    // Zoe takes 16 points from Max and none from the computer. Ida didn't play and keeps her 1000.
    s.end_match("ranked", {{s.zoe.user_id, 1}, {"computer-1", 2}, {s.max.user_id, 0}});
    const std::vector<std::string> all{"Zoé 1 1016", "Joue 2 1000", "Joue 3 984"};
    EXPECT_EQ(Standings::board(s.zoe.call("list_leaderboard")), all);
    // The repeated id and the unknown one add no entries, and the ranks remain those of the whole
    // board: Max is still third.
    EXPECT_EQ(Standings::board(s.zoe.call(
                  "list_leaderboard", {{"owner_ids", {s.max.user_id, s.zoe.user_id, s.max.user_id, "nobody"}}})),
        (std::vector{all[0], all[2]}));
    const auto around = [&](const Client& client, int limit) {
        return Standings::board(s.zoe.call("leaderboard_around", {{"user_id", client.user_id}, {"limit", limit}}));
    };
    // The window is shifted at both ends of the board, so that the last and the first player also
    // get two entries.
    EXPECT_EQ(around(s.max, 2), (std::vector{all[1], all[2]}));
    EXPECT_EQ(around(s.zoe, 2), (std::vector{all[0], all[1]}));
    EXPECT_EQ(around(s.ida, 3), all);

    // The others move up a rank, but the points Max lost to Zoe are not given back.
    s.zoe.call("delete_account");
    EXPECT_EQ(
        Standings::board(s.max.call("list_leaderboard")), (std::vector<std::string>{"Joue 1 1000", "Joue 2 984"}));
}

TEST(Standings, MatchPlayersOfSimilarStrength)
{
    Standings s;
    Client strong(s, "the device of a strong one");
    strong.open_accounts();
    // 200 victories drive the two ratings far apart, while Ida and Zoe both keep the first rating.
    for (int i = 0; i < 200; i++)
        s.end_match("ranked", {{strong.user_id, 1}, {s.max.user_id, 2}});
    const auto search = [](Client& client) { client.call("search_match", {{"count", 2}}); };
    const auto match_of = [](const Client& client) { return text_in(dictionary_in(client.event, "body"), "match_id"); };
    search(strong);
    search(s.max);
    // Two seconds are too short for such unequal players to be put together. Once 11 seconds have
    // passed in total, they are.
    s.back_end.step(2);
    EXPECT_EQ(match_of(strong), "");
    search(s.ida);
    search(s.zoe);
    s.back_end.step(1);
    EXPECT_EQ(match_of(s.ida), match_of(s.zoe)) << "similar ratings matter more than the waiting time";
    EXPECT_NE(match_of(s.ida), "");
    s.back_end.step(8);
    EXPECT_NE(match_of(strong), "") << "after a while, any opponent is accepted";
    EXPECT_EQ(match_of(strong), match_of(s.max));
}

TEST(Standings, AreKeptWhenAGuestSignsUpAndChangesTheDevice)
{
    Standings all;
    Client guest(all, "the first phone of Noé");
    all.end_match("quick", {{guest.user_id, 1}, {all.max.user_id, 2}});
    const Json account{{"email", "noe@example.com"}, {"password", "trois petits pions"}};
    guest.call("link_email", account);
    guest.befriend(all.max);
    guest.call("sign_out", {{"device", "the first phone of Noé"}});

    // Signs in without any of the clients, as a new device would. The same user id shows that
    // linking the address kept the guest's account.
    const Json session = all.call("sign_in_email", account);
    EXPECT_EQ(text_in(session, "user_id"), guest.user_id);
    const auto ask = [&](const char* name) { return all.call(name, {{"limit", 20}}, text_in(session, "token")); };
    EXPECT_EQ(ask("rpc_player_stats")["stats"]["gamesPlayed"], 1);
    EXPECT_EQ(ask("rpc_match_history")["entries"].size(), 1u);
    EXPECT_EQ(ask("list_friends")["friends"].size(), 1u);
    // An account starts with 100 coins, so 40 of these come from the match.
    EXPECT_EQ(ask("rpc_economy_state")["economy"]["wallet"]["coins"], 140)
        << "the starting balance and the reward for a victory";
}
