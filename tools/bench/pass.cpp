/*
 * Measures the screen of the season pass: how long it takes to open, and its frame rate while the
 * tiers scroll. `BenchPass` sets up the game with a back end in the same process, connects, and
 * pays the player there. Both measurements then open the screen through `open`.
 */
#include "engine/scene/worker.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/open.h"
#include "game/belongings/looks/open.h"
#include "game/belongings/shop/open.h"
#include "game/connections/online/open.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/open.h"
#include "game/interface/settings_screen/open.h"
#include "game/prizes/pass/battle_pass_screen.h"
#include "game/prizes/pass/open.h"
#include "game/prizes/season/open.h"
#include "game/table/nameplate/open.h"
#include "server/economy/economy.h"
#include "tools/bench/bench.h"
#include "tools/bench/seen_match.h"

namespace {

/// A player in the middle of the season, with rewards to claim.
struct BenchPass : SeenMatch {
    BenchPass() : SeenMatch(SettingsManager::LOW, 1, _open_modules)
    {
        auto& network = service<NetworkManager>();
        // Has to be finished before the payment, which needs the user's id.
        wait_for(network.ensure_online_ready_async());
        service<InsideNetwork>().back_end().part<Economy>().pay(network.get_user_id(), {.xp = 2400}, "bench", "season");
        // The payment went straight to the back end, so the game has to fetch the new state before
        // the screen shows it.
        wait_for(service<EconomyManager>().refresh_async());
    }
    void open()
    {
        tree.change_scene(BattlePassDoor::SCENE);
        frame();
    }

private:
    // Static, because it is handed to the base class before this object's own part exists.
    static void _open_modules(Tree& tree)
    {
        tree.start_service<Worker>(0);
        tree.provide_service<Network>(tree.start_service<InsideNetwork>());
        tree.provide_service<HomeServer>(tree.start_service<InsideServer>());
        for (const auto open : {open_navigation, open_online, open_settings_screen, open_nameplate, open_economy,
                 open_looks, open_shop, open_season, open_pass})
            open(tree);
    }
};

}

MEASURE(pass_open_ms, "the season pass, from the tap to its first picture, drawn by software")
{
    BenchPass bench;
    return milliseconds_of([&] { bench.open(); },
        [&] {
            // An empty scene takes the place of the screen, so that each round opens it anew. The
            // frame after it belongs to the reset and isn't timed.
            bench.tree.change_scene(std::make_unique<Control>());
            bench.frame();
        });
}

MEASURE(pass_fps, "frames a second while the tiers of the season pass scroll, drawn by software")
{
    BenchPass bench;
    bench.open();
    // Lets the opening of the screen pass before the measurement.
    for (int i = 0; i < 90; i++)
        bench.frame();
    // Finds the scroll view from the inside, as the one above the first tier's cell. The reference
    // holds only while this scene stays open.
    auto& track = *bench.tree.current_scene()->all<PassTierCell>()[0]->above<ScrollView>();
    float step = 12;
    return frames_per_second([&] {
        // Turns round at either end, so that the tiers move however many frames are drawn. With a
        // largest offset of 100, the view goes up to 96, then back to 84.
        if (track.offset().x + step < 0 || track.offset().x + step > track.largest_offset().x)
            step = -step;
        track.set_offset(track.offset() + Vec2(step, 0));
        bench.frame();
    });
}
