/*
 * These tests drive the wheel manager against a back end reached through a fake network, so they
 * can compare what the player is told with what the server has stored. A spin is settled on the
 * server first and stays an unrevealed transaction until finalize() shows it; the claim sent
 * afterwards gets it paid and marks its row in wheel_results. The tests break this path at chosen
 * points by losing answers, returning errors or cutting the network. They restart the manager with
 * start() to see what survives on the device.
 */
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/energy_manager.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/prizes/wheel/fortune_wheel_manager.h"
#include "game/shared/goods/wheel_rules.h"
#include "server/economy/economy.h"
#include "tests/connections/online/detour.h"
#include "tests/connections/online/online_game.h"

namespace {

struct WheelManagerTest : testing::Test {
    WheelManagerTest()
    {
        constexpr std::int64_t DAY = 24 * 3600'000;
        // Rounding down gives midnight UTC, and half a day more gives noon: 2.9 days becomes 2.5.
        // The seconds that the tests let pass then never cross into another day.
        Clock& clock = game.tree.clock();
        clock.set_unix_milliseconds(clock.unix_milliseconds() / DAY * DAY + DAY / 2); // noon, far from midnight
        game.tree.start_service<EconomyManager>();
        game.tree.start_service<EnergyManager>();
        game.tree.start_service<BattlePassManager>();
        start();
    }
    /// Starts the service, or restarts it on this device.
    void start()
    {
        // Only the wheel is replaced here; the other managers and the back end keep their state. A
        // reference to the old wheel must not be used after start(), so tests go through the
        // member pointer.
        if (wheel)
            wheel->queue_free();
        wheel = &game.tree.start_service<FortuneWheelManager>();
        // Signing in comes first, then the state is loaded, so that tests can dereference
        // get_wheel() right away.
        EXPECT_TRUE(game.done(game.manager->ensure_online_ready_async()));
        EXPECT_TRUE(game.done(wheel->refresh_async()));
    }
    // Spins over a working connection and leaves the result unrevealed; the caller passes its
    // transaction_id to finalize(). The forced outcome is overwritten at each call, so an earlier
    // one can't leak into a plain spin().
    WheelResult spin(const std::string& forced = "")
    {
        wheel->debug_force_next = forced;
        const auto spun = game.done(wheel->spin_async());
        EXPECT_EQ(spun.error, "");
        return spun.result;
    }
    /// Leaves "sticker_slippers" as the only item to win. Afterwards, each jackpot brings 50 gems.
    void leave_one_look()
    {
        auto& books = game.network.back_end().part<Economy>();
        for (const WheelSegment& segment : WheelRules::shared().segments)
            for (const std::string& look : segment.looks)
                if (segment.is_jackpot() && look != "sticker_slippers")
                    books.pay(game.manager->get_user_id(), {.item = look}, "test", look);
        // The looks were paid directly into the server's books, so the client has to fetch them
        // before it can tell which ones are owned.
        game.done(service<EconomyManager>().refresh_async());
    }
    Worth purse() { return game.network.back_end().part<Economy>().purse(game.manager->get_user_id()); }
    int pending()
    {
        // A claim time of 0 marks a result that hasn't been claimed. The whole table is counted,
        // which is enough as one player spins.
        return *game.network.back_end().database.first<int>(
            "SELECT COUNT(*) FROM wheel_results WHERE claimed_at_ms = 0");
    }

    OnlineGame game;
    FortuneWheelManager* wheel = nullptr;
};

}

/// Wherever the connection breaks, the player sees the result once, and is paid once.
TEST_F(WheelManagerTest, ASpinSurvivesEveryInterruption)
{
    game.done(wheel->debug_grant_spins_async(20));
    leave_one_look();
    // NONE has to come first: that round wins the last look, and the later ones rely on it being
    // owned. CUTS only ends the loop.
    enum Cut { NONE, ANSWER_LOST, ALL_ANSWERS_LOST, NOT_SHOWN, NOT_CLAIMED, CLAIM_ANSWER_LOST, CUTS };
    for (int cut = NONE; cut < CUTS; cut++) {
        SCOPED_TRACE(cut);
        const int before = wheel->get_wheel()->total_spins();
        const std::int64_t gems = purse().gems;
        const LogCapture quiet([](LogLevel, const std::string&) { }); // silences messages about lost replies
        // Two lost answers are still made up for by repeating the request, while the third makes
        // the spin fail with NETWORK_ERROR. The server has settled the spin in both cases.
        game.network.lost_answers = cut == ANSWER_LOST ? 2 : cut == ALL_ANSWERS_LOST ? 3 : 0;
        wheel->debug_force_next = "JACKPOT";
        const auto spun = game.done(wheel->spin_async(), 120);
        EXPECT_EQ(spun.error, cut == ALL_ANSWERS_LOST ? "NETWORK_ERROR" : "");
        // After ALL_ANSWERS_LOST the client knows no result, so the restart must bring it back
        // from the server. NOT_SHOWN restarts after a good answer, before the player sees it.
        if (cut == ALL_ANSWERS_LOST || cut == NOT_SHOWN)
            start();
        ASSERT_EQ(wheel->unrevealed_transactions().size(), 1u);
        // One spin is gone even if the request was sent several times; a repetition must not use
        // up another.
        EXPECT_EQ(wheel->get_wheel()->total_spins(), before - 1);
        EXPECT_EQ(purse().gems, gems) << "the player hasn't seen the result yet";

        const std::string id = wheel->unrevealed_transactions().front();
        if (cut == NOT_CLAIMED)
            game.network.set_cut(true);
        game.network.lost_answers = cut == CLAIM_ANSWER_LOST ? 1 : 0;
        // finalize() answers without waiting for the server, so it gives no error even when the
        // connection is cut.
        const auto shown = wheel->finalize(id);
        EXPECT_EQ(shown.error, "");
        EXPECT_EQ(shown.is_duplicate, cut != NONE);
        EXPECT_TRUE(wheel->unrevealed_transactions().empty());
        if (cut == NOT_CLAIMED || cut == CLAIM_ANSWER_LOST) {
            // The claim gets a moment to run into the broken connection before the restart. The
            // new manager must then know from the device that the result was shown.
            game.tree.step(0.05);
            game.network.set_cut(false);
            start();
            EXPECT_TRUE(wheel->unrevealed_transactions().empty()) << "the player has seen the result";
        }
        game.done(wheel->flush_acks_async(), 120);
        game.tree.run_for(1);
        EXPECT_EQ(pending(), 0);
        // The first round brings the look and no gems, so the purse holds 0. The five others add
        // 50 each: 50, 100, 150, 200, 250.
        EXPECT_EQ(purse().gems, cut == NONE ? 0 : gems + 50);
        EXPECT_EQ(wheel->finalize(id).reward.quantity, shown.reward.quantity)
            << "a repeated call returns the same reward";
        EXPECT_EQ(service<EconomyManager>().get_gems(), purse().gems);
    }
}

TEST_F(WheelManagerTest, APrizeIsPaidSoonAfterAFailedRequest)
{
    leave_one_look();
    const std::string id = spin("JACKPOT").transaction_id;
    const LogCapture quiet([](LogLevel, const std::string&) { });
    // Only the next request, the claim, gets the 503. The test never calls flush_acks_async(), so
    // the manager has to repeat the claim by itself within three seconds.
    game.network.answers = {{503}};
    EXPECT_EQ(wheel->finalize(id).error, "");
    game.tree.run_for(3);
    EXPECT_EQ(pending(), 0);
}

TEST_F(WheelManagerTest, ALookIsGrantedOnceEvenOffline)
{
    leave_one_look();
    // Both jackpots are spun before either is claimed, so the server can't have told the client
    // that the second is a duplicate. The client must notice it offline, from the first one it has
    // just shown.
    const std::string first = spin("JACKPOT").transaction_id, second = spin("JACKPOT").transaction_id;
    const LogCapture quiet([](LogLevel, const std::string&) { });
    game.network.set_cut(true);
    EXPECT_FALSE(wheel->finalize(first).is_duplicate);
    EXPECT_TRUE(wheel->finalize(second).is_duplicate);
    EXPECT_EQ(wheel->finalize(second).reward.quantity, 50);
}

TEST_F(WheelManagerTest, AWatchedVideoGivesItsSpinAfterReconnecting)
{
    const int before = wheel->get_wheel()->total_spins();
    const auto begun = game.done(wheel->begin_ad_spin_async());
    game.tree.run_for(6);
    const LogCapture quiet([](LogLevel, const std::string&) { }); // silences messages about lost connections
    game.network.set_cut(true);
    // The request fails, but the watched video must not be forgotten: its nonce has to be sent
    // again later.
    EXPECT_EQ(game.done(wheel->complete_ad_spin_async("daily_wheel", begun.nonce), 120), "NETWORK_ERROR");
    EXPECT_FALSE(wheel->is_online());
    game.network.set_cut(false);
    game.tree.run_for(5);
    EXPECT_TRUE(wheel->is_online()) << "the wheel reconnects by itself";
    // The second restart shows that the saved video isn't credited again: the total stays at
    // before + 1 rather than reaching before + 2.
    for (int times = 0; times < 2; times++) {
        start();
        game.tree.run_for(1);
        EXPECT_EQ(wheel->get_wheel()->total_spins(), before + 1);
    }
}

TEST_F(WheelManagerTest, CountsASpinIfAnOlderReplyArrivesLater)
{
    // The detour holds back the reply to the state request, so the spin overtakes a refresh that
    // was asked for earlier. Taking that older reply as it is would put the count back to its
    // value before the spin.
    auto& detour = game.tree.start_service<Detour>(game.network, "rpc_fortune_wheel_state");
    game.tree.provide_service<Network>(detour);
    const int before = wheel->get_wheel()->total_spins();
    const auto refreshed = wheel->refresh_async();
    spin();
    EXPECT_TRUE(refreshed.is_running());
    EXPECT_TRUE(game.done(refreshed));
    EXPECT_EQ(wheel->get_wheel()->total_spins(), before - 1);
}

TEST_F(WheelManagerTest, IsAvailableAgainAfterAFailedRequest)
{
    game.network.answers = {{503}};
    EXPECT_FALSE(game.done(wheel->refresh_async()));
    EXPECT_FALSE(wheel->has_free_spin_available());
    game.tree.run_for(31);
    EXPECT_TRUE(wheel->has_free_spin_available());

    // The failed refresh leaves a new attempt due. Signing out must stop it, since going online
    // again would create a guest.
    game.network.answers = {{503}};
    EXPECT_FALSE(game.done(wheel->refresh_async()));
    game.done(game.manager->logout_async());
    game.tree.run_for(31);
    EXPECT_FALSE(game.manager->is_authenticated()) << "no guest account is created after signing out";
}

TEST_F(WheelManagerTest, EnergyIsAddedOnce)
{
    game.done(wheel->debug_grant_spins_async(200));
    auto& energy = service<EnergyManager>();
    const int before = energy.get_energy();
    // "RARE" fixes the rarity but not the prize, so the test spins until energy comes up. The
    // other prizes are finalized and skipped.
    for (int i = 0; i < 200; i++) {
        const WheelResult result = spin("RARE");
        const auto grant = wheel->finalize(result.transaction_id);
        if (grant.reward.type != WheelReward::ENERGY)
            continue;
        start(); // the saved energy may be older than the reward
        // The same transaction is finalized again by a new manager, and the energy must stay at
        // before + 1. The reference to EnergyManager is still valid because start() replaces only
        // the wheel.
        wheel->finalize(result.transaction_id);
        EXPECT_EQ(energy.get_energy(), before + 1);
        return;
    }
    // Without this, a run that never wins energy would pass without having checked anything.
    ADD_FAILURE() << "no spin brought energy";
}
