/*
 * Compares the average rewards of simulated seasons with a table of planned totals. _live runs one
 * SeasonPlayer per season and averages what the purse and the ledger hold at the end, and _compare
 * prints the means and checks them against the plan. Unless the environment asks for more, a
 * single season of one kind is run with a wider tolerance. Another test plays two matches through
 * the back end and checks their exact pay.
 */
#include "game/shared/goods/pass_tier_definition.h"
#include "tests/prizes/missions/season_player.h"

// Simulates whole seasons, and checks that they bring what the economy is planned for. LUDO_SEASON=1 simulates all
// kinds of players, LUDO_SEASON=premium those whose name contains that word. The results are printed.

namespace {

/// What a season should bring in total.
struct Plan {
    int coins, gems;
    double tier, looks;
};

struct Kind {
    std::string name;
    SeasonHabits habits;
    Plan plan;
    int seasons; ///< how many seasons are simulated: the less a player plays, the more depends on luck
};

// The amounts are means per season, while matches and wins are sums over all seasons, as only
// their ratio is printed.
struct Brought {
    double coins = 0, gems = 0, tier = 0, looks = 0, festival_looks = 0;
    std::map<std::string, double> coins_from;
    int matches = 0, wins = 0;
};

}

static constexpr int WEEKS = 10;

static Brought _live(const SeasonHabits& habits, int seasons)
{
    Brought mean;
    for (int season = 1; season <= seasons; season++) {
        // Seasons are seeded 1, 2, 3 and so on, so each kind of player meets the same seeds in
        // every run.
        SeasonPlayer player(habits, std::uint64_t(season));
        player.live(7 * WEEKS);
        // The player spends nothing but the gems given for premium, so the purse at the end holds
        // the whole income.
        mean.coins += double(player.purse().coins) / seasons;
        mean.gems += double(player.purse().gems) / seasons;
        mean.tier += double(PassTierCatalog::shared().tier_at(player.purse().xp)) / seasons;
        mean.festival_looks += double(player.looks_from("event")) / seasons;
        // Looks from events are kept apart, as the plan doesn't include them.
        for (const char* place : {"mission", "pass", "wheel"})
            mean.looks += double(player.looks_from(place)) / seasons;
        for (const char* place : {"match", "mission", "pass", "prestige", "wheel", "club", "event", "ad"})
            mean.coins_from[place] += double(player.coins_from(place)) / seasons;
        mean.matches += player.matches;
        mean.wins += player.wins;
    }
    return mean;
}

static const std::vector<Kind>& _all_kinds()
{
    // Each array runs from Monday to Sunday: FIVE is one match on Wednesday and two each on
    // Saturday and Sunday.
    constexpr std::array ONE{0, 0, 0, 0, 0, 1, 0}, FAMILY{0, 0, 0, 0, 0, 0, 3}, FIVE{0, 0, 1, 0, 0, 2, 2},
        DAILY{1, 1, 1, 1, 1, 1, 1}, TWENTY{3, 2, 3, 3, 3, 3, 3}, ALWAYS{50, 50, 50, 50, 50, 50, 50};
    // PaysAsPlanned takes the entry at index 2 by its position, so new kinds shouldn't be put
    // before it.
    static const std::vector<Kind> KINDS{
        {"1 a week", {ONE}, {1500, 500, 13, 27}, 10},
        {"family, 3 on Sunday", {.matches = FAMILY, .meets_friends = true}, {3150, 500, 23, 39}, 8},
        {"5 a week", {FIVE}, {5510, 500, 30, 44}, 6},
        {"5 a week, club of 5", {.matches = FIVE, .club_size = 5, .club_active = 5}, {5970, 670, 30, 44}, 6},
        {"5 a week, premium", {.matches = FIVE, .has_premium = true}, {6000, 750, 30, 74}, 6},
        // Imitates a server with few players: the player is always first in the cup.
        {"5 a week, no rivals", {.matches = FIVE, .has_rivals = false}, {5510, 750, 30, 44}, 6},
        {"1 a day", {DAILY}, {7530, 500, 30, 48}, 6},
        {"20 a week", {TWENTY}, {11'850, 500, 30, 55}, 4},
        {"20 a week, club of 30", {.matches = TWENTY, .club_size = 30, .club_active = 14}, {12'420, 720, 30, 55}, 4},
        {"20 a week, premium", {.matches = TWENTY, .has_premium = true}, {12'330, 750, 30, 85}, 4},
        {"20 a week, all ads", {.matches = TWENTY, .watches_ads = true}, {17'550, 750, 30, 64}, 4},
        {"cheat with two phones", {.matches = ALWAYS, .watches_ads = true, .has_second_phone = true},
            {20'960, 750, 30, 69}, 1},
    };
    return KINDS;
}

static void _compare(const Kind& kind, double tolerance = 0.1)
{
    const auto& [name, habits, plan, seasons] = kind;
    const Brought mean = _live(habits, seasons);
    fmt::print("{:<24}{:>4.0f} % won{:>7.0f} coins of {:>5}{:>6.0f} gems of {:>3}   tier {:>4.1f} of {:>2}"
               "{:>6.1f} looks of {:>2}, and {:.1f} of festivals; coins a day:",
        name, 100.0 * mean.wins / mean.matches, mean.coins, plan.coins, mean.gems, plan.gems, mean.tier, plan.tier,
        mean.looks, plan.looks, mean.festival_looks);
    // The mean is spread over 70 days: 700 coins from missions are printed as 10.0.
    for (const auto& [place, coins] : mean.coins_from)
        if (coins > 0)
            fmt::print(" {} {:.1f}", place, coins / WEEKS / 7);
    fmt::print("\n");
    // The mean of several seasons varies less, by the square root of their number: 180 gems for
    // one season, 90 for four. With 500 gems planned, four seasons may thus differ by 50 + 90 =
    // 140.
    const double luck = 180 / std::sqrt(seasons); // how many gems the wheel may add or miss by chance
    EXPECT_NEAR(mean.coins, plan.coins, plan.coins * tolerance) << name;
    EXPECT_NEAR(mean.gems, plan.gems, plan.gems * tolerance + luck) << name;
    EXPECT_NEAR(mean.tier, plan.tier, plan.tier * tolerance) << name;
    EXPECT_NEAR(mean.looks, plan.looks, plan.looks * tolerance) << name;
}

TEST(Season, PaysAsPlanned)
{
    const char* wanted = std::getenv("LUDO_SEASON");
    if (!wanted)
        return _compare({"5 a week", _all_kinds()[2].habits, _all_kinds()[2].plan, 1}, 0.25); // one season needs luck
    for (const Kind& kind : _all_kinds())
        if (wanted == std::string("1") || kind.name.find(wanted) != std::string::npos)
            _compare(kind);
}

TEST(Season, PaysForOnlineMatches)
{
    // Without habits, the first day has no matches, so the coins from matches come only from the
    // two below.
    SeasonPlayer player({}, 1);
    player.live(1);
    player.play_online(false);
    player.play_online(true);
    // Two matches bring 20 coins together, and each win adds 30: 20, 50 or 80 in total.
    EXPECT_EQ(player.coins_from("match"), 20 + 30 * player.wins);
    EXPECT_GT(player.coins_from("mission"), 0);
}
