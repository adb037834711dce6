/*
 * Plays Zoé's side of the social features against a back end that runs within the test, and checks
 * what her screen shows. The fixture opens the screens and stops on the main menu; a test then
 * signs in, meets other players and navigates with go(). Zoé acts by pressing buttons through
 * touch(), while the others send requests as clients or are changed directly in the back end. Both
 * sides meet only after the tree has run for a while, so checks follow step(), done() or
 * run_for(). sign_in() has to come before me() and befriend(), which need her account.
 */
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/community/groups/open.h"
#include "game/community/lobby/open.h"
#include "game/community/lobby/private_lobby_screen.h"
#include "game/community/people/add_friend_modal.h"
#include "game/community/people/friend_row.h"
#include "game/community/people/open.h"
#include "game/community/people/player_actions_modal.h"
#include "game/community/people/player_card_modal.h"
#include "game/community/profile/open.h"
#include "game/community/social_hub/open.h"
#include "game/community/social_hub/social_hub_screen.h"
#include "game/community/standings/open.h"
#include "game/connections/countries/open.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/notifications/notification_center_screen.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/connections/notifications/notification_row.h"
#include "game/connections/notifications/notification_toast.h"
#include "game/connections/online/session/network_manager.h"
#include "game/connections/safety/open.h"
#include "game/connections/safety/report_modal.h"
#include "game/home/accounts/open.h"
#include "game/interface/navigation/nav_badges.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/ludo/match/match_people.h"
#include "game/talk/chat/open.h"
#include "game/talk/messages/open.h"
#include "server/friends/friends.h"
#include "server/notifications/notifications.h"
#include "tests/home/menus/desk.h"
#include "tests/server/client.h"

namespace {

/// Zoé on the home screen, and other players who use the same back end.
struct Hub : Desk {
    Hub()
    {
        open_countries(tree);
        open_chat(tree);
        open_lobby(tree);
        open_standings(tree);
        open_accounts(tree);
        open_profile(tree);
        open_messages(tree);
        open_groups(tree);
        open_safety(tree);
        open_people(tree);
        open_social_hub(tree);
        // A portrait size, which the screens are laid out for before the first one is shown.
        turn_to({390, 844});
        // The main menu lies at the bottom of the navigation stack, where the tests about going
        // back expect to find it.
        nav->push(std::string(NavStack::MAIN_MENU_SCENE));
        step(40);
    }
    // Runs the three tasks one after the other, so that a failure is reported at the task that
    // caused it and the name belongs to an existing account.
    void sign_in()
    {
        done(manager.signup_email_async("zoe@example.com", "12345678"));
        done(manager.set_display_name_async("Zoé"));
        done(manager.ensure_online_ready_async());
    }
    // Steps the tree until the task ends. The limit of 600 steps makes a task that hangs fail the
    // test instead of blocking it, and the ten steps at the end let the screen take in the result.
    template <class T> void done(const Task<T>& task)
    {
        for (int i = 0; task.is_running() && i < 600; i++)
            step();
        EXPECT_TRUE(task.is_done());
        step(10);
    }
    // Creates the account in the back end itself, so this works even while Zoé's connection is
    // cut. The client gets the token of a fresh session. The vector holds pointers, so the
    // returned reference stays valid when more players are met.
    Client& meet(const std::string& name)
    {
        BackEnd& back_end = network->back_end();
        auto& accounts = back_end.part<Accounts>();
        const std::string id = accounts.create({"email", name + "@example.com"});
        accounts.rename(id, name);
        return *others.emplace_back(std::make_unique<Client>(back_end, text_in(accounts.open_session(id), "token")));
    }
    std::string me() const { return manager.get_user_id(); }
    // Adds from both sides, because one side alone makes only a friend request. Needs a signed-in
    // Zoé, as me() is one of the two ids.
    void befriend(const Client& other)
    {
        auto& friends = network->back_end().part<Friends>();
        friends.add(other.user_id, me());
        friends.add(me(), other.user_id);
        service<NotificationManager>().synchronize_async();
        tree.run_for(6); // until all notices have disappeared
    }

    /// Returns all visible texts of the screen and of its dialogs, one per line.
    std::string seen()
    {
        std::string all;
        for (const Control* part : tree.current_scene()->all<Control>()) {
            const auto* label = dynamic_cast<const Label*>(part);
            const auto* button = dynamic_cast<const Button*>(part);
            // Controls that are neither labels nor buttons give an empty text and are skipped
            // below.
            const std::string text = label ? label->text() : button ? button->text() : "";
            if (part->is_shown() && !text.empty())
                all += text + "\n";
        }
        return all;
    }
    // Finds parts of texts too: "Max" is also seen on a screen that shows only "Maxence".
    bool sees(std::string_view text) { return seen().find(text) != std::string::npos; }
    std::string tabs()
    {
        std::string names;
        // Each name is followed by a space, also the last one, which is why the expected strings
        // end with a space.
        for (const Button* tab : part<SegmentedTabs>("Tabs").all<Button>())
            names += tab->text() + " ";
        return names;
    }
    /// Presses the row or the button with that text.
    void touch(std::string_view text)
    {
        // Only the first shown match in the order of the tree is pressed, so a test has to make
        // sure that an ambiguous text means the button it wants.
        for (Button* button : tree.current_scene()->all<Button>()) {
            // Rows are buttons that keep their title in a child label, so both places are
            // compared.
            const auto* title = button->find<Label>("TitleLabel");
            if (button->is_shown() && (button->text() == text || (title && title->text() == text))) {
                button->press();
                // Leaves the loop at once, since the press may have replaced the screen whose
                // buttons are being listed.
                return step(40);
            }
        }
        ADD_FAILURE() << "there is no button " << text << " on this screen:\n" << seen();
    }

    NetworkManager& manager = service<NetworkManager>();
    std::vector<std::unique_ptr<Client>> others;
};

}

TEST_F(Hub, RequiresAnAccount)
{
    go(SocialHubScreen::SCENE);
    for (int tab = 0; tab < 3; tab++) {
        choose("Tabs", tab);
        EXPECT_TRUE(sees("Un compte est requis"));
    }
    sign_in();
    // Opens the hub again, now with an account, to get the empty lists instead of the message.
    go(SocialHubScreen::SCENE);
    EXPECT_TRUE(sees("Aucun ami pour l'instant"));
    EXPECT_FALSE(sees("Mes parties"));
    choose("Tabs", 2);
    EXPECT_TRUE(sees("Aucune conversation"));
    // This button of the empty messages tab leads to the friends tab, where the next button is
    // found.
    touch("Voir mes amis");
    touch("Inviter un ami");
    EXPECT_TRUE(part<AddFriendModal>("AddFriendModal").is_shown());
}

TEST_F(Hub, FriendsCanBeAddedAndRemoved)
{
    sign_in();
    go(SocialHubScreen::SCENE);
    Client& max = meet("Max");
    max.call("add_friends", {{"ids", {me()}}});
    step(60);
    // The number on the tab counts the waiting request, not the friends: it is gone below once Max
    // has become one.
    EXPECT_EQ(tabs(), "Amis (1) Groupes Messages ");
    EXPECT_EQ(NavBadges::friend_requests_count(), 1);
    EXPECT_TRUE(service<NotificationManager>().all<NotificationToast>().empty())
        << "the open page already shows the request";
    touch("Max");
    EXPECT_TRUE(sees("Max veut être votre ami."));
    touch("Accepter");
    EXPECT_TRUE(sees("AMIS (1)\nMax\nEn ligne"));
    EXPECT_EQ(service<NotificationManager>().count(), 0);
    EXPECT_EQ(tabs(), "Amis Groupes Messages ");

    touch("Max");
    EXPECT_TRUE(sees("Inviter à jouer"));
    touch("Retirer de mes amis");
    touch("Annuler");
    // The first press asks for confirmation. The second one confirms, but only after the
    // connection has been cut, so that the request itself fails.
    touch("Bloquer");
    network->set_cut(true);
    touch("Bloquer");
    // Long enough for the request to give up and for the error to appear.
    step(1800);
    EXPECT_TRUE(sees("L'opération a échoué. Réessayez.")) << seen();
    network->set_cut(false);
    done(manager.ensure_online_ready_async());
    // One press is enough now, because the confirmation is still open after the failure.
    touch("Bloquer");
    step(60);
    EXPECT_TRUE(tree.current_scene()->all<PlayerActionsModal>().empty());
    EXPECT_TRUE(service<SocialManager>().is_blocked(max.user_id));
    EXPECT_TRUE(sees("Aucun ami pour l'instant"));
}

TEST_F(Hub, ShowsTheNewNameOfAFriend)
{
    sign_in();
    const Client& max = meet("Max");
    befriend(max);
    go(SocialHubScreen::SCENE);
    EXPECT_TRUE(sees("Max"));
    // Only the back end learns the new name here, so Zoé can see it only if opening the hub loads
    // her friends again.
    network->back_end().part<Accounts>().rename(max.user_id, "Malo");
    go(SocialHubScreen::SCENE);
    EXPECT_TRUE(sees("Malo")) << seen();
}

TEST_F(Hub, FindsPlayersByTheirNames)
{
    sign_in();
    for (const char* name : {"Maxence", "Maxime"})
        meet(name);
    // The second player met is Maxime. Refusing requests makes that row "Indisponible", which
    // leaves Maxence with the only "Ajouter" button.
    others[1]->call("rpc_set_privacy_settings", {{"friendRequests", "NOBODY"}});
    go(SocialHubScreen::SCENE);
    touch("Inviter un ami");
    const auto search = [this](const char* name) {
        part<TextField>("QueryEdit").set_text(name);
        touch("Rechercher");
    };
    // Spaces around the name don't count: " M " has three characters but only one that matters,
    // fewer than the two required.
    search(" M ");
    EXPECT_TRUE(sees("Tapez au moins 2 caractères."));
    search("Nobody");
    EXPECT_TRUE(sees("Personne de ce nom."));
    search("max");
    EXPECT_EQ(tree.current_scene()->all<FriendRow>().size(), 2u);
    EXPECT_TRUE(sees("Indisponible"));
    int lists = 0;
    network->requested.connect([&](const HttpRequest& request) {
        // The counter rises only for requests of the friend list, and just the first of them gets
        // the 503. The refresh further down therefore succeeds.
        if (request.address.ends_with("/list_friends") && lists++ == 0)
            network->answers.push_back({503});
    });
    touch("Ajouter");
    EXPECT_TRUE(sees("En attente")) << "even if loading the lists fails";
    done(service<SocialManager>().refresh_friends_async());
    touch("Fermer");
    EXPECT_TRUE(sees("DEMANDES ENVOYÉES (1)\nMaxence\n"));
    touch("Maxence");
    touch("Annuler la demande");
    EXPECT_TRUE(sees("Aucun ami pour l'instant"));
}

TEST_F(Hub, AFriendsRoomCanBeJoined)
{
    sign_in();
    Client& max = meet("Max");
    befriend(max);
    // Max sits in the room alone, hence "1/2 joueurs" in the row below.
    max.join(text_in(max.call("rpc_create_private_match", {{"size", 2}}), "matchId"));
    go(SocialHubScreen::SCENE);
    // Counted before the invitation is sent, since befriending may have left notifications behind.
    const int unread = service<NotificationManager>().count();
    max.call("rpc_create_game_invitation", {{"receiver_id", me()}, {"match_id", max.match_id}});
    step(60);
    EXPECT_TRUE(service<NotificationManager>().all<NotificationToast>().empty())
        << "a dialog shows the invitation instead";
    EXPECT_EQ(service<NotificationManager>().count(), unread);
    // Closes the dialog with the invitation. The hub beneath it must still list the invitation,
    // and its tab must count it.
    nav->back_requested();
    step(30);
    EXPECT_EQ(tabs(), "Amis (1) Groupes Messages ");
    EXPECT_TRUE(sees("INVITATIONS À JOUER (1)\nMax\nTamo Ludo — 1/2 joueurs\n")) << seen();
    touch("Max");
    touch("Rejoindre");
    step(60);
    EXPECT_TRUE(dynamic_cast<PrivateLobbyScreen*>(tree.current_scene()));
    nav->reset(std::string(SocialHubScreen::SCENE));
    // A second room with another mode, to check that the dialog names the mode of the room and not
    // a fixed one.
    max.join(text_in(max.call("rpc_create_private_match", {{"size", 2}, {"freestyle", "runner"}}), "matchId"));
    max.call("rpc_create_game_invitation", {{"receiver_id", me()}, {"match_id", max.match_id}});
    step(60);
    EXPECT_TRUE(sees("Runner — 1 / 2 joueurs")) << seen();
}

TEST_F(Hub, JoiningStopsWhenThePlayerGoesElsewhere)
{
    sign_in();
    Client& max = meet("Max");
    befriend(max);
    max.join(text_in(max.call("rpc_create_private_match", {{"size", 2}}), "matchId"));
    max.call("rpc_create_game_invitation", {{"receiver_id", me()}, {"match_id", max.match_id}});
    tree.run_for(2);
    nav->back_requested(); // closes the popup
    go(SocialHubScreen::SCENE);
    touch("Max");
    // With four times this delay, joining lasts 1.6, so the player leaves while it is under way,
    // and the run of 5 outlasts it.
    network->delay = 0.4;
    touch("Rejoindre"); // this takes four times as long
    nav->back();
    tree.run_for(5);
    EXPECT_EQ(nav->current_scene_path(), NavStack::MAIN_MENU_SCENE);
    EXPECT_EQ(manager.match_id, "") << "nobody sits in a room that they don't see";

    network->delay = 0;
    max.join(text_in(max.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId"));
    // Gives Zoé's side time to learn that Max is now in a match, which brings the button for
    // watching.
    tree.run_for(10);
    go(SocialHubScreen::SCENE);
    touch("Max");
    network->delay = 1;
    touch("Regarder sa partie");
    // Unlike nav->back() above, this closes only the dialog. The hub stays, and the match must not
    // open over it.
    nav->back_requested();
    tree.run_for(5);
    EXPECT_EQ(nav->current_scene_path(), SocialHubScreen::SCENE) << "the dialog was closed before the match opened";
    EXPECT_EQ(manager.match_id, "");
}

TEST_F(Hub, StaysFastWithAHundredFriends)
{
    sign_in();
    network->set_cut(true); // otherwise, Zoé would be notified of each friend
    for (int i = 0; i < 100; i++) {
        auto& friends = network->back_end().part<Friends>();
        // The reference points into a client that the fixture keeps, so it outlives this
        // statement.
        const std::string& id = meet(fmt::format("Ami{}", i)).user_id;
        friends.add(id, me());
        friends.add(me(), id);
    }
    step(60);
    network->set_cut(false);
    tree.run_for(60);
    go(SocialHubScreen::SCENE);
    EXPECT_TRUE(sees("AMIS (100)"));
    // A hundred friends must not mean a hundred rows: the list creates only some of them at a
    // time.
    EXPECT_LT(tree.current_scene()->all<ListRow>().size(), 40u);
    tree.run_for(5);
    EXPECT_GT(tree.idle_time(), 10) << "no frame is needed until a friend's presence may have changed";
}

TEST_F(Hub, NotificationsOpenTheirScreenWithTheRightWayBack)
{
    sign_in();
    struct Case {
        const char* action;
        std::string screen;
        // From the bottom of the stack upwards, without the screen itself.
        std::vector<std::string> beneath;
    };
    const std::string home(NavStack::MAIN_MENU_SCENE), hub(SocialHubScreen::SCENE);
    for (const Case& to : {Case{"OPEN_FRIEND_REQUESTS", hub, {home}}, {"OPEN_GAME_INVITATION", hub, {home}},
             {"OPEN_PROFILE", std::string(ProfileDoor::SCENE), {home}},
             {"OPEN_GROUP", std::string(GroupsDoor::SCENE), {home, hub}},
             {"OPEN_CONVERSATION", std::string(MessagesDoor::SCENE), {home, hub}}}) {
        network->back_end().part<Notifications>().send(me(),
            {.code = NotificationCode::SYSTEM,
                .content = {{"actionType", to.action}, {"data", {{"user_id", "somebody"}, {"group_id", "some"}}}}});
        step(30);
        go(NotificationCenterScreen::SCENE);
        // Counts on the notification just sent being the first row.
        tree.current_scene()->all<NotificationRow>().at(0)->press();
        step(40);
        EXPECT_EQ(nav->current_scene_path(), to.screen) << to.action;
        // Goes back from the top: for {home, hub}, the first step back must show the hub and the
        // second the main menu. Each case thus ends where the next one starts.
        for (std::size_t left = to.beneath.size(); left > 0; left--) {
            nav->back_requested();
            step(40);
            EXPECT_EQ(nav->current_scene_path(), to.beneath[left - 1]);
        }
    }
}

TEST_F(Hub, OpensTheCardOfAPlayerInTheMatch)
{
    sign_in();
    Client& max = meet("Max");
    setup->mode = GameSetup::ONLINE;
    // Zoé has seat 0 and Max seat 1. Seat 2 belongs to a guest named Tom, who can't become a
    // friend.
    manager.set_match_start({{"seatOfUser", {{max.user_id, 1}, {me(), 0}, {"a guest", 2}}},
        {"displayNames", {{"1", "Max"}, {"2", "Tom"}}}, {"friendable", {{"1", true}, {"2", false}}}});
    const auto open = [this](int seat) {
        service<MatchPeople>().open_card(seat);
        step(20);
    };
    open(0);
    // Her own seat opens no card.
    EXPECT_FALSE(tree.current_scene()->all<PlayerCardModal>().at(0)->is_shown());
    open(2);
    EXPECT_TRUE(sees("Joue en invité"));
    open(1);
    EXPECT_TRUE(sees("Max"));
    touch("Ajouter");
    EXPECT_TRUE(sees("En attente"));
    // Max's request answers the one that Zoé has just sent, which makes them friends. The card is
    // opened again to show it.
    max.call("add_friends", {{"ids", {me()}}});
    step(60);
    open(1);
    EXPECT_TRUE(sees("Déjà ami"));
}
