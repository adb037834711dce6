/*
 * Starts the services for online play and makes them available to the rest of the game through the
 * tree. One NetworkManager serves as transport, match link and match server alike. Two handlers
 * then stay connected: one leaves a match whose player is in a menu, the other gives each match
 * scene that is entered a NetworkController.
 */
#include "game/connections/online/open.h"
#include "engine/net/internet.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/connections/online/analytics_manager.h"
#include "game/connections/online/live_stats.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/matches/network_controller.h"
#include "game/connections/online/matches/seat_names.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/remote_config.h"
#include "game/connections/online/session/home_server.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"

void open_online(Tree& tree)
{
    // A network or home server that has been provided beforehand is kept, and the usual one isn't
    // started.
    if (!tree.find_service<Network>())
        tree.provide_service<Network>(tree.start_service<Internet>());
    if (!tree.find_service<HomeServer>())
        tree.provide_service<HomeServer>(tree.start_service<HostedServer>());
    // Comes before the identity, the seat names and the configuration, since these connect to its
    // signals when they become ready.
    auto& manager = tree.start_service<NetworkManager>();
    tree.provide_service<BackendTransport>(manager);
    tree.provide_service<MatchLink>(manager);
    tree.provide_service<MatchServer>(manager);
    tree.start_service<PlayerIdentity>();
    tree.provide_service<MatchPeople>(tree.start_service<SeatNames>());
    // A player who sees a menu isn't playing: the board has failed to open, or they have left just as the match began.
    // Leave the match then, so that the others don't wait for them.
    tree.scene_changed.connect(&manager, [&tree, &manager] {
        const std::string path = scenes::path_of(*tree.current_scene());
        const bool is_menu = path.starts_with("scenes/ui/") && path != NavStack::LOADING_SCENE
            && path != MatchEntry::LOBBY_SCENE; // which leads to the board
        // An id without a start message isn't enough, since such a match hasn't begun for this
        // player yet.
        if (is_menu && !manager.match_id.empty() && !manager.last_match_start().empty())
            manager.leave_match_async();
    });
    tree.start_service<RemoteConfig>();
    tree.start_service<LiveStats>();
    tree.start_service<AnalyticsManager>();
    // Runs for offline matches too, where the controller's `setup` stops before it reaches the
    // network manager.
    service<MatchOpening>().entered.connect(
        [](MatchScene& match) { match.game_root().add<NetworkController>().setup(service<TurnManager>()); });
}
