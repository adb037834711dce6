/*
 * Runs the game's online services over real sockets and the machine's own clock, where other tests
 * step a simulated network. `RealGame` starts the services in one tree, and its waiting methods
 * step that tree until a condition holds or a task ends. Both tests let two games use one user
 * folder, since that folder is how a game finds a server that is already running.
 */
#include "engine/files/folder.h"
#include "engine/net/internet.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "game/connections/online/session/home_server.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/settings/settings_manager.h"
#include <gtest/gtest.h>

namespace {

/// A game with real sockets, threads and time.
struct RealGame {
    RealGame()
    {
        tree.start_service<Mailbox>();
        tree.start_service<Worker>();
        tree.start_service<SettingsManager>();
        tree.provide_service<Network>(tree.start_service<Internet>());
        home = &tree.start_service<HostedServer>();
        tree.provide_service<HomeServer>(*home);
        manager = &tree.start_service<NetworkManager>();
    }

    // Checks the condition before each step, so one that already holds costs no time. The
    // millisecond of sleep leaves the other threads time to work. After 20 seconds the condition
    // is evaluated once more and returned.
    bool until(const std::function<bool()>& is_so)
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!is_so() && std::chrono::steady_clock::now() < end) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            tree.step(0.001);
        }
        return is_so();
    }
    template <class T> T done(const Task<T>& task)
    {
        EXPECT_TRUE(until([&] { return !task.is_running(); }));
        return task.result();
    }

    Tree tree;
    HostedServer* home = nullptr;
    NetworkManager* manager = nullptr;
};

}

TEST(RealNetwork, TheGamesOwnServerKeepsItsData)
{
    const FreshUserFolder folder;
    std::string user_id;
    {
        RealGame game;
        ASSERT_TRUE(game.done(game.manager->ensure_online_ready_async()));
        user_id = game.manager->get_user_id();
        EXPECT_TRUE(game.done(game.manager->set_display_name_async("Zoé")));
        // A second game with the same folder finds the server that the first one has started.
        RealGame other;
        ASSERT_TRUE(other.done(other.manager->ensure_online_ready_async()));
        EXPECT_EQ(other.manager->get_user_id(), user_id);
        // When that server ends, the second game starts its own.
        game.home->queue_free();
        // The removal is only queued, so the first game's tree needs a step, here one without
        // length.
        game.tree.step(0);
        EXPECT_TRUE(other.until([&] { return !other.manager->is_socket_connected(); }));
        EXPECT_TRUE(other.done(other.manager->ensure_online_ready_async()));
        EXPECT_EQ(other.manager->get_user_id(), user_id);
    }
    // Both earlier games have ended, but the folder outlives them. The same id and name can
    // therefore only come from what it holds.
    RealGame game;
    ASSERT_TRUE(game.done(game.manager->ensure_online_ready_async()));
    EXPECT_EQ(game.manager->get_user_id(), user_id);
    EXPECT_EQ(game.done(game.manager->fetch_account_async()).display_name, "Zoé");
}

TEST(RealNetwork, GamesStartedTogetherShareOneServer)
{
    const FreshUserFolder folder;
    RealGame one, other;
    // Both searches begin before either tree is stepped, so neither game can find a server that
    // the other has finished starting.
    const auto first = one.home->reach(), second = other.home->reach();
    // `until` steps only the tree of `other`. The condition has to step the first one as well, or
    // its task would never end.
    other.until([&] {
        one.tree.step(0.001);
        return !first.is_running() && !second.is_running();
    });
    ASSERT_TRUE(first.result() && second.result());
    EXPECT_EQ(first.result()->port, second.result()->port);
}
