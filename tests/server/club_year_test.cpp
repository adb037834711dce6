/*
 * Lets hundreds of players found, join and leave clubs, play matches and claim chests at random
 * moments of a simulated year, then compares the books. grasp() adds up what the answers promise,
 * and the test holds these sums against the ledger, the ledger against the purses, and the clubs'
 * points against their weeks. The random numbers start from a fixed seed.
 */
#include "engine/base/random.h"
#include "tests/server/club_town.h"
#include <set>

// Simulates a year with two hundred clubs. Their members come and go, and try to claim every chest at any time.

namespace {

struct ClubYear : ClubTown {
    static constexpr int CLUBS = 200, PLAYERS = 500, WEEKS = 52;

    ClubYear()
    {
        auto& accounts = back_end.part<Accounts>();
        // Creates all accounts as one unit, before any player looks for a club. The first players
        // then found clubs until there are enough, and the others join them.
        back_end.calls.together([&] {
            for (int i = 0; i < PLAYERS; i++)
                ids.push_back(accounts.create({"email", std::to_string(i)}));
            return Reply();
        });
        for (int i = 0; i < PLAYERS; i++)
            settle(i);
    }
    Json ask(int player, const char* name, const Json& with = Json::object())
    {
        const std::string& id = ids[std::size_t(player)]; // the session may have expired after a few days
        return call(name, with, text_in(back_end.part<Accounts>().open_session(id), "token"));
    }
    /// Founds a club if there are too few, or joins an existing one.
    void settle(int player)
    {
        const auto clubs = back_end.database.all<std::string>("SELECT id FROM clubs ORDER BY id");
        if (clubs.size() < CLUBS) {
            std::string tag = "AA";
            // Writes the counter in base 26, lowest digit first: 0 gives "AAAA" and 27 gives
            // "AABB". Tags repeat after 676 clubs.
            for (int rest = founded++; tag.size() < 4; rest /= 26)
                tag += char('A' + rest % 26);
            ask(player, "rpc_club_create", {{"tag", tag}, {"name", "Les " + tag}, {"mode", "open"}});
        } else
            ask(player, "rpc_club_join", {{"group_id", clubs[std::size_t(random.between(0, CLUBS - 1))]}});
    }
    /// Plays some matches for the player's club.
    void play_for(int player)
    {
        // The player always wins, as the first in the list. The shift is never a multiple of
        // PLAYERS, so nobody plays against themselves.
        for (int i = random.between(3, 5); i > 0; i--)
            play({ids[std::size_t(player)], ids[std::size_t((player + random.between(1, PLAYERS - 1)) % PLAYERS)]});
    }
    void grasp(int player)
    {
        // Ranges from the coming week to weeks long past, so many claims must be refused.
        const std::int64_t week = back_end.part<ClubWeeks>().this_week() - random.between(-1, 3);
        const char* tier = std::array{"bronze", "silver", "gold", "chief"}[std::size_t(random.between(0, 3))];
        const Json answer = ask(player, "rpc_club_claim_chest", {{"week", std::to_string(week)}, {"tier", tier}});
        if (!bool_in(answer, "ok"))
            return;
        const std::int64_t now = back_end.clock.unix_milliseconds();
        // A paid chest must belong to the current week or the one before.
        EXPECT_GE(now, ClubWeeks::end_of(week - 1));
        EXPECT_LT(now, ClubWeeks::end_of(week + 1));
        // The club is not part of the key, so a player who changes clubs can't open the same chest
        // again either.
        EXPECT_TRUE(opened.emplace(player, week, tier).second) << "twice";
        coins += int_in(answer, "coins");
        gems += int_in(answer, "gems");
    }

    Random random{37};
    std::vector<std::string> ids;
    std::set<std::tuple<int, std::int64_t, std::string>> opened;
    std::int64_t coins = 0, gems = 0;
    int founded = 0;
};

}

TEST(ClubYear, PaysEachChestOnceAndBalances)
{
    ClubYear year;
    for (int week = 0; week < year.WEEKS; week++) {
        // A small group stays active for the whole week, so that its clubs gather enough points
        // for chests.
        const int first = year.random.between(0, year.PLAYERS - 20);
        for (int day = 0; day < 7; day++) {
            year.go_to(year.MONDAY + (week * 7 + day) * year.DAY_MS + year.random.between(0, int(year.DAY_MS) - 1));
            for (int player = first; player < first + 6; player++) {
                year.play_for(player);
                year.grasp(player);
            }
            year.grasp(year.random.between(0, year.PLAYERS - 1));
            const int other = year.random.between(first, first + 20);
            year.ask(other, "rpc_club_leave");
            year.settle(other);
        }
        // The last millisecond of the week and the first of the next, where a wrong comparison
        // would pay a chest too early or too late.
        for (const int moment : {-1, 0}) { // just before and just after midnight
            year.go_to(year.MONDAY + (week + 1) * 7 * year.DAY_MS + moment);
            for (int tries = 0; tries < 30; tries++)
                year.grasp(year.random.between(first, first + 6));
        }
    }
    // Makes sure that the sums below compare more than a few payments.
    EXPECT_GT(year.opened.size(), 200u);
    const auto paid = year.back_end.database.first<std::int64_t, std::int64_t>(
        "SELECT SUM(coins), SUM(gems) FROM ledger WHERE place = 'club'");
    EXPECT_EQ(paid, std::tuple(year.coins, year.gems));
    // Counts the purses that differ from the sum of their ledger entries.
    EXPECT_EQ(year.back_end.database.first<int>("SELECT COUNT(*) FROM purses p WHERE coins <> (SELECT SUM(coins) FROM "
                                                "ledger l WHERE l.user_id = p.user_id) OR gems <> (SELECT SUM(gems) "
                                                "FROM ledger l WHERE l.user_id = p.user_id)"),
        0);
    // A club's total may exceed the sum of its weeks, but never fall below it. A club without
    // weeks has no sum and isn't counted.
    EXPECT_EQ(
        year.back_end.database.first<int>(
            "SELECT COUNT(*) FROM clubs c WHERE points < (SELECT SUM(points) FROM club_weeks WHERE club_id = c.id)"),
        0);
}
