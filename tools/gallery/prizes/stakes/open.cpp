/*
 * Registers a scene that prepares a player at the gallery's own back end and then moves on to the
 * choice of tables. The scene itself is an empty control; a node at the root of the tree does the
 * work. It goes online, changes coins and results directly at the back end, lets the client fetch
 * its balance again, and navigates last.
 */
#include "tools/gallery/prizes/stakes/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/interface/navigation/nav_stack.h"
#include "server/economy/economy.h"

namespace {

/// Prepares a player who has played enough matches for these tables, but can't afford the largest stake. Then opens the
/// choice of tables.
class Gambler final : public Node {
private:
    void ready() override { _enter(); }
    Task<> _enter()
    {
        auto* inside = find_service<InsideNetwork>();
        if (!inside || !co_await service<NetworkManager>().ensure_online_ready_async())
            co_return;
        const std::string id = service<NetworkManager>().get_user_id();
        BackEnd& back_end = inside->back_end();
        // This bypasses the client, whose own idea of the balance is out of date until the refresh
        // below.
        back_end.part<Economy>().charge(id, {.coins = 65}, "gallery", "");
        back_end.database.run("INSERT INTO played_results (user_id, mode, result, place, times) "
                              "VALUES ($1, 'quick', 'WIN', 1, 20)",
            id);
        co_await service<EconomyManager>().refresh_async();
        // Set before the navigation, so that the screen finds the flag when it is built.
        ModeSelectOnline::pending_open_stakes = true;
        service<NavStack>().reset(std::string(ModeSelectOnline::SCENE));
    }
};

}

void open_gallery_stakes(Tree& tree)
{
    scenes::add("scenes/test/stakes", [&tree] {
        // The node hangs on the root, not on the returned control, so it isn't part of the scene
        // that its own navigation replaces.
        tree.root().add<Gambler>();
        return std::make_unique<Control>();
    });
}
