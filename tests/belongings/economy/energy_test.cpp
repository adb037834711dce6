/*
 * Tests how energy is spent on matches, regained over time, and given as a reward or for
 * advertisements. The fixture sets the clock by hand, so hours pass without waiting, and `start`
 * replaces the manager to show what survives a restart. Most numbers follow from a maximum of
 * three points, five hours for each point and three advertisements a day.
 */
#include "engine/platform/scripted_device.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/energy_chip.h"
#include "game/belongings/economy/energy_manager.h"
#include "tests/connections/online/online_game.h"

namespace {

constexpr int HOUR = 3600;

/// A new player on a morning, with three points of energy.
struct Energy : testing::Test {
    // The clock and its zone are set before the manager starts, because it takes its first times
    // from them.
    Energy()
    {
        game.tree.clock().set_zone_minutes(0);
        set_time(8);
        game.tree.start_service<EconomyManager>();
        start();
    }
    void set_time(double hours)
    {
        // The division drops the part of a day, which gives midnight in UTC; with 8 hours the
        // result is 1,800,000,000,000 again. 24 is the next midnight, and greater values reach
        // into the following day.
        game.tree.clock().set_unix_milliseconds(
            1'800'000'000'000 / 86'400'000 * 86'400'000 + std::int64_t(hours * HOUR * 1000));
    }
    /// Starts the game, or restarts it.
    void start()
    {
        if (energy)
            energy->queue_free();
        energy = &game.tree.start_service<EnergyManager>();
    }

    OnlineGame game;
    EnergyManager* energy = nullptr;
};

}

TEST_F(Energy, IsChargedOnceForEachMatchAndRegenerates)
{
    EXPECT_EQ(energy->get_energy(), 3);
    EXPECT_EQ(energy->seconds_until_next_energy(), 0);
    // Three calls but two matches, so 3 - 2 = 1 point is left.
    for (const char* match : {"one", "one", "two"})
        EXPECT_TRUE(energy->consume_for_match(match));
    EXPECT_EQ(energy->get_energy(), 1);
    EXPECT_EQ(energy->seconds_until_next_energy(), 5 * HOUR);

    // Five hours and ten minutes later: one point has come back, and the 600 seconds beyond it
    // count towards the next.
    set_time(8 + 5.0 + 1 / 6.0);
    EXPECT_EQ(energy->get_energy(), 2);
    EXPECT_EQ(energy->seconds_until_next_energy(), 5 * HOUR - 600) << "the time that has already passed counts";
    start();
    EXPECT_EQ(energy->get_energy(), 2);
    EXPECT_EQ(energy->seconds_until_next_energy(), 5 * HOUR - 600);
    EXPECT_TRUE(energy->consume_for_match("two")) << "it was paid before the restart";

    set_time(8 + 20);
    EXPECT_EQ(energy->get_energy(), 3) << "energy doesn't grow beyond its maximum";
    EXPECT_TRUE(energy->consume_for_match("three"));
    EXPECT_EQ(energy->seconds_until_next_energy(), 5 * HOUR) << "no time is saved up while the energy is full";
    // The clock goes back by 20 hours. No energy is lost or won, and the wait begins anew instead
    // of growing to 25 hours.
    set_time(8);
    EXPECT_EQ(energy->get_energy(), 2) << "the clock was set back";
    EXPECT_EQ(energy->seconds_until_next_energy(), 5 * HOUR);
    // Restarting before and after the five hours shows that the beginning of the wait is stored.
    start();
    set_time(8 + 5);
    start();
    EXPECT_EQ(energy->get_energy(), 3) << "although the game never runs for five hours";
}

TEST_F(Energy, IsShownAsSoonAsTheDeviceHasWoken)
{
    ScriptedDevice device;
    game.tree.provide_service<Device>(device);
    start();
    energy->consume_for_match("one");
    int shown = 0;
    energy->energy_changed.connect([&](int now) { shown = now; });
    // The signal comes while the clock still shows the old time, so looking at the energy right
    // then would find nothing new. The step after the correction must report the third point.
    device.resumed.emit();
    set_time(8 + 6); // the main loop corrects the clock only after the events
    game.tree.step(0.1);
    EXPECT_EQ(shown, 3);
}

TEST_F(Energy, IsChargedWhenAnOnlineMatchBegins)
{
    game.tree.provide_service<MatchEnergy>(*energy);
    game.manager->match_id = "one";
    EXPECT_TRUE(game.manager->consume_energy());
    EXPECT_TRUE(game.manager->consume_energy()) << "returning to the same match costs nothing";
    EXPECT_EQ(energy->get_energy(), 2);
}

TEST_F(Energy, AMatchIsRefusedWithoutEnergy)
{
    // Matches without an id can't be told apart, so each call costs a point.
    for (int i = 0; i < 3; i++)
        EXPECT_TRUE(energy->consume_for_match(""));
    EXPECT_FALSE(energy->has_energy_for_match());
    EXPECT_FALSE(energy->consume_for_match("late"));
    // Once refused, the same match is let through without a charge, so the energy stays at 0.
    EXPECT_TRUE(energy->consume_for_match("late")) << "each match is only decided once";
    EXPECT_EQ(energy->get_energy(), 0);
}

TEST_F(Energy, EachRewardIsGivenOnceAndThreeAdvertisementsADay)
{
    EXPECT_FALSE(energy->claim_energy_from_ad("full"));
    EXPECT_TRUE(energy->grant_energy(3, "wheel 1", "wheel"));
    // The repeated reward is confirmed but not added: 3 + 3 = 6, not 9.
    EXPECT_TRUE(energy->grant_energy(3, "wheel 1", "wheel"));
    EXPECT_EQ(energy->get_energy(), 6) << "rewards can exceed the maximum";
    for (int i = 0; i < 6; i++)
        energy->consume_for_match("");
    // "a" counts once, so two advertisements give two points.
    for (const char* ad : {"a", "a", "b"})
        EXPECT_TRUE(energy->claim_energy_from_ad(ad));
    EXPECT_EQ(energy->get_energy(), 2);
    EXPECT_TRUE(energy->claim_energy_from_ad("c"));
    // Makes room for a point, so that "d" is refused because of the daily limit and not because
    // the energy is full.
    energy->consume_for_match("");
    EXPECT_FALSE(energy->claim_energy_from_ad("d"));
    set_time(24);
    // The energy has filled up overnight, and a full one would refuse the advertisement.
    energy->consume_for_match("");
    EXPECT_TRUE(energy->claim_energy_from_ad("e")) << "it is another day";
}

TEST_F(Energy, TheNumberOfAdvertisementsIsResetAtMidnight)
{
    std::vector<int> left;
    energy->daily_ad_count_changed.connect([&](int ads) { left.push_back(ads); });
    energy->consume_for_match("");
    EXPECT_TRUE(energy->claim_energy_from_ad("a"));
    // Just over a minute, enough for the manager to notice a new day if there was one.
    game.tree.step(61);
    EXPECT_EQ(left, std::vector{2}) << "it is still the same day";
    set_time(24);
    game.tree.step(61);
    EXPECT_EQ(left, (std::vector{2, 3}));
    EXPECT_EQ(energy->get_daily_ad_recharges_left(), 3);
}

TEST_F(Energy, TheMaximumIsHigherWithThePremiumPass)
{
    std::vector<int> most;
    energy->max_energy_changed.connect([&](int energy) { most.push_back(energy); });
    service<EconomyManager>().apply_server_view({{"premium", true}});
    EXPECT_EQ(energy->get_max_energy(), 5);
    EXPECT_EQ(energy->get_energy(), 3);
    EXPECT_EQ(energy->seconds_until_next_energy(), 5 * HOUR);
    // Two points take 10 of the 11 hours and fill the energy up to 5.
    set_time(8 + 11);
    EXPECT_EQ(energy->get_energy(), 5);
    service<EconomyManager>().apply_server_view({{"premium", false}});
    EXPECT_EQ(energy->get_energy(), 5) << "existing energy is kept";
    EXPECT_EQ(most, (std::vector{5, 3}));
}

TEST_F(Energy, RegeneratesOnlyBelowItsMaximum)
{
    set_time(8 + 12); // full all day
    // The energy was full at 3 for twelve hours. The higher maximum mustn't turn that time into
    // points, so the wait starts now.
    service<EconomyManager>().apply_server_view({{"premium", true}});
    start();
    EXPECT_EQ(energy->get_energy(), 3);
    EXPECT_EQ(energy->seconds_until_next_energy(), 5 * HOUR);
}

// Hours are rounded to the nearest, so 4:50 becomes "5h" and 1:29 becomes "1h", but minutes are
// rounded down: 29:59 is "29m". Negative durations count as 0.
TEST_F(Energy, DurationsAreShortened)
{
    for (const auto& [seconds, text] :
        {std::pair(17400, "5h"), {5340, "1h"}, {5400, "2h"}, {3600, "1h"}, {1799, "29m"}, {45, "45s"}, {-3, "0s"}})
        EXPECT_EQ(EnergyChip::short_duration(seconds), text);
}
