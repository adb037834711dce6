/*
 * Starts the online services. Network and HomeServer get their usual implementation only where
 * none is provided yet, so one put there earlier is kept. Both are settled before NetworkManager
 * and the services after it start.
 */
#include "game/online/open.h"
#include "engine/net/internet.h"
#include "engine/scene/tree.h"
#include "game/online/analytics_manager.h"
#include "game/online/home_server.h"
#include "game/online/live_stats.h"
#include "game/online/network_manager.h"
#include "game/online/remote_config.h"

void open_online(Tree& tree)
{
    if (!tree.find_service<Network>())
        tree.provide_service<Network>(tree.start_service<Internet>());
    if (!tree.find_service<HomeServer>())
        tree.provide_service<HomeServer>(tree.start_service<HostedServer>());
    tree.provide_service<BackendTransport>(tree.start_service<NetworkManager>());
    tree.start_service<RemoteConfig>();
    tree.start_service<LiveStats>();
    tree.start_service<AnalyticsManager>();
}
