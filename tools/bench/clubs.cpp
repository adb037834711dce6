/*
 * Fills a back end of its own with 10,000 clubs, then times four calls as the owner of the last
 * one. Only that club gets 30 members; the others have just their owner. The result is the slowest
 * of the four calls.
 */
#include "server/accounts/accounts.h"
#include "server/clubs/club_weeks.h"
#include "server/host/host.h"
#include "tools/bench/bench.h"
#include <cmath>

MEASURE(club_board_ms, "slowest view of 10,000 clubs: both leaderboards, a search, the player's own club of 30")
{
    constexpr int CLUBS = 10'000, MEMBERS = 30;
    BackEnd back_end;
    open_modules(back_end);
    auto& accounts = back_end.part<Accounts>();
    auto& clubs = back_end.part<Clubs>();
    const std::int64_t week = back_end.part<ClubWeeks>().this_week();
    std::string player, club;
    back_end.calls.together([&] {
        for (int i = 0; i < CLUBS; i++) {
            player = accounts.create({"email", std::to_string(i)});
            club = clubs.create({.tag = fmt::format("{:04}", i),
                .name = fmt::format("Les Lions {}", i),
                .mode = ClubRules::MODE_OPEN,
                .owner_id = player});
            // 7919 and 2000 share no factor, so the points spread evenly: club 1 gets 1919, club 2
            // gets 1838, and each value from 0 to 1999 occurs five times.
            const int points = i * 7919 % 2000;
            back_end.database.run(
                "INSERT INTO club_weeks (club_id, week, points) VALUES ($1, $2, $3)", club, week, points);
            back_end.database.run("UPDATE clubs SET points = $1, prestige = $1 WHERE id = $2", points, club);
        }
        // `club` and `player` still hold the last club and its owner, who counts as the first
        // member.
        for (int i = 1; i < MEMBERS; i++)
            clubs.join(club, accounts.create({"email", std::to_string(CLUBS + i)}));
        return Reply();
    });
    const std::string token = text_in(accounts.open_session(player), "token");
    double slowest = 0;
    const auto ask = [&](const char* call, const Json& with) {
        bool is_answered = true;
        const double time = nanoseconds_of([&] {
            back_end.clock.advance(1); // otherwise, the call limit would be reached
            back_end.calls.take({call, with.dump(), token, "", ""},
                [&](int status, const std::string& text) { is_answered = status == 200 && text.size() > 1000; });
        });
        // NAN stays once it is here, since std::max returns its first argument when the comparison
        // is false. One refused or short answer thus spoils the whole result.
        slowest = is_answered ? std::max(slowest, time / 1e6) : NAN;
    };
    ask("rpc_club_leaderboard", {{"board", "week"}});
    ask("rpc_club_leaderboard", {{"board", "prestige"}});
    ask("rpc_club_search", {{"q", "lions 99"}, {"only_joinable", true}});
    ask("rpc_club_mine", Json::object());
    return slowest;
}
