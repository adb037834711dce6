/*
 * Runs the whole program with a purse that is kept on the device, and checks that purchases,
 * rewards and matches are paid from it. Payments go through `LocalEconomy`, which enters them in a
 * journal under a reference and saves it in the user folder, while `EconomyManager` shows the
 * resulting balances. The back end inside the program still runs the wheel and plans the events.
 * Several tests call `start()` again in the middle, to see what survives a restart. After that,
 * references to services have to be fetched anew.
 */
#include "engine/files/folder.h"
#include "engine/platform/scripted_device.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/shop/shop_manager.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/prizes/events/event_manager.h"
#include "game/prizes/missions/mission_event_tracker.h"
#include "game/prizes/missions/mission_manager.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/prizes/wheel/fortune_wheel_manager.h"
#include "game/program/app/options.h"
#include "game/program/app/program.h"
#include "game/table/victory/match_rewards.h"
#include "server/economy/economy.h"
#include "tools/gallery/belongings/purse/local_economy.h"
#include <gtest/gtest.h>

namespace {

/// A developer who plays with an economy on the device.
struct LocalEconomyTest : testing::Test {
    LocalEconomyTest()
    {
        device.resize({1280, 720});
        start();
    }
    // Starts the program, or restarts it with the same user folder, so that saved files are found
    // again. Replaces `local` and `economy`, which belonged to the previous program.
    void start()
    {
        // Without this line, the new program would be built while the old one still exists,
        // because an assignment destroys the old value last.
        program.reset();
        program = std::make_unique<Program>(device, Options{.picture = "none", .has_workshop = true});
        constexpr std::int64_t SATURDAY = 1'799'452'800; // 9 January 2027: a cup is running, and midnight is far
        // The program and its back end have separate clocks, which have to agree on the running
        // events. Both are set before the scene opens. The 64-bit type is needed because the
        // milliseconds don't fit into 32 bits.
        for (Clock* clock : {&program->tree().clock(), &back_end().clock})
            clock->set_unix_milliseconds((SATURDAY + 15 * 3600) * 1000);
        ASSERT_TRUE(program->open("scenes/test/local_authority"));
        program->tree().run_for(2);
        local = &service<LocalEconomy>();
        economy = &service<EconomyManager>();
    }
    // Steps the program until the task ends, for at most 400 * 0.05 = 20 seconds of game time. A
    // task that doesn't finish gives an empty result instead of blocking the tests.
    template <class T> T done(const Task<T>& task)
    {
        for (int i = 0; task.is_running() && i < 400; i++)
            program->tree().step(0.05);
        return task.is_done() ? task.result() : T();
    }
    /// Returns the program's back end, which only runs the wheel and plans the events.
    BackEnd& back_end() { return service<InsideNetwork>().back_end(); }
    // Returns a copy, which stays the same when more entries follow. The journal must not be
    // empty.
    Json last() const { return local->ledger().get_entries().back(); }

    // Declared first, so it exists before the program starts and is removed only after the program
    // has ended.
    FreshUserFolder folder;
    ScriptedDevice device;
    std::unique_ptr<Program> program;
    LocalEconomy* local = nullptr;
    EconomyManager* economy = nullptr;
};

}

TEST_F(LocalEconomyTest, MoneyMovesOnlyThroughTheJournal)
{
    // Refreshes first, because the tests change the purse behind the manager's back.
    const auto coins = [this] {
        done(economy->refresh_async());
        return economy->get_coins();
    };
    EXPECT_TRUE(local->credit_mission_reward("m", 40, "a"));
    // A repeated reference reports success but pays nothing, so a caller can safely try again. The
    // balance is 100 + 40 = 140 and not 210.
    EXPECT_TRUE(local->credit_mission_reward("m", 70, "a")) << "this reference was already paid";
    EXPECT_FALSE(local->credit_mission_reward("m", 40, "")) << "a reference is required";
    EXPECT_FALSE(local->charge_shop_purchase("hat", 141, "b")) << "the price exceeds the balance";
    EXPECT_EQ(coins(), 140);
    EXPECT_TRUE(local->charge_shop_purchase("hat", 140, "b"));
    EXPECT_EQ(coins(), 0);
    // Only the payment and the purchase are entered; the repeated and the refused calls leave no
    // trace.
    EXPECT_EQ(local->ledger().get_entries().size(), 2u);
    const Json charged = last();
    for (const auto& [key, value] : {std::pair<const char*, Json>("type", "DEBIT"), {"reason", "SHOP_PURCHASE"},
             {"currency", "coins"}, {"amount", 140}, {"balance_before", 140}, {"balance_after", 0},
             {"metadata", {{"item_id", "hat"}}}, {"status", "JOURNALISEE"}})
        EXPECT_EQ(charged[key], value) << key;

    // The references have to be saved with the balance, or the same reward could be paid again
    // after each restart.
    start();
    EXPECT_TRUE(local->credit_mission_reward("m", 40, "a"));
    EXPECT_EQ(coins(), 0) << "it was paid before the restart";

    user_folder().remove("economy.json");
    // Creates a folder with the name of the journal, so that writing the file fails.
    user_folder().write("economy.json/in_the_way", "");
    EXPECT_FALSE(local->credit_match_reward("m1", 40, "c")) << "the journal can't be saved";
    EXPECT_EQ(coins(), 0);
    user_folder().remove("economy.json");
    // The failed attempt must not have used up the reference "c", or this reward would be lost.
    EXPECT_TRUE(local->credit_match_reward("m1", 40, "c"));
    EXPECT_EQ(coins(), 40);

    // Cut off in the middle, so it can't be parsed. The program has to start with a new purse and
    // keep the old file under another name.
    user_folder().write("economy.json", "{\"wallet\": ");
    start();
    EXPECT_EQ(coins(), 100) << "a damaged file counts as a new player";
    EXPECT_TRUE(user_folder().exists("economy.json.damaged"));

    EXPECT_TRUE(local->adjust(WalletService::COINS, -1000));
    EXPECT_EQ(coins(), 0) << "the balance never gets negative";
    local->reset();
    EXPECT_EQ(coins(), 100);

    economy->set_local_authority(nullptr);
    EXPECT_FALSE(local->credit_mission_reward("m", 40, "d")) << "the back end is responsible again";
}

TEST_F(LocalEconomyTest, PurchasesAndRewardsWorkWithoutABackEnd)
{
    // Sets the balance to the amount instead of adding to it.
    const auto give = [this](const char* currency, int amount) {
        done(economy->call_server_async("rpc_economy_debug", {{"currency", currency}, {"set", amount}}));
    };
    auto& shop = service<ShopManager>();
    // The 100 coins of a new player are not enough for this item.
    EXPECT_EQ(done(shop.purchase_async("skin_chapeau")).error, "insufficient_coins");
    give("coins", 400);
    EXPECT_TRUE(done(shop.purchase_async("skin_chapeau")).ok);
    EXPECT_EQ(last()["reference_id"], "shop_purchase:skin_chapeau");
    EXPECT_TRUE(shop.equip_skin("skin_chapeau"));

    auto& pass = service<BattlePassManager>();
    EXPECT_EQ(done(pass.unlock_premium_async()).error, "insufficient_funds");
    give("gems", 500);
    give("xp", 8470 + 1000);
    EXPECT_TRUE(done(pass.unlock_premium_async()).ok);
    const auto first = done(pass.claim_reward_async({1, false}));
    EXPECT_EQ(first.claimed.size(), 1u);
    EXPECT_EQ(economy->get_coins(), first.coins);
    EXPECT_FALSE(done(pass.claim_reward_async({1, false})).ok) << "the reward was already claimed";
    // One of the rewards was claimed above, so 60 are within reach with this XP.
    EXPECT_EQ(done(pass.claim_all_rewards_async()).claimed.size(), 59u);
    EXPECT_EQ(done(pass.claim_prestige_async()).steps, 2);
    EXPECT_TRUE(economy->owns("skin_lanterne"));

    auto& missions = service<MissionManager>();
    // Reports the progress directly instead of playing for it.
    service<MissionEventTracker>().stat_changed.emit("pawns_spawned", 4, 4);
    // Starting from 0, the balance afterwards is exactly the reward.
    give("coins", 0);
    const auto progress = missions.get_active_missions();
    const auto mission = std::ranges::find_if(progress, &MissionManager::Progress::is_claimable);
    ASSERT_NE(mission, progress.end());
    EXPECT_TRUE(done(missions.claim_reward_async(mission->mission->id)).ok);
    EXPECT_EQ(economy->get_coins(), mission->mission->reward_coins);
    EXPECT_FALSE(missions.is_claimable(mission->mission->id));

    auto& wheel = service<FortuneWheelManager>();
    done(wheel.refresh_async());
    done(wheel.debug_grant_spins_async(30));
    // Clears the effects of the steps above, so that the balances can be compared with the sums in
    // `won`.
    for (const char* currency : {"coins", "gems", "xp"})
        give(currency, 0);
    std::map<WheelReward::Type, int> won;
    for (int turn = 0; turn < 30; turn++) {
        // Makes sure that one known prize is among the turns; the other turns don't name one.
        wheel.debug_force_next = turn == 0 ? "JACKPOT" : "";
        const auto prize = wheel.finalize(done(wheel.spin_async()).result.transaction_id);
        program->tree().run_for(0.5); // the back end is told, and also pays the account
        won[prize.reward.type] += prize.reward.quantity;
        // A prize is either an amount, which is added up above, or an item that has to be owned
        // now.
        EXPECT_TRUE(prize.reward.is_quantity() || economy->owns(prize.reward.item_id)) << prize.reward.item_id;
    }
    // A type that was never won is missing in the map, and `[]` then gives 0.
    EXPECT_EQ(economy->get_coins(), won[WheelReward::COINS]);
    EXPECT_EQ(economy->get_gems(), won[WheelReward::GEMS]);
    EXPECT_EQ(pass.get_current_xp(), won[WheelReward::XP]);

    const std::string player = service<NetworkManager>().get_user_id();
    // The account has its first 100 coins and the prizes of the wheel, but none of the amounts
    // that `give` set on the device.
    EXPECT_EQ(back_end().part<Economy>().purse(player).coins, 100 + won[WheelReward::COINS])
        << "the account's own coins are not changed by the purse on the device";
    // Items, the equipped skin, the premium pass and the claimed mission all have to come back
    // from the saved files.
    start();
    EXPECT_TRUE(economy->owns("skin_chapeau"));
    EXPECT_EQ(service<ShopManager>().get_equipped_skin_id(), "skin_chapeau");
    EXPECT_TRUE(service<BattlePassManager>().is_premium_unlocked());
    EXPECT_FALSE(service<MissionManager>().is_claimable(mission->mission->id));
}

TEST_F(LocalEconomyTest, AMatchEarnsCoinsAndEventPoints)
{
    EXPECT_TRUE(done(service<NetworkManager>().ensure_online_ready_async()));
    program->tree().run_for(1);
    auto& events = service<EventManager>();
    const auto running = events.get_events(EventDefinition::ACTIVE);
    ASSERT_FALSE(running.empty());
    // Copied, so the test doesn't depend on how long the manager keeps its list.
    const EventDefinition event = *running[0];
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::ONLINE;
    setup.active_event_id = event.id;
    int points = 0;
    // Plays until the points reach the first reward of the event. Each match has its own id,
    // because a reference is paid only once.
    for (int match = 0; points < event.rewards[0].points_required; match++) {
        service<NetworkManager>().set_match_start({{"match_id", fmt::format("m{}", match)}});
        service<GameEvents>().match_context_ended.emit(Seats{0, 1}, 1, 0, 0, 20);
        points += event.points_per_win;
        // Each match pays 40 coins: 140 after the first, 180 after the second.
        EXPECT_EQ(economy->get_coins(), 100 + 40 * (match + 1));
        EXPECT_EQ(events.get_participation(event.id).score, points);
        EXPECT_EQ(service<MatchRewards>().get_pending_reward()->event_points, event.points_per_win);
    }
    const std::string last_match = service<NetworkManager>().last_match_start()["match_id"];
    // Doubling pays the 40 coins of the match once more, under a reference of its own.
    EXPECT_EQ(int_in(done(economy->double_match_reward_async(last_match)), "coins"), 40);
    EXPECT_EQ(last()["reference_id"], "match_reward_bonus:" + last_match);
    EXPECT_EQ(int_in(done(economy->claim_ad_reward_async()), "coins"), 20);
    EXPECT_EQ(int_in(done(economy->claim_ad_reward_async(7)), "coins"), 7);
    // Taken after the bonus and the ads, so that only the event's reward is measured.
    const int before = economy->get_coins();
    EXPECT_TRUE(done(events.claim_event_reward_async(event.id, event.rewards[0].tier_id)).ok);
    EXPECT_EQ(economy->get_coins(), before + event.rewards[0].amount);
    EXPECT_FALSE(done(events.claim_event_reward_async(event.id, event.rewards[0].tier_id)).ok);
}
