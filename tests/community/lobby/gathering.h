#pragma once
#include "game/community/lobby/open.h"
#include "game/community/lobby/private_lobby_screen.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/player_identity.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/talk/chat/open.h"
#include "tests/home/menus/desk.h"

/// A player with a game of their own.
struct Home : Desk {
    explicit Home(std::shared_ptr<BackEnd> back_end = nullptr) : Desk(std::move(back_end))
    {
        open_chat(tree);
        open_lobby(tree);
        manager = &service<NetworkManager>();
    }
    void TestBody() override { }

    /// Returns the screen of the private room, or null if another screen is open.
    PrivateLobbyScreen* room() const { return dynamic_cast<PrivateLobbyScreen*>(tree.current_scene()); }
    std::vector<LobbySeatTag*> seats() const { return room()->all<LobbySeatTag>(); }
    std::string status() const { return part<Label>("StatusLabel").text(); }
    std::string chat() const { return room()->all<LobbyChatDock>()[0]->log_text(); }

    NetworkManager* manager;
};

/// Several players who play with each other.
struct Gathering : testing::Test {
    ~Gathering() override
    {
        while (!homes.empty())
            homes.pop_back();
    }
    /// Adds a player, who opens the screen for online play.
    Home& add(const std::string& name, bool is_guest = false)
    {
        scenes::forget_all(); // all games register the same scenes
        auto back_end = homes.empty() ? first_back_end : homes[0]->network->shared_back_end();
        Home& home = *homes.emplace_back(std::make_unique<Home>(std::move(back_end)));
        home.nav->push(std::string(ModeSelectOnline::SCENE));
        if (!is_guest) {
            const auto account = home.manager->signup_email_async(name + "@example.com", "12345678");
            run(1);
            EXPECT_TRUE(account.is_done());
        }
        const auto online = home.manager->ensure_online_ready_async();
        run(1);
        const auto naming = home.manager->set_display_name_async(name);
        run(1);
        EXPECT_TRUE(online.is_done() && naming.is_done());
        return home;
    }
    void run(double seconds)
    {
        for (int i = 0; i < int(seconds * 60); i++)
            for (const auto& home : homes)
                home->tree.step(1.0 / 60);
    }
    void press(Home& home, Button& button)
    {
        home.tree.make_current();
        button.press();
        run(0.5);
    }
    void press(Home& home, std::string_view button) { press(home, home.part<Button>(button)); }
    void befriend(Home& one, Home& other)
    {
        const auto send_request = [this](Home& from, Home& to) {
            from.tree.make_current();
            const auto sent = service<SocialManager>().send_friend_request_async(to.manager->get_user_id());
            run(0.5);
            EXPECT_TRUE(sent.is_done() && sent.result().ok);
        };
        send_request(one, other);
        send_request(other, one);
    }
    /// The first player opens a room, and the others join with its code.
    void meet(int people)
    {
        static constexpr const char* NAMES[] = {"Zoé", "Naïm", "Inès", "Malo"};
        for (int i = 0; i < people; i++)
            add(NAMES[i]);
        press(*homes[0], "CreateRoomButton");
        for (int i = 1; i < people; i++)
            join(*homes[std::size_t(i)], homes[0]->manager->private_match_code);
    }
    void join(Home& home, const std::string& code)
    {
        press(home, "JoinButton");
        home.part<TextField>("JoinCodeEdit").set_text(code);
        press(home, "JoinConfirmButton");
    }

    std::shared_ptr<BackEnd> first_back_end; ///< shared by all players; set it to test with a certain back end
    std::vector<std::unique_ptr<Home>> homes;
};
