/*
 * Signs a player in, books a gift on the back end and refreshes the client, then equips dice and
 * compares the announced ids, gathered in one string.
 */
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/open.h"
#include "game/belongings/looks/dice_skin_manager.h"
#include "game/belongings/looks/open.h"
#include "game/connections/online/session/network_manager.h"
#include "server/economy/economy.h"
#include "tests/home/menus/desk.h"

namespace {

/// A player who owns a die.
struct Dice : Desk {
    Dice()
    {
        open_economy(tree);
        open_looks(tree);
        service<NetworkManager>().ensure_online_ready_async();
        step(30);
        network->back_end().part<Economy>().pay(
            service<NetworkManager>().get_user_id(), {.item = "die_kiwi"}, "test", "gift");
        service<EconomyManager>().refresh_async();
        step(30);
        // Connected after the setup, so `heard` holds just what the test itself causes.
        dice().equipped_changed.connect(&listener, [this](const std::string& id) { heard += id + " "; });
    }
    static DiceSkinManager& dice() { return service<DiceSkinManager>(); }

    Object listener;
    std::string heard;
};

}

TEST_F(Dice, UseTheEquippedSkin)
{
    EXPECT_EQ(dice().get_equipped_id(), "die_classic");
    EXPECT_EQ(dice().get_owned().size(), 2u);
    // The second call asks for the die that is already worn: it succeeds but announces nothing.
    EXPECT_TRUE(CosmeticEquipService::equip("die_kiwi") && dice().equip("die_kiwi"));
    EXPECT_FALSE(dice().equip("die_minuit") || dice().equip("skin_tambour"));
    EXPECT_EQ(dice().get_equipped_definition().id, "die_kiwi");
    // An empty id brings back the classic die, hence the second id in `heard`.
    EXPECT_TRUE(dice().equip(""));
    EXPECT_EQ(heard, "die_kiwi die_classic ") << "one signal for each change";
}
