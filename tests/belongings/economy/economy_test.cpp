/*
 * Tests the player's purse from the client's `EconomyManager` to the server's `Economy`, over a
 * simulated network. `Purse` holds a table of devices with one back end; tests change the books on
 * the server directly, let the table step so that messages arrive, and then look at what the
 * devices show. They cover several devices of one player, restarts, lost replies, a cut
 * connection, a change of player and the move of an old local profile.
 */
#include "game/belongings/economy/match_reward_manager.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "server/economy/economy.h"
#include "tests/connections/online/online_table.h"

namespace {

struct PurseDevice : OnlineDevice {
    // The transport is provided before `start`, so the economy finds it when it begins.
    explicit PurseDevice(OnlineDevice* other) : OnlineDevice(other)
    {
        manager = &tree.start_service<NetworkManager>();
        tree.provide_service<BackendTransport>(*manager);
        start();
    }
    /// Starts the game, or restarts it.
    void start()
    {
        // There is nothing to free on the first call, which comes from the constructor. Later the
        // old manager goes and a new one must rebuild its state from files and the server.
        if (economy)
            economy->queue_free();
        economy = &tree.start_service<EconomyManager>();
    }
    EconomyManager* economy = nullptr;
};

struct Purse : testing::Test {
    // The first device creates the account and later ones sign in to it, so further devices must
    // be given the same address. The steps at the end give the first view of the purse a second to
    // arrive.
    PurseDevice& add(const std::string& email)
    {
        PurseDevice& device = table.add();
        EXPECT_TRUE(table
                .done(device,
                    table.players.size() > 1 ? device.manager->login_email_async(email, "12345678")
                                             : device.manager->signup_email_async(email, "12345678"))
                .ok);
        EXPECT_TRUE(table.done(device, device.manager->ensure_online_ready_async()));
        table.step(0.05, 20);
        return device;
    }
    // The server's own books, to pay or look something up without a request from a client.
    Economy& books() { return table.back_end().part<Economy>(); }

    OnlineTable<PurseDevice> table;
};

}

TEST_F(Purse, IsTheSameOnAllDevicesOfAPlayer)
{
    PurseDevice& phone = add("zoe@example.com");
    PurseDevice& tablet = add("zoe@example.com");
    EXPECT_EQ(phone.economy->get_coins(), 100);
    EXPECT_EQ(tablet.economy->get_coins(), 100);

    const std::string zoe = phone.manager->get_user_id();
    // `pay` changes the balance, while `tell` sends the news of the match that the reward screen
    // waits for.
    books().pay(zoe, {.coins = 300, .gems = 5}, "test", "gift");
    books().tell(zoe, {{"matchId", "m1"}, {"coins", 300}, {"win", true}});
    tablet.tree.provide_service<MatchServer>(*tablet.manager);
    auto& rewards = tablet.tree.start_service<MatchRewardManager>();
    table.step(0.05, 10);
    for (const PurseDevice* device : {&phone, &tablet}) {
        EXPECT_EQ(device->economy->get_coins(), 400);
        EXPECT_EQ(device->economy->get_gems(), 5);
    }
    // Services are looked up in the current tree, so it is switched before a device is used this
    // way.
    tablet.tree.make_current();
    EXPECT_FALSE(rewards.get_pending_reward()) << "that match was played on the phone";
    // Only now does the tablet know the match "m1", and the news that came earlier becomes its
    // pending reward.
    tablet.manager->set_match_start({{"match_id", "m1"}});
    ASSERT_TRUE(rewards.get_pending_reward());
    EXPECT_EQ(rewards.get_pending_reward()->base_coins, 300);
    EXPECT_TRUE(rewards.get_pending_reward()->has_won);

    phone.tree.make_current();
    // The skin uses up the whole 400 coins, and the tablet must learn of the purchase made on the
    // phone.
    const Json bought =
        table.done(phone, phone.economy->call_server_async("rpc_economy_purchase", {{"item_id", "skin_chapeau"}}));
    EXPECT_TRUE(bool_in(bought, "ok"));
    table.step(0.05, 10);
    for (const PurseDevice* device : {&phone, &tablet}) {
        EXPECT_EQ(device->economy->get_coins(), 0);
        EXPECT_TRUE(device->economy->owns("skin_chapeau"));
    }
}

TEST_F(Purse, EquippedItemsAreTheSameOnAllDevices)
{
    PurseDevice& phone = add("zoe@example.com");
    const std::string zoe = phone.manager->get_user_id();
    books().pay(zoe, {.item = "id_frame_craie"}, "test", "mission");
    // Restarts the economy and the customization, then waits until the refreshed view has arrived
    // and been applied.
    const auto start = [&]() -> PlayerCustomizationManager& {
        phone.tree.make_current();
        phone.start();
        auto& started = phone.tree.start_service<PlayerCustomizationManager>();
        phone.economy->refresh_async();
        table.step(0.05, 20);
        return started;
    };
    // What the server has stored, read past the client.
    const auto stored = [&] { return books().state(zoe)["economy"]["worn"]; };
    PlayerCustomizationManager& worn = start();
    EXPECT_FALSE(worn.equip("identity_0", "id_frame_cuivres")) << "the player doesn't own it";
    EXPECT_FALSE(worn.equip("identity_1", "id_frame_craie")) << "it is a frame, not a badge";
    EXPECT_TRUE(worn.equip("identity_0", "id_frame_craie"));
    EXPECT_TRUE(worn.equip("identity_1", "id_badge_pion"));
    // An empty id takes the badge off again.
    EXPECT_TRUE(worn.equip("identity_1", ""));
    EXPECT_EQ(worn.my_items(), (PlateItems{"id_frame_craie"}));
    table.step(0.05, 20);
    // The emptied place is stored as an empty text and isn't left out, so the server knows that it
    // was cleared.
    EXPECT_EQ(stored(), (Json{{"identity_0", "id_frame_craie"}, {"identity_1", ""}}));

    // Without the local file, the choice can only come from the server.
    user_folder().remove("player_customization.json"); // as on another device
    PlayerCustomizationManager& elsewhere = start();
    EXPECT_EQ(elsewhere.get_equipped_id("identity_0"), "id_frame_craie");
    // Changes the stored item behind the client's back, so that server and device disagree at the
    // next start. The device must win and also correct the server.
    table.back_end().database.run("UPDATE worn_looks SET item = 'id_frame_noyer' WHERE place = 'identity_0'");
    EXPECT_EQ(start().get_equipped_id("identity_0"), "id_frame_craie") << "the choice made on this device wins";
    EXPECT_EQ(stored(), (Json{{"identity_0", "id_frame_craie"}, {"identity_1", ""}}));

    // Signing out removes the choice from the device but mustn't clear it on the server.
    phone.manager->logout_async();
    table.step(0.05, 20);
    EXPECT_FALSE(user_folder().exists("player_customization.json"));
    EXPECT_EQ(stored(), (Json{{"identity_0", "id_frame_craie"}, {"identity_1", ""}}))
        << "the choice is kept for the next sign-in";
}

TEST_F(Purse, IsCachedForOfflineUseAndIgnoresOlderRevisions)
{
    PurseDevice& phone = add("zoe@example.com");
    phone.tree.make_current();
    const auto view = [](int revision, int coins) {
        return Json{{"revision", revision}, {"wallet", {{"coins", coins}}}};
    };
    // Counting from the current revision makes the first view below newer than what the server has
    // sent.
    const std::int64_t now = int_in(phone.economy->get_server_view(), "revision");
    phone.economy->apply_server_view({{"revision", now + 5}, {"wallet", {{"coins", 70}}}});
    // One revision older than the view before, so its 90 coins must be ignored, just like those of
    // revision 1.
    phone.economy->apply_server_view({{"revision", now + 4}, {"wallet", {{"coins", 90}}}});
    phone.economy->apply_server_view(view(1, 90));
    EXPECT_EQ(phone.economy->get_coins(), 70);
    // With the network cut, the restarted manager can have the 70 coins only from its cache.
    phone.network.set_cut(true);
    phone.start();
    EXPECT_EQ(phone.economy->get_coins(), 70);
}

TEST_F(Purse, IsClearedWhenAnotherPlayerSignsIn)
{
    PurseDevice& phone = add("zoe@example.com");
    // Together with the first 100 coins this makes 400, and the item shows whether the inventory
    // is cleared too.
    books().pay(phone.manager->get_user_id(), {.coins = 300, .item = "skin_chapeau"}, "test", "gift");
    EXPECT_TRUE(bool_in(table.done(phone, phone.economy->refresh_async()), "ok"));
    EXPECT_EQ(phone.economy->get_coins(), 400);
    phone.manager->logout_async();
    table.step(0.05, 20);
    EXPECT_TRUE(table.done(phone, phone.manager->signup_email_async("ines@example.com", "12345678")).ok);
    // Checked before the new player's purse has arrived: 0 coins are right here, while 400 would
    // be those of the player before.
    EXPECT_EQ(phone.economy->get_coins(), 0);
    EXPECT_FALSE(phone.economy->owns("skin_chapeau"));
    EXPECT_TRUE(table.done(phone, phone.manager->ensure_online_ready_async()));
    table.step(0.05, 10);
    EXPECT_EQ(phone.economy->get_coins(), 100);
}

TEST_F(Purse, AGrantIsClaimedOnceEvenIfTheReplyIsLost)
{
    PurseDevice& phone = add("zoe@example.com");
    books().grant(phone.manager->get_user_id(), {.gems = 15}, "Merci !", "test", "thanks");
    table.done(phone, phone.economy->refresh_async());
    ASSERT_EQ(phone.economy->get_pending_grants().size(), 1u);
    // The server gets the claim and carries it out, but its answer is dropped. The client has to
    // ask again, and must still end up with 15 gems and not 30.
    phone.network.lost_answers = 1;
    const std::string grant = text_in(phone.economy->get_pending_grants()[0], "grantId");
    const Json reply = table.done(phone, phone.economy->claim_grant_async(grant));
    EXPECT_TRUE(bool_in(reply, "ok"));
    EXPECT_EQ(int_in(dictionary_in(reply, "reward"), "gems"), 15);
    EXPECT_EQ(phone.economy->get_gems(), 15);
    EXPECT_TRUE(phone.economy->get_pending_grants().empty());
}

/// Only a game that has played without a back end has such a profile.
TEST_F(Purse, ALocalProfileIsMovedToTheBackEndOnce)
{
    PurseDevice& phone = add("zoe@example.com");
    const std::string profile = R"({"wallet": {"coins": 30, "gems": 2}, "view": {"inventory": ["skin_chapeau"]}})";
    user_folder().write("economy.json", profile);
    table.done(phone, phone.economy->refresh_async());
    EXPECT_TRUE(user_folder().exists("economy.json")) << "this back end doesn't take over profiles";

    std::vector<std::string> requests;
    // Connected only now, so the refresh above isn't among the requests counted below.
    phone.network.requested.connect(
        phone.economy, [&](const HttpRequest& request) { requests.push_back(request.body); });
    const std::int64_t now = int_in(phone.economy->get_server_view(), "revision");
    // The revision grows with the coins, so the reply with 37 counts as newer than the one with 7.
    const auto reply_with = [&](int coins) {
        const Json economy{{"revision", now + coins}, {"wallet", {{"coins", coins}}}};
        return HttpReply{200, to_text(Json{{"economy", economy}, {"ok", true}})};
    };
    // Each refresh uses two answers: one for the view and one for the move of the profile. The
    // first move fails with 503 and the second succeeds, with 7 + 30 = 37 coins.
    phone.network.answers = {reply_with(7), {503}, reply_with(7), reply_with(37)};
    table.done(phone, phone.economy->refresh_async());
    EXPECT_TRUE(user_folder().exists("economy.json")) << "the back end didn't reply";
    table.done(phone, phone.economy->refresh_async());
    EXPECT_EQ(phone.economy->get_coins(), 37);
    EXPECT_FALSE(user_folder().exists("economy.json"));
    // The profile is kept unchanged under another name, where it no longer starts a move.
    EXPECT_EQ(user_folder().read("economy.migrated.json"), profile);
    ASSERT_EQ(requests.size(), 4u);
    // The last request is the repeated move, which must still carry the inventory.
    EXPECT_NE(requests[3].find("skin_chapeau"), std::string::npos) << requests[3];
}
