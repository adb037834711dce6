#pragma once
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/game_events.h"
#include <gtest/gtest.h>

/// The online services of a player's game, with a back end of its own on the same clock.
struct OnlineGame {
    explicit OnlineGame(ServerSettings settings = {.is_development = true})
        : network(tree.start_service<InsideNetwork>(std::move(settings))),
          settings(tree.start_service<SettingsManager>()),
          events(tree.start_service<GameEvents>())
    {
        tree.provide_service<Network>(network);
        tree.provide_service<HomeServer>(tree.start_service<InsideServer>());
        start();
        network.requested.connect([this](const HttpRequest& request) { requests.push_back(request); });
    }
    /// Starts the game, or restarts it on this device.
    void start()
    {
        if (manager)
            manager->queue_free();
        manager = &tree.start_service<NetworkManager>();
        tree.provide_service<BackendTransport>(*manager);
    }

    /// Runs until the task ends, for at most `seconds`.
    template <class T> T done(const Task<T>& task, double seconds = 30)
    {
        for (double passed = 0; task.is_running() && passed < seconds; passed += 0.05)
            tree.step(0.05);
        EXPECT_TRUE(task.is_done());
        if constexpr (!std::is_void_v<T>)
            return task.is_done() ? task.result() : T();
    }

    FreshUserFolder folder;
    Tree tree;
    InsideNetwork& network;
    SettingsManager& settings;
    GameEvents& events;
    NetworkManager* manager = nullptr;
    std::vector<HttpRequest> requests;
};
