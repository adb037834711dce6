/*
 * Presses the buttons of the debug menu by their text and checks the effect in the game's managers
 * or in the labels of the menu. The menu runs against a test back end whose settings decide
 * whether debug requests are accepted: `Developer` turns development on, and `Player` keeps the
 * default settings. Both share the same setup, which connects first and then loads the purse and
 * the wheel.
 */
#include "engine/ui/interface.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/energy_manager.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/interface/theme/open.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/prizes/wheel/fortune_wheel_manager.h"
#include "game/shared/goods/looks.h"
#include "tests/connections/online/online_game.h"
#include "tools/gallery/workshop/debug/debug_cheat_menu.h"

namespace {

struct Developer : testing::Test {
    explicit Developer(ServerSettings settings = {.is_development = true}) : game(std::move(settings))
    {
        game.tree.start_service<Interface>();
        open_theme(game.tree);
        game.tree.start_service<EconomyManager>();
        game.tree.start_service<PlayerCustomizationManager>();
        game.tree.start_service<EnergyManager>();
        game.tree.start_service<BattlePassManager>();
        auto& wheel = game.tree.start_service<FortuneWheelManager>();
        menu = &game.tree.start_service<DebugCheatMenu>();
        // Each step is awaited, so that the tests start with a connection and loaded balances.
        game.done(game.manager->ensure_online_ready_async());
        game.done(service<EconomyManager>().refresh_async());
        game.done(wheel.refresh_async());
    }
    // Presses the first button with exactly this text, and fails the test if there is none.
    void press(const std::string& text)
    {
        for (Button* button : menu->all<Button>())
            if (button->text() == text) {
                button->press();
                // Gives the request behind the button half a second of game time to finish before
                // the test looks at the result.
                return game.tree.run_for(0.5);
            }
        ADD_FAILURE() << "there is no button " << text;
    }
    bool shows(const std::string& text) const
    {
        return std::ranges::any_of(menu->all<Label>(), [&](const Label* label) { return label->text() == text; });
    }

    OnlineGame game;
    // Belongs to the tree of `game`, so it is valid as long as `game` is.
    DebugCheatMenu* menu = nullptr;
};

// Differs from `Developer` only in the settings of the back end; the menu is started all the same.
struct Player : Developer {
    Player() : Developer(ServerSettings()) { }
};

}

TEST_F(Developer, CanChangeCoinsPointsAndEnergy)
{
    press("Définir");
    EXPECT_TRUE(shows("500"));
    press("-100");
    // 500 - 100 leaves 400, so taking 1000 has to stop at 0.
    press("-1000");
    EXPECT_EQ(service<EconomyManager>().get_coins(), 0) << "the balance never gets negative";
    press("+50");
    EXPECT_EQ(service<BattlePassManager>().get_current_xp(), 50);
    auto& energy = service<EnergyManager>();
    // The first element is written as a pair to give the list its type. The order matters: "-1" is
    // pressed with no energy left, to show that it stays at 0.
    for (const auto& [button, left] : {std::pair("Vide", 0), {"-1", 0}, {"Plein", energy.get_max_energy()}}) {
        press(button);
        EXPECT_EQ(energy.get_energy(), left) << button;
    }
}

TEST_F(Developer, CanUnlockAndLockAllPlateItems)
{
    const auto& items = CustomizationCatalog::shared().all();
    const auto owned = [&] {
        return std::size_t(
            std::ranges::count_if(items, [](const auto& item) { return service<EconomyManager>().owns(item.id); }));
    };
    // A new player may own some items already, so the reset is compared with this count and not
    // with 0.
    const std::size_t before = owned();
    press("Tout débloquer");
    EXPECT_EQ(owned(), items.size());
    EXPECT_TRUE(shows(fmt::format("{0} / {0}", items.size())));
    press("Réinit.");
    EXPECT_EQ(owned(), before);
}

TEST_F(Developer, CanForceTheResultOfTheWheel)
{
    press("+5 tours");
    EXPECT_TRUE(shows("+5 tours"));
    auto& wheel = service<FortuneWheelManager>();
    // Set on the manager directly, since the spin is also started without the menu.
    wheel.debug_force_next = "EPIC";
    game.done(wheel.spin_async());
    EXPECT_FALSE(shows("+5 tours")) << "the message disappears after the spin";
    press("10k");
    EXPECT_TRUE(shows("OK (console)"));
}

// The buttons can still be pressed, but the back end refuses, and the menu has to show its error.
TEST_F(Player, TheMenuChangesNothingOnARealBackEnd)
{
    const int coins = service<EconomyManager>().get_coins();
    press("+10000");
    press("Tout débloquer");
    EXPECT_EQ(service<EconomyManager>().get_coins(), coins);
    press("+5 tours");
    EXPECT_TRUE(shows("DEBUG_DISABLED"));
}
