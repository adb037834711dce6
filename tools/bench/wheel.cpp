/*
 * Keeps the wheel of fortune turning and reports the frame rate. BenchWheel opens the modules by
 * way of SeenMatch, goes online, gets spins and changes to the wheel's screen. After that, each
 * measured frame is one call of turn(), which starts a new spin whenever the last one is over.
 */
#include "engine/scene/worker.h"
#include "game/belongings/economy/open.h"
#include "game/belongings/looks/open.h"
#include "game/belongings/shop/open.h"
#include "game/connections/online/open.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/open.h"
#include "game/interface/settings_screen/open.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/prizes/season/open.h"
#include "game/prizes/wheel/fortune_wheel_screen.h"
#include "game/prizes/wheel/open.h"
#include "game/shared/goods/looks.h"
#include "game/table/nameplate/open.h"
#include "tools/bench/bench.h"
#include "tools/bench/seen_match.h"

namespace {

/// A player at the wheel of fortune, with enough spins.
struct BenchWheel : SeenMatch {
    // `_open_modules` is static because the base class calls it before the BenchWheel itself has
    // been built.
    BenchWheel() : SeenMatch(SettingsManager::LOW, 1, _open_modules)
    {
        // Each wait_for steps the tree until its task has ended, so these three steps run strictly
        // one after the other.
        wait_for(service<NetworkManager>().ensure_online_ready_async());
        auto& wheel = service<FortuneWheelManager>();
        wait_for(wheel.refresh_async());
        wait_for(wheel.debug_grant_spins_async(1000));
        tree.change_scene(FortuneWheelScreen::SCENE);
        for (int i = 0; i < 60; i++)
            frame();
    }
    /// Runs a frame and keeps the wheel turning: each prize is dismissed.
    void turn()
    {
        // Throws std::bad_cast if another screen is the current one.
        auto& screen = dynamic_cast<FortuneWheelScreen&>(*tree.current_scene());
        // Between two spins the tree is stepped without drawing until a press has started the next
        // spin. The time of these steps still counts.
        while (screen.state() != FortuneWheelScreen::REQUESTING && screen.state() != FortuneWheelScreen::LANDING) {
            // Finds the buttons by their labels, so these two texts have to match the screen's.
            // Otherwise nothing is pressed and the loop does not get to the next spin.
            for (auto* button : screen.all<Button>())
                if (button->is_shown() && (button->text() == "TOURNER" || button->text() == "Tourner encore"))
                    button->press();
            tree.step(1.0 / 60);
        }
        frame();
    }

private:
    static void _open_modules(Tree& tree)
    {
        tree.start_service<Worker>(0);
        tree.provide_service<Network>(tree.start_service<InsideNetwork>(ServerSettings{.is_development = true}));
        tree.provide_service<HomeServer>(tree.start_service<InsideServer>());
        // The modules open in the order of this list, after the services above have been provided.
        for (const auto open : {open_navigation, open_online, open_settings_screen, open_nameplate, open_economy,
                 open_looks, open_shop, open_season, open_wheel})
            open(tree);
        for (const Good& sticker : StickerCatalog::shared().all()) // as the stickers' own module does
            IconCatalog::add_picture(sticker.id, "pictures/reactions/" + sticker.id + ".png");
    }
};

}

MEASURE(wheel_fps, "frames a second while the wheel of fortune turns, drawn by software")
{
    BenchWheel bench;
    return frames_per_second([&] { bench.turn(); });
}
