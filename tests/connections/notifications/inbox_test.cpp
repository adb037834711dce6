/*
 * Checks the notifications of a player from their arrival to their deletion: the list, the number
 * of unread ones, the short notices on top of the screen, and the screens they open. Some are sent
 * by the back end, and so are stored there and reach all devices of the player. Others are emitted
 * on the device by hear(), which is enough to test the notices. Steps and waits decide what is
 * visible, as notices are limited in time and number.
 */
#include "engine/ui/widgets/label.h"
#include "game/connections/notifications/notification_center_screen.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/connections/notifications/notification_row.h"
#include "game/connections/notifications/notification_toast.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/settings/localization.h"
#include "server/accounts/accounts.h"
#include "server/notifications/notifications.h"
#include "tests/home/menus/desk.h"

namespace {

/// A device of a player with an account, on the home screen.
struct InboxDevice : Desk {
    // The first device signs up. A further one is given the back end of the first, and logs in to
    // the same account. The notifications need a connection, so the constructor waits for it.
    explicit InboxDevice(std::shared_ptr<BackEnd> back_end = nullptr) : Desk(back_end)
    {
        turn_to({390, 844});
        nav->push(std::string(NavStack::MAIN_MENU_SCENE));
        const bool is_first = !back_end;
        done(is_first ? manager.signup_email_async("zoe@example.com", "12345678")
                      : manager.login_email_async("zoe@example.com", "12345678"));
        done(manager.ensure_online_ready_async());
        id = manager.get_user_id();
    }
    // Empty, as tests create devices as plain objects, some of them two at a time.
    void TestBody() override { }
    template <class T> void done(const Task<T>& task)
    {
        // Gives up after 600 steps, so that a task that never ends fails the test instead of
        // blocking it. The steps afterwards let the game react to the result.
        for (int i = 0; task.is_running() && i < 600; i++)
            step();
        EXPECT_TRUE(task.is_done());
        step(10);
    }

    /// Emits a new notification, as if the back end had sent it.
    void hear(std::string name, NotificationCode code = NotificationCode::REWARD, Json content = Json::object())
    {
        // The name is also the id, so hearing the same name twice means receiving the same
        // notification twice.
        manager.received_notification.emit(
            {.id = name, .code = code, .subject = name, .content = std::move(content), .create_time_ms = now()});
        step();
    }
    std::int64_t now() { return tree.clock().unix_milliseconds(); }
    /// Returns the visible notices: "title: body".
    std::vector<std::string> notices() const
    {
        std::vector<std::string> texts;
        // A dismissed notice can still exist for a while, but no longer counts as visible.
        for (const auto* toast : inbox.all<NotificationToast>())
            if (!toast->is_dismissed()) {
                const auto* body = toast->find<Label>("BodyLabel");
                texts.push_back(
                    toast->find<Label>("TitleLabel")->text() + (body->is_visible() ? ": " + body->text() : ""));
            }
        return texts;
    }
    // What is sent here passes through the database and the network, unlike hear().
    Notifications& told() const { return network->back_end().part<Notifications>(); }

    // Found while this device's tree is the current one. Each device keeps its own services this
    // way, even after another one has been created.
    NetworkManager& manager = service<NetworkManager>();
    NotificationManager& inbox = service<NotificationManager>();
    std::string id;
};

using Texts = std::vector<std::string>;

}

static std::string _rows(const Node& screen)
{
    std::string all;
    for (const Label* label : screen.all<Label>())
        if (label->is_shown() && (label->name() == "CaptionLabel" || label->name() == "TitleLabel"))
            all += label->text() + "\n";
    return all;
}

TEST(Inbox, IsTheSameOnAllDevicesOfAPlayer)
{
    InboxDevice phone;
    scenes::forget_all();
    InboxDevice tablet(phone.network->shared_back_end());
    // Advances both devices in turn, so that each can hear what the other has done.
    const auto counts = [&] {
        for (int i = 0; i < 60; i++) {
            phone.step();
            tablet.step();
        }
        return std::pair(phone.inbox.count(), tablet.inbox.count());
    };
    const std::string max = phone.network->back_end().part<Accounts>().create({"email", "max@example.com"});
    for (const auto code : {NotificationCode::FRIEND_REQUEST, NotificationCode::GROUP_INVITATION})
        phone.told().send(phone.id, {.code = code, .subject = "1", .sender_id = max});
    // This code is meant for other parts of the game, so the count stays at 2.
    phone.told().send(phone.id, {.code = NotificationCode::ECONOMY_UPDATED, .subject = "only for other services"});
    EXPECT_EQ(counts(), std::pair(2, 2));
    // The code and the sender together select what is withdrawn. The group invitation from the
    // same sender remains.
    phone.told().take_back(phone.id, NotificationCode::FRIEND_REQUEST, max);
    EXPECT_EQ(counts(), std::pair(1, 1)) << "the request was withdrawn";
    phone.tree.make_current();
    phone.inbox.synchronize_async(); // this reply is older than the following call
    // The list asked for above still contains this notification as unread. When it arrives, it
    // must not undo the reading.
    phone.inbox.mark_as_read_async(phone.inbox.get_notifications()[0].id);
    EXPECT_EQ(counts(), std::pair(0, 0));

    phone.told().send(phone.id, {.code = NotificationCode::REWARD, .subject = "2"});
    EXPECT_EQ(counts(), std::pair(1, 1));
    tablet.tree.make_current();
    tablet.done(tablet.inbox.mark_all_as_read_async());
    // Marking all as read must cover no more than what existed then, even if the next one has
    // nearly the same time.
    phone.told().send(phone.id, {.code = NotificationCode::REWARD, .subject = "within the same second"});
    EXPECT_EQ(counts(), std::pair(1, 1));
    phone.tree.make_current();
    phone.done(phone.inbox.synchronize_async());
    EXPECT_EQ(counts(), std::pair(1, 1));
}

TEST(Inbox, ShowsANoticeOnceForEachNewNotification)
{
    InboxDevice device;
    device.hear("a");
    // The same id again, then an empty id, a code without a notice, and an unknown code: none of
    // them may add a notice to the first.
    device.hear("a");
    device.hear("", NotificationCode::REWARD);
    device.hear("b", NotificationCode::GAME_STARTED);
    device.hear("c", NotificationCode(-7));
    EXPECT_EQ(device.notices(), Texts{"a"});
    device.hear("silent", NotificationCode::REWARD, {{"category", "SOCIAL"}});
    device.hear("d");
    device.hear("e");
    EXPECT_EQ(device.notices(), (Texts{"d", "e"})) << "at most two at a time";
    device.hear("f");
    EXPECT_EQ(device.notices(), (Texts{"d", "e"})) << "at most three in ten seconds";
    // Only a, d and e have had a notice, yet five notifications are counted. Holding back a notice
    // doesn't discard its notification.
    EXPECT_EQ(device.inbox.count(), 5);
    device.tree.run_for(11);
    EXPECT_EQ(device.notices(), Texts());
    device.inbox.notify_local("La partie est terminée");
    device.inbox.notify_local("Achat réussi");
    device.inbox.withdraw("La partie est terminée");
    EXPECT_EQ(device.notices(), Texts{"Achat réussi"});
    device.tree.run_for(11);

    // Notifications of the same group
    const Json group{{"groupKey", "g"}, {"category", "MESSAGES"}, {"body", "Coucou"}};
    // The three share one notice, with the newest title and a number in place of the text.
    for (const char* name : {"1", "2", "3"})
        device.hear(name, NotificationCode::PRIVATE_MESSAGE, group);
    EXPECT_EQ(device.notices(), Texts{"3: 3 nouveaux messages"});
    device.tree.run_for(8);
    // The group is silent for a while after its notice. "4" comes about 8 seconds later and stays
    // silent; "5" comes after about 16 and is shown. The silence thus isn't prolonged by "4", and
    // the counting starts afresh.
    device.hear("4", NotificationCode::PRIVATE_MESSAGE, group);
    EXPECT_EQ(device.notices(), Texts());
    device.tree.run_for(8);
    device.hear("5", NotificationCode::PRIVATE_MESSAGE, group);
    EXPECT_EQ(device.notices(), Texts{"5: Coucou"});
    device.tree.run_for(11);

    // Notifications about something that is already on the screen
    const Json talk{{"actionType", "OPEN_GROUP"}, {"data", {{"group_id", "x"}, {"conversation_id", "y"}}}};
    // Suppressions are counted: after two pushes and one pop, the group is still suppressed.
    device.inbox.push_suppression("GROUP:x");
    device.inbox.push_suppression("GROUP:x");
    device.inbox.pop_suppression("GROUP:x");
    device.hear("6", NotificationCode::GROUP_MESSAGE, talk);
    device.hear("7", NotificationCode::GAME_INVITATION, {{"actionType", "OPEN_GAME_INVITATION"}});
    EXPECT_EQ(device.notices(), Texts()) << "invitations to a room have their own dialog";
    device.inbox.pop_suppression("GROUP:x");
    // One pop more than there were pushes. It must not have an effect on later notices.
    device.inbox.pop_suppression("GROUP:x");
    device.hear("8", NotificationCode::GROUP_MESSAGE, talk);
    EXPECT_EQ(device.notices(), Texts{"8"});

    // A tap that was meant for whatever was there before the notice
    device.tree.run_for(11);
    device.hear("9");
    // Taps the middle of the newest notice. The first tap comes right after it appeared and is
    // ignored; by the second, 40 steps have passed, and it closes the notice.
    const auto tap_it = [&] {
        auto* notice = device.inbox.all<NotificationToast>().back();
        device.tap(notice->to_interface() * (notice->size() / 2.f));
        device.step(40);
    };
    tap_it();
    EXPECT_EQ(device.notices(), Texts{"9"});
    tap_it();
    EXPECT_EQ(device.notices(), Texts());

    // A player who was disconnected learns why the match is over for them.
    Notices::match_lost("Connexion perdue");
    // Other notices are gone after 11 seconds. This one waits for a sign that the player is there,
    // and disappears within 6 seconds after a tap.
    device.tree.run_for(60);
    EXPECT_EQ(device.notices(), Texts{"Connexion perdue: Tu n'es plus dans la partie."});
    device.tap({10, 500});
    device.tree.run_for(6);
    EXPECT_EQ(device.notices(), Texts());
}

TEST(Inbox, NotificationsOpenTheirSubject)
{
    InboxDevice device;
    // Empty controls take the place of the real screens, so that only the navigation is tested.
    for (const char* path : {"scenes/ui/social/social_hub_screen", "scenes/ui/social/groups_screen"})
        scenes::add<Control>(path);
    struct Case {
        const char* action;
        Json data;
        std::string screen;
        std::size_t beneath;
    };
    // The last column is the number of screens beneath the opened one. It is 0 if the action opens
    // nothing, in which case the handler must return false. The notification counts as read in
    // either case.
    for (const Case& to : {
             Case{"OPEN_FRIEND_REQUESTS", {}, "scenes/ui/social/social_hub_screen", 1},
             {"OPEN_GROUP", {{"group_id", "x"}}, "scenes/ui/social/groups_screen", 2},
             {"NONE", {}, "scenes/ui/main_menu", 0},
             {"OPEN_SESAME", {}, "scenes/ui/main_menu", 0},
         }) {
        device.told().send(
            device.id, {.code = NotificationCode::SYSTEM, .content = {{"actionType", to.action}, {"data", to.data}}});
        device.step(2);
        EXPECT_EQ(device.inbox.handle_notification_action(device.inbox.get_notifications()[0]), to.beneath > 0);
        device.step(40);
        EXPECT_EQ(device.nav->current_scene_path(), to.screen);
        EXPECT_EQ(device.nav->paths().size(), to.beneath);
        EXPECT_EQ(device.inbox.count(), 0);
        device.nav->reset(std::string(NavStack::MAIN_MENU_SCENE));
        device.step(40);
    }
}

TEST(Inbox, ANoticeDoesNotLeaveAScreenThatWaitsForAMatch)
{
    InboxDevice device;
    scenes::add<Control>("scenes/ui/social/social_hub_screen");
    // Waits a second before the tap, as a notice ignores taps right after it appears.
    const auto touch_notice = [&](const char* name) {
        device.hear(name, NotificationCode::FRIEND_REQUEST);
        device.tree.run_for(1);
        auto* notice = device.inbox.all<NotificationToast>().back();
        device.tap(notice->to_interface() * (notice->size() / 2.f));
        device.tree.run_for(1);
        return device.nav->current_scene_path();
    };
    // While a quick match or a ranked one is being searched for, a tap on a notice must not change
    // the screen. Once the queue is left, the same tap opens the social screen.
    device.done(device.manager.find_quick_match_async(4));
    EXPECT_EQ(touch_notice("a"), NavStack::MAIN_MENU_SCENE);
    device.done(device.manager.leave_match_async());
    device.done(device.manager.find_ranked_match_async(4));
    EXPECT_EQ(touch_notice("b"), NavStack::MAIN_MENU_SCENE);
    device.done(device.manager.cancel_ranked_queue_async());
    EXPECT_EQ(touch_notice("c"), "scenes/ui/social/social_hub_screen");
}

TEST(Inbox, TextsOfPlayersAreNotTranslated)
{
    InboxDevice device;
    Localization::apply("en");
    // "Plus tôt" is also a text of the game itself, used as a heading for notifications without a
    // date. It would be translated here if the player's words were looked up like the game's.
    device.hear("Max t'a écrit", NotificationCode::PRIVATE_MESSAGE, {{"actorName", "Max"}, {"body", "Plus tôt"}});
    EXPECT_EQ(device.notices(), Texts{"Max wrote to you: Plus tôt"});
    // The substitute for a missing name is made by the game, so "Joueur" is translated even inside
    // the name.
    device.hear(
        "Joueur 3F9C t'a envoyé une demande d'ami", NotificationCode::FRIEND_REQUEST, {{"actorName", "Joueur 3F9C"}});
    EXPECT_EQ(device.notices().back(), "Player 3F9C would like to be your friend");
    Localization::apply("fr");
}

TEST(Inbox, IsGroupedByDay)
{
    InboxDevice device;
    BackEnd& back_end = device.network->back_end();
    constexpr std::int64_t DAY = 24 * 3600 * 1000;
    // Ages everything stored so far in the database, which leaves the clocks of the game and the
    // connection alone.
    const auto let_age = [&](std::int64_t days) {
        back_end.database.run("UPDATE notifications SET created_at_ms = created_at_ms - $1", days * DAY);
    };
    // Sends n70 to n0, and ages them by a day after each even number except 0. Two share each day:
    // n0 and n1 are from today, n2 and n3 from yesterday, and n70 is 35 days old.
    for (int age = 70; age >= 0; age--) {
        device.told().send(
            device.id, {.code = NotificationCode::SYSTEM, .subject = fmt::format("n{}", age), .is_quiet = true});
        if (age > 0 && age % 2 == 0)
            let_age(1);
        device.step();
    }
    device.go(NotificationCenterScreen::SCENE);
    const auto read = [&] { return _rows(*device.tree.current_scene()); };
    EXPECT_TRUE(read().starts_with("AUJOURD'HUI\nn0\nn1\nHIER\nn2\nn3\n")) << read();
    EXPECT_EQ(device.inbox.count(), 0) << "the player has seen them";
    EXPECT_EQ(device.inbox.get_notifications().size(), 30u);
    // Exists on this device only, which matters for the numbers below.
    device.hear("just now");
    EXPECT_TRUE(read().starts_with("AUJOURD'HUI\njust now\nn0\n")) << read();
    EXPECT_EQ(device.notices(), Texts());
    EXPECT_EQ(device.inbox.count(), 1);

    auto& more = *device.tree.current_scene()->all<DashedRow>().at(0);
    // The next request fails with status 503. The row must stay, so that it can be pressed again.
    device.network->answers = {{503}};
    more.press();
    device.step(30);
    EXPECT_TRUE(device.network->answers.empty() && more.is_visible()) << "the player can try again";
    // The list has 30 + 1 entries. The next page makes it 61, and the remaining 11 make it 72. The
    // last press finds nothing more, and only then does the row disappear.
    for (const std::size_t count : {61u, 72u, 72u}) {
        EXPECT_TRUE(more.is_visible());
        more.press();
        device.step(30);
        EXPECT_EQ(device.inbox.get_notifications().size(), count);
    }
    EXPECT_FALSE(more.is_visible());
    device.network->end_sockets();
    device.step(200);
    EXPECT_EQ(device.inbox.get_notifications().size(), 30u);
    EXPECT_TRUE(more.is_visible()) << "after a reconnection, the newest page replaces the list";
    device.done(device.inbox.load_more_async());
    device.network->delay = 0.1;
    // The list had been extended by a second page, and now returns to the newest one. A page that
    // would continue the longer list must not be appended, as it would leave a gap.
    device.inbox.synchronize_async();
    device.tree.run_for(0.3);
    device.done(device.inbox.load_more_async());
    device.network->delay = 0;
    EXPECT_EQ(device.inbox.get_notifications().size(), 30u) << "the third page doesn't follow the first";

    // Old notifications are deleted if they have been read.
    device.done(device.inbox.mark_all_as_read_async());
    EXPECT_EQ(device.inbox.count(), 0);
    // n0 and n1 are now 28 days old, and n2 and n3 are 29. From n4 on, they are 30 days or older
    // and are deleted, so four remain.
    let_age(28);
    device.done(device.inbox.synchronize_async());
    EXPECT_EQ(device.inbox.get_notifications().size(), 4u);

    // The next player who signs in finds none of them, neither on the screen nor on disk.
    device.done(device.manager.logout_async());
    EXPECT_TRUE(device.inbox.get_notifications().empty());
    const auto saved = user_folder().read_json(NotificationManager::SAVE_PATH);
    // Either the file is gone, or it is there without entries.
    EXPECT_TRUE(!saved || list_in(*saved, "entries").empty());
}

TEST(Inbox, TimesAreWrittenInWords)
{
    InboxDevice device;
    const auto ago = [&](std::int64_t seconds) {
        return NotificationRow::format_relative_time(device.now() - seconds * 1000);
    };
    // A time in the future, as from a device whose clock is slow, is treated like the present.
    // Units are rounded down, so 61 seconds are one minute.
    EXPECT_EQ((Texts{ago(-50), ago(59), ago(61), ago(7200), ago(3 * 86'400)}),
        (Texts{"À l'instant", "À l'instant", "Il y a 1 min", "Il y a 2 h", "Il y a 3 j"}));
    // A time of 0 stands for an unknown date, and gets a heading of its own instead of a day in
    // 1970.
    EXPECT_EQ(NotificationRow::format_day_label(0), "Plus tôt");
}
