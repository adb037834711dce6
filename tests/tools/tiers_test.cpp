/*
 * Converts a file of pass tiers that mixes old and new forms, compares the whole result, and runs
 * the tool again to show that it changes nothing more.
 */
#include "tests/tools/run_tool.h"

TEST(PassTiers, AreConvertedOnce)
{
    ToolFolder folder;
    // Tier 3 has old keys, tier 7 has new ones, and tier 6 has both for the free track.
    folder.write("pass.cfg", R"(; Season 0

[3]
xp_required = 240
free_reward_label = "Dé"
free_reward_coins = 50
free_reward_item_id = "die_menthe"
premium_reward_coins = 200

[6]
xp_required = 610
free = {"coins": 5}
free_reward_coins = 7
premium_reward_item_id = "die_givre"

[7]
free = {"coins": 1}
premium = {"coins": 2}
)");
    ASSERT_EQ(folder.run(LUDO_MIGRATE_PASS_TIERS " pass.cfg"), 0) << folder.log;
    // New lines go to the top of their section, and the others keep their order and spacing. In
    // tier 6 the existing `free` with 5 coins wins over the old key with 7.
    const std::string migrated = R"(; Season 0

[3]
free = {"coins":50,"item":"die_menthe","label":"Dé","rarity":"RARE"}
premium = {"coins":200,"rarity":"RARE"}
xp_required = 240

[6]
premium = {"item":"die_givre","rarity":"EPIC"}
is_milestone = true
xp_required = 610
free = {"coins": 5}

[7]
free = {"coins": 1}
premium = {"coins": 2}
)";
    EXPECT_EQ(folder.read("pass.cfg"), migrated);
    EXPECT_TRUE(
        folder.has_said("6 : migré, palier-phare.") && folder.has_said("2 migré(s), 1 déjà à jour, 0 échec(s)"));
    ASSERT_EQ(folder.run(LUDO_MIGRATE_PASS_TIERS " pass.cfg"), 0);
    EXPECT_TRUE(folder.has_said("0 migré(s), 3 déjà à jour, 0 échec(s)")) << folder.log;
    EXPECT_EQ(folder.read("pass.cfg"), migrated);

    // This tier has a free reward alone, which counts as a failure.
    folder.write("pass.cfg", "[1]\nfree_reward_coins = 5\n");
    EXPECT_EQ(folder.run(LUDO_MIGRATE_PASS_TIERS " pass.cfg"), 1) << "there is no reward for the premium track";
    EXPECT_EQ(folder.run(LUDO_MIGRATE_PASS_TIERS " none.cfg"), 1);
}
