/*
 * Measures the processor use of a private room, once soon after its players have come and once
 * much later. Both measurements go through `_percent_after`, which opens the game's modules in a
 * `SeenMatch`, describes a full room to the network manager, changes to the lobby and lets time
 * pass before it measures.
 */
#include "engine/scene/worker.h"
#include "game/community/lobby/open.h"
#include "game/connections/friends/open.h"
#include "game/connections/invitations/open.h"
#include "game/connections/notifications/open.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/open.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/menus/open.h"
#include "game/interface/navigation/open.h"
#include "game/interface/settings_screen/open.h"
#include "game/talk/chat/open.h"
#include "tools/bench/bench.h"
#include "tools/bench/seen_match.h"

/// Returns the CPU use, in percent of one core, of a private room with four players. The measurement begins `seconds`
/// after the last player has joined.
static double _percent_after(double seconds)
{
    SeenMatch match(SettingsManager::LOW, 1, [](Tree& tree) {
        tree.start_service<Worker>(0);
        tree.provide_service<Network>(tree.start_service<InsideNetwork>());
        tree.provide_service<HomeServer>(tree.start_service<InsideServer>());
        open_navigation(tree);
        open_online(tree);
        open_settings_screen(tree);
        open_menus(tree);
        open_notifications(tree);
        open_friends(tree);
        open_invitations(tree);
        open_chat(tree);
        open_lobby(tree);
    });
    auto& network = service<NetworkManager>();
    network.match_id = "a room";
    // Set by hand rather than received from a back end. It has to be there before the scene
    // changes, so that the lobby finds all four seats taken when it opens.
    network.last_lobby_state = {{"mode", "private"}, {"playerCount", 4},
        {"seats", {{"0", "zoe"}, {"1", "naim"}, {"2", "ines"}, {"3", "malo"}}}, {"hostUserId", "zoe"}};
    match.tree.change_scene(MatchEntry::LOBBY_SCENE);
    // Time passes for the tree alone, without a picture: 40 seconds are about 2,400 steps.
    for (double now = 0; now < seconds; now += 1.0 / 60)
        match.tree.step(1.0 / 60);
    // Draws the lobby once, so that the work of its first picture stays out of the figure.
    match.frame();
    return match.idle_cpu_percent(10);
}

MEASURE(lobby_cpu_percent, "percent of one core used by a lobby whose four pawns turn")
{
    return _percent_after(1);
}
MEASURE(lobby_still_cpu_percent, "percent of one core used by a lobby whose pawns have come to rest")
{
    return _percent_after(40);
}
