#pragma once
#include "engine/platform/scripted_device.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/ludo/match/open.h"
#include "tests/connections/online/online_game.h"

/// The services of a player who is online without a screen. The back end is shared with `other`, or new.
struct OnlineDevice {
    explicit OnlineDevice(
        OnlineDevice* other, const ServerSettings& settings = {.calls = {1e9, 1e9}, .frames = {1e9, 1e9}})
        : network(other ? tree.start_service<InsideNetwork>(other->network.shared_back_end())
                        : tree.start_service<InsideNetwork>(settings))
    {
        // All players have the same time of day. It begins at noon, far from the end of a day or week.
        constexpr std::int64_t DAY = 24 * 3600'000;
        Clock& clock = tree.clock();
        clock.set_unix_milliseconds(
            other ? other->tree.clock().unix_milliseconds() : clock.unix_milliseconds() / DAY * DAY + DAY / 2);
        tree.provide_service<Device>(device);
        tree.provide_service<Network>(network);
        tree.provide_service<HomeServer>(tree.start_service<InsideServer>());
        tree.start_service<SettingsManager>();
        open_match(tree);
        tree.start_service<NavStack>().simulated = true;
    }

    FreshUserFolder folder;
    ScriptedDevice device;
    Tree tree;
    InsideNetwork& network;
    NetworkManager* manager = nullptr;
};

/// Several players, each with their own `OnlineDevice`. Their trees run in turn.
template <class Player> struct OnlineTable {
    ~OnlineTable() { end_all_games(); }
    void end_all_games()
    {
        // Each device restores the user folder of the one before it, so the last one must end first
        while (!players.empty())
            players.pop_back();
    }
    template <class... Given> Player& add(Given... given)
    {
        Player* host = players.empty() ? nullptr : players[0].get();
        Player& player = *players.emplace_back(std::make_unique<Player>(host, given...));
        // Each device must have connected before the next one gets its own folder.
        EXPECT_TRUE(done(player, player.manager->ensure_online_ready_async()));
        return player;
    }

    void step(double seconds = 0.05, int times = 1)
    {
        for (int i = 0; i < times; i++)
            for (const auto& player : players)
                player->tree.step(seconds);
    }
    template <class T> T done(Player& player, const Task<T>& task)
    {
        for (int i = 0; task.is_running() && i < 400; i++)
            step();
        player.tree.make_current();
        EXPECT_TRUE(task.is_done());
        return task.is_done() ? task.result() : T();
    }
    /// The first player opens a private room, and the others join it.
    void meet(const std::string& variant = "")
    {
        NetworkManager& host = *players[0]->manager;
        players[0]->tree.make_current();
        const int size = std::max(2, int(players.size()));
        const std::string code = done(*players[0], host.create_private_match_async(size, Json::object(), variant));
        match_id = host.match_id;
        for (std::size_t i = 1; i < players.size(); i++) {
            players[i]->tree.make_current();
            EXPECT_TRUE(done(*players[i], players[i]->manager->join_match_by_code_async(code)).ok);
        }
        players[0]->tree.make_current();
    }
    /// The last player's phone ends the game without closing the connection. The player restarts it and returns to the
    /// same seat. Returns the former game, whose connection is still waiting.
    template <class... Given> std::unique_ptr<Player> start_anew(Given... given)
    {
        auto former = std::move(players.back());
        players.pop_back();
        former->tree.make_current();
        const std::string device = device_identifier();
        for (Line* line : back_end().lines.of(former->manager->get_user_id()))
            line->set_away(true);
        Player& player = *players.emplace_back(std::make_unique<Player>(players[0].get(), given...));
        user_folder().write(".device", device);
        EXPECT_TRUE(done(player, player.manager->ensure_online_ready_async()));
        const Json snapshot =
            done(player, player.manager->return_to_match_async(match_id, OnlineMatchType::PRIVATE, ""));
        EXPECT_TRUE(snapshot.is_object());
        MatchEntry::enter_match_again(snapshot);
        return former;
    }
    BackEnd& back_end() { return players[0]->network.back_end(); }

    std::vector<std::unique_ptr<Player>> players;
    std::string match_id;
};
