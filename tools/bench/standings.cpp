/*
 * Fills a back end within this process with 100,000 rated players, then signs one of them in and
 * times three leaderboard calls. The result is the slowest of the three.
 */
#include "server/accounts/accounts.h"
#include "server/host/host.h"
#include "tools/bench/bench.h"
#include <cmath>

MEASURE(leaderboard_ms, "slowest view of a leaderboard of 100,000 players: the top, around a player, 100 friends")
{
    constexpr int PLAYERS = 100'000;
    BackEnd back_end;
    open_modules(back_end);
    Database& database = back_end.database;
    Json friends = Json::array();
    {
        Transaction change(database);
        for (int i = 0; i < PLAYERS; i++) {
            const std::string id = back_end.part<Accounts>().create({"email", std::to_string(i)});
            // Spreads the players evenly over the ratings 500 to 1,999, so 66 or 67 share each.
            // Player 1 gets 500 + 7,919 % 1,500 = 919.
            database.run("INSERT INTO ratings (user_id, rating) VALUES ($1, $2)", id, 500 + i * 7919LL % 1500);
            // Takes every 1,000th player, which makes 100 friends. `friends[50]` is player 50,000.
            if (i % (PLAYERS / 100) == 0)
                friends.push_back(id);
        }
        database.run(
            "INSERT INTO rating_counts (rating, players) SELECT rating, COUNT(*) FROM ratings GROUP BY rating");
        if (!change.keep())
            return NAN;
    }
    const std::string token = text_in(back_end.part<Accounts>().open_session(friends[50]), "token");
    double slowest = 0;
    const auto ask = [&](const char* call, Json with) {
        with["leaderboard_id"] = "ranked_mmr";
        bool is_answered = true;
        const double time = nanoseconds_of([&] {
            back_end.clock.advance(1); // otherwise, the call limit would be reached
            back_end.calls.take({call, with.dump(), token, "", ""},
                [&](int status, const std::string& text) { is_answered = status == 200 && text.size() > 1000; });
        });
        // A failed or very short answer gives NAN, which then stays: std::max returns its first
        // argument unless that is less than the second, and no comparison with NAN is true. So
        // `slowest` has to come first.
        slowest = is_answered ? std::max(slowest, time / 1e6) : NAN;
    };
    ask("list_leaderboard", {{"limit", 20}});
    ask("leaderboard_around", {{"user_id", friends[50]}, {"limit", 20}});
    ask("list_leaderboard", {{"owner_ids", friends}, {"limit", 100}});
    return slowest;
}
