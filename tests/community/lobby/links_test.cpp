/*
 * Checks how links to a private room are handled, from the address to the open room. Zoé's game
 * hosts the room, and Max's DeepLinkManager receives the addresses: submit_url() accepts or
 * refuses one, and try_open_pending() follows it, or keeps it until the player is free. Since
 * run() steps both games, the fixture makes Max's game current again before it uses his services.
 */
#include "game/community/lobby/deep_link_manager.h"
#include "game/home/menus/terms/terms_acceptance.h"
#include "game/interface/display/notices.h"
#include "tests/community/lobby/gathering.h"

namespace {

struct Heard : Notices {
    // Titles are joined without a separator, so a repeated notice would show up as a doubled text.
    void notify_local(const std::string& title, const std::string&, const std::string&) override { titles += title; }
    std::string titles;
};

/// Zoé hosts a private room. Max is on the home screen, and opens links.
struct Links : Gathering {
    Links()
    {
        add("Zoé");
        press(*homes[0], "CreateRoomButton");
        room = "tamoludo://join/" + homes[0]->manager->private_match_code;
        player = &add("Max");
        player->tree.make_current();
        player->tree.provide_service<Notices>(heard);
        links = &service<DeepLinkManager>();
        go_home();
    }
    void go_home()
    {
        player->tree.make_current();
        player->nav->reset(std::string(MainMenu::SCENE));
        run(1);
        player->tree.make_current();
    }
    void follow(const std::string& url)
    {
        player->tree.make_current();
        EXPECT_TRUE(links->submit_url(url));
        links->try_open_pending();
        run(2);
        player->tree.make_current();
    }
    // An open room is not enough, since Max can host one himself: the match must be Zoé's.
    bool is_in_room() const { return player->room() && player->manager->match_id == homes[0]->manager->match_id; }

    Heard heard;
    Home* player;
    DeepLinkManager* links;
    std::string room;
};

}

TEST_F(Links, OnlyValidLinksOpenARoom)
{
    // ABC23O differs from the valid ABC234 only in its last character, so the letter O is not
    // accepted in a code.
    for (const char* url : {"ABC234", "https://evil.example/join/?c=ABC234", "file:///etc/passwd",
             "https://evil.example/?then=tamoludo://join/ABC234", "tamoludo://join/", "tamoludo://join/ABC23O",
             "tamoludo://join/?c=<b>&/ABC234", "tamoludo://jöin/ABC234", "tamoludo://tournoi/ABC234",
             "TAMOLUDO://club/?c=ABC234", "--server=evil", "tamoludo://join/ABC234\n--server=evil"})
        EXPECT_FALSE(links->submit_url(url)) << url;
    EXPECT_FALSE(links->has_pending());

    int opened = 0;
    player->tree.scene_changed.connect([&] { opened++; });
    for (int i = 0; i < 10'000; i++) {
        EXPECT_FALSE(links->submit_url("https://evil.example/" + std::to_string(i) + "/join/?c=ABC234"));
        links->submit_url("tamoludo://join/ABC234"); // only the last link counts
    }
    // Replaces the pending ABC234. Had the earlier links been queued, more than two scenes would
    // open.
    follow(room);
    EXPECT_TRUE(is_in_room());
    EXPECT_EQ(opened, 2) << "the screen for online play, and the room";
}

TEST_F(Links, WaitUntilThePlayerIsFree)
{
    player->nav->reset(std::string(ModeSelectOnline::SCENE), {std::string(MainMenu::SCENE)});
    run(1);
    press(*player, "CreateRoomButton");
    // Max's own room: the link is valid, but there is nothing to open, so it is dropped instead of
    // waiting.
    follow("tamoludo://join/" + player->manager->private_match_code);
    EXPECT_FALSE(links->has_pending()) << "the player is already in that room";
    follow(room);
    follow(room);
    EXPECT_EQ(heard.titles, "Invitation reçue") << "the second link is not announced again";
    EXPECT_FALSE(is_in_room());
    // Back on the home screen Max is free, and the waiting link opens without being submitted
    // again.
    go_home();
    run(2);
    EXPECT_TRUE(is_in_room());

    follow(room);
    player->tree.clock().advance(601);
    go_home();
    run(2);
    EXPECT_FALSE(is_in_room()) << "the link has expired";
    EXPECT_FALSE(links->has_pending());
}

TEST_F(Links, ARepeatedIntentIsHandledOnce)
{
    // Reports the same occasion at both resumes, so the second must be ignored although Max has
    // left the room by then.
    links->intent_reader = [this] { return DeepLinkManager::Intent{"this occasion", room}; };
    for (const bool is_new : {true, false}) {
        player->tree.make_current();
        player->device.resumed.emit();
        run(2);
        EXPECT_EQ(is_in_room(), is_new);
        go_home();
    }
}

TEST_F(Links, WaitUntilTheTermsAreAccepted)
{
    player->device.script().has_display = true;
    player->manager->disconnect_all();
    follow(room);
    EXPECT_FALSE(is_in_room());
    TermsAcceptance::accept();
    player->manager->ensure_online_ready_async(); // the home screen does this once the terms are accepted
    // Nobody submits the link again: it has to survive the wait for the terms and open by itself.
    run(2);
    EXPECT_TRUE(is_in_room());
}
