/*
 * Earns experience for one player and checks which rewards of the season pass are paid, and how
 * often. Season wraps a back end and a client: earn() pays directly into the purse, claim() goes
 * through the remote call like a real device, and coins() shows what has been gained since the
 * start. The tests repeat most claims, since a repeated call must not pay twice. The last test
 * restarts the back end on the same folder to see the change to a new season.
 */
#include "engine/files/folder.h"
#include "server/season/season_pass.h"
#include "tests/server/client.h"

namespace {

struct Season : Direct {
    explicit Season(ServerSettings settings = {}) : Direct(std::move(settings)) { }

    // Numbers the payments, so that no two of them carry the same reference.
    void earn(const Worth& worth) { economy().pay(zoe.user_id, worth, "test", std::to_string(++number)); }
    std::string claim(Client& device, int tier, const char* track = "free")
    {
        const Json answer = device.call("rpc_economy_claim_pass", {{"tier", tier}, {"track", track}});
        // Empty if the reward was paid by this call.
        return bool_in(answer, "replayed") ? "replayed" : text_in(answer, "error");
    }
    Json view() { return zoe.call("rpc_economy_state")["economy"]; }
    Economy& economy() { return back_end.part<Economy>(); }
    // Leaves out the 100 coins which a new player starts with.
    std::int64_t coins() { return economy().purse(zoe.user_id).coins - 100; }

    Client zoe{*this, "the device of Zoe"};
    int number = 0;
};

}

TEST(SeasonPass, PaysEachReachedTierOnce)
{
    Season s;
    // The same device name leads to the same account, so a claim on one is known on the other.
    Client tablet(s, "the device of Zoe");
    // 240 points reach tier 3 but not tier 4.
    s.earn({.xp = 240});
    EXPECT_EQ(s.zoe.call("rpc_economy_claim_pass", {{"tier", 3}})["claimed"],
        Json::array({{{"tier", 3}, {"track", "free"}, {"coins", 20}}}));
    EXPECT_EQ(s.claim(tablet, 3), "replayed");
    EXPECT_EQ(s.claim(s.zoe, 4), "not_reached");
    EXPECT_EQ(s.claim(s.zoe, 3, "premium"), "premium_required");
    EXPECT_EQ(s.claim(s.zoe, 31), "unknown_tier");
    EXPECT_EQ(s.coins(), 20);

    EXPECT_EQ(s.zoe.call("rpc_economy_unlock_premium")["error"], "insufficient_funds");
    s.earn({.gems = 1100});
    for (int times = 0; times < 2; times++) // the second call has the same effect as after a lost reply
        EXPECT_TRUE(s.zoe.call("rpc_economy_unlock_premium")["ok"]);
    // 1100 - 500 = 600: the second call succeeded without charging again.
    EXPECT_EQ(s.economy().purse(s.zoe.user_id).gems, 600);

    // Three tiers on two tracks make six rewards. One was claimed above, so five are left, and
    // then none.
    for (const std::size_t paid : {5u, 0u}) {
        const Json answer = s.zoe.call("rpc_economy_claim_pass", {{"all", true}});
        EXPECT_EQ(answer["claimed"].size(), paid);
        EXPECT_EQ(answer["economy"]["passClaimed"], Json({{"free", {1, 2, 3}}, {"premium", {1, 2, 3}}}));
    }
    EXPECT_EQ(s.coins(), 60);
    EXPECT_TRUE(s.economy().owns(s.zoe.user_id, "anim_tease"));
    EXPECT_TRUE(s.view()["premium"]);
}

TEST(SeasonPass, ContinuesAfterTheLastTier)
{
    Season s;
    // Each 600 points beyond 8470 count as one more step: 1200 / 600 = 2, and each pays 40 coins.
    s.earn({.xp = 8470 + 1200});
    for (int times = 0; times < 2; times++)
        EXPECT_EQ(s.zoe.call("rpc_economy_claim_prestige")["economy"]["prestigeClaimed"], 2);
    EXPECT_EQ(s.coins(), 80);
}

TEST(SeasonPass, ANewSeasonPaysUnclaimedRewards)
{
    const FreshUserFolder folder;
    // The database must be kept in a folder, as the next back end has to find the same player.
    const ServerSettings settings{.folder = user_folder().path_of("")};
    {
        Season s(settings);
        s.earn({.gems = 500, .xp = 8470 + 600});
        s.zoe.call("rpc_economy_unlock_premium");
        EXPECT_EQ(s.claim(s.zoe, 1), "");
        EXPECT_EQ(s.coins(), 20);
        // Pretends that this was the previous season.
        s.back_end.database.run(
            "UPDATE seasons SET id = 'season_00', record = replace(record, 'season_01', 'season_00')");
    }
    // The first start pays what was left unclaimed. The second must change nothing, neither the
    // coins nor the number of notifications.
    for (int times = 0; times < 2; times++) {
        Season s(settings);
        const Json view = s.view();
        // The sum includes the 20 coins claimed before the restart, so tier 1 isn't paid again.
        // The 40 are for the one step of 600 points after the last tier.
        EXPECT_EQ(s.coins(), 610 + 310 + 40);
        EXPECT_EQ(view["xp"], 0);
        EXPECT_FALSE(view["premium"]);
        EXPECT_EQ(view["prestigeClaimed"], 0);
        EXPECT_EQ(view["passClaimed"], Json({{"free", Json::array()}, {"premium", Json::array()}}));
        EXPECT_TRUE(s.economy().owns(s.zoe.user_id, "skin_lanterne"));
        EXPECT_EQ(s.zoe.call("list_notifications")["notifications"].size(), 1u)
            << "a notification explains the new season";
        EXPECT_EQ(s.claim(s.zoe, 1), "not_reached") << "a repeated call after the change is refused";
    }
}
