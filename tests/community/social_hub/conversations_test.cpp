/*
 * Lets two or three simulated players write to each other through one back end and compares what
 * their chat screens show. Company holds the players and moves time for all of them; a Writer
 * gives one player the services and steers the screen; Pair joins two befriended writers. Between
 * two calls of all.step() nothing reaches the back end or the other player, so a check before a
 * step sees just the local state. The tests make connections fail on purpose and expect that
 * messages are neither lost, doubled nor shown in different orders.
 */
#include "engine/base/translation.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/community/groups/group_manager.h"
#include "game/community/social_hub/dm_chat_screen.h"
#include "game/community/social_hub/group_chat_screen.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/connections/safety/report_modal.h"
#include "game/interface/display/display_metrics.h"
#include "game/interface/display/keyboard_avoider.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/ludo/match/line_watch.h"
#include "game/talk/messages/direct_message_manager.h"
#include "game/talk/messages/message_actions_modal.h"
#include "game/talk/messages/messaging_manager.h"
#include "game/talk/messages/open.h"
#include "game/talk/messages/speech.h"
#include "server/messages/messages.h"
#include "tests/connections/friends/company.h"
#include <set>
#include <sstream>

namespace {

/// A player with the services and the screen for conversations.
struct Writer {
    // Holds a reference, so the person must outlive the writer.
    explicit Writer(Person& person) : person(person)
    {
        person.act();
        auto& facts = person.device.script();
        // With an on-screen keyboard, the input field isn't focused when a conversation opens. One
        // test turns this off for Max.
        facts.is_phone = facts.has_touch = facts.has_screen_keyboard = true;
        facts.dots_per_inch = 160;
        person.device.resize({390, 844});
        person.tree.start_service<Interface>().set_theme(game_theme());
        person.tree.start_service<DisplayMetrics>().refresh();
        person.tree.start_service<KeyboardAvoider>();
        person.tree.start_service<NotificationManager>();
        person.tree.start_service<GroupManager>();
        person.tree.start_service<MessagingManager>();
        person.tree.start_service<DirectMessageManager>();
        person.tree.start_service<WritingDesk>();
    }
    void open(const Writer& other)
    {
        person.act();
        // The id is static and shared by the games of all players, so it is set directly before
        // the screen is made.
        DmChatScreen::pending_user_id = other.person.id;
        person.tree.change_scene(std::make_unique<DmChatScreen>());
    }
    void leave()
    {
        person.act();
        // Only the screen goes away. The services stay in the tree and keep drafts, unsent
        // messages and the scroll position.
        person.tree.change_scene(std::make_unique<Control>());
    }
    void open_group(const std::string& id)
    {
        person.act();
        GroupChatScreen::pending_group_id = id;
        person.tree.change_scene(std::make_unique<GroupChatScreen>());
    }
    // Throws std::bad_cast if no chat is open, for example after leave(). It also makes this
    // person's tree current, and so do the helpers that go through it, which later calls of
    // service<T>() rely on.
    ChatScreenBase& screen() { return dynamic_cast<ChatScreenBase&>(*person.act().tree.current_scene()); }
    MessageThread& thread() { return screen().thread(); }
    ScrollView& view() { return thread().view(); }
    // Doesn't wait for an answer: directly afterwards, the message is still marked as being sent.
    void write(const std::string& text)
    {
        screen().composer().set_text(text);
        screen().find<Button>("SendButton")->press();
    }
    /// Returns the texts of the conversation. "…" marks messages that are being sent, "!" those that failed.
    std::string reads()
    {
        std::string all;
        // The delivery state serves as the index: 0 is sent, 1 is being sent and 2 has failed. A
        // message "a" thus reads "a ", "a… " or "a! ".
        for (const ThreadMessage& message : thread().messages())
            all += message.text + std::array{" ", "… ", "! "}[message.delivery];
        return all;
    }
    // Returns the first match if a text appears more than once, and null if there is none.
    MessageBubble* bubble(const std::string& text)
    {
        for (auto* bubble : screen().all<MessageBubble>())
            if (bubble->message().text == text)
                return bubble;
        return nullptr;
    }
    // A message without a bubble gives a value far above the screen, so a check for a positive
    // position fails instead of reading null.
    float y_of(const std::string& text) { return bubble(text) ? bubble(text)->interface_rect().position.y : -1e6f; }
    std::string status()
    {
        const auto* label = screen().find<Label>("StatusLabel");
        return label->is_visible() ? label->text() : "";
    }

    Person& person;
};

struct Pair {
    Pair() { all.befriend(all[0], all[1]); }
    void open()
    {
        zoe.open(max);
        max.open(zoe);
        all.step(2);
    }
    /// Adds older messages from Max.
    void write(int count)
    {
        // The messages go straight into the back end, without Max's game. Numbers continue over
        // several calls: after write(100) with m0 to m99, write(50) adds m100 to m149.
        auto& messages = all.back_end().part<Messages>();
        const std::string channel = messages.open_channel_of_two(all[0].id, all[1].id);
        for (int i = 0; i < count; i++) {
            all.back_end().clock.advance(2); // otherwise, Max would reach the message limit
            messages.write(channel, all[1].id, "m" + std::to_string(_written), "m" + std::to_string(_written));
            _written++;
        }
    }
    // Max is a member only after he has accepted, so both steps are needed. EXPECT_TRUE is used
    // because ASSERT_TRUE can't stand in a function that returns a value.
    std::string create_group()
    {
        all[0].act();
        const GroupInvites created =
            all.done(all[0], service<GroupManager>().create_group_async("Les bons pions", "🍀", {all[1].id}));
        all[1].act();
        EXPECT_TRUE(all.done(all[1], service<GroupManager>().respond_invitation_async(created.group_id, true)).ok);
        return created.group_id;
    }
    void remove_max_from(const std::string& group)
    {
        all[0].act();
        EXPECT_TRUE(all.done(all[0], service<GroupManager>().remove_member_async(group, all[1].id)).ok);
    }
    // Must be declared before the writers, which are initialized with its persons.
    Company all{"Zoe", "Max"};
    Writer zoe{all[0]}, max{all[1]};

private:
    int _written = 0;
};

}

TEST(Conversation, ShowsAMessageImmediatelyAndConfirmsItLater)
{
    Pair f;
    f.open();
    EXPECT_EQ(f.zoe.reads(), "");
    const auto invites_to_greet = [&] { return f.max.screen().all<EmptyState>().front()->is_visible(); };
    EXPECT_TRUE(invites_to_greet());
    // The spaces and the line break around the text are removed before it is sent.
    f.zoe.write("  Coucou !\n");
    EXPECT_EQ(f.zoe.reads(), "Coucou !… ");
    EXPECT_EQ(f.zoe.screen().composer().text(), "");
    f.all.step(1);
    EXPECT_EQ(f.zoe.reads(), "Coucou ! ");
    EXPECT_EQ(f.max.reads(), "Coucou ! ");
    EXPECT_FALSE(invites_to_greet()) << "it would cover the message";
    // Two equal messages must both stay. As the three are sent at the same time, their order is
    // open; the test compares the length and then both screens.
    f.zoe.write("ok");
    f.zoe.write("ok");
    f.max.write("oh");
    f.all.step(1);
    EXPECT_EQ(f.zoe.reads().size(), std::string("Coucou ! ok ok oh ").size());
    EXPECT_EQ(f.zoe.reads(), f.max.reads()) << "both see the same order";
}

TEST(Conversation, CanBeTypedInAtOnceUnlessAnOnScreenKeyboardWouldOpen)
{
    Pair f;
    // Set before the screen opens, because that is when the focus is decided.
    f.max.person.device.script().has_screen_keyboard = false;
    f.open();
    EXPECT_TRUE(f.max.screen().find<Control>("MessageInput")->has_focus());
    EXPECT_FALSE(f.zoe.screen().find<Control>("MessageInput")->has_focus());
}

TEST(Conversation, GeneratedNamesAreTranslated)
{
    Pair f;
    f.all.done(f.all[1], f.all[1].manager->set_display_name_async("Joueur 3F9C")); // the back end's substitute
    // The catalogue has a single entry, so the rest of the title stays French and only the
    // generated part of the name changes.
    set_locale("en", "msgid \"Joueur\"\nmsgstr \"Player\"\n");
    f.open();
    EXPECT_EQ(f.zoe.screen().find<Label>("TitleLabel")->text(), "Dites bonjour à Player 3F9C");
    // The language is global, so it is set back for the tests that follow.
    set_locale("fr");
}

TEST(Conversation, AFailedMessageCanBeSentAgain)
{
    Pair f;
    f.open();
    // Each entry answers one of Zoé's next requests, so both messages fail.
    f.all[0].network.answers = {{503}, {503}};
    f.zoe.write("a");
    f.zoe.write("b");
    f.all.step(1);
    EXPECT_EQ(f.zoe.reads(), "a! b! ");
    EXPECT_NE(f.zoe.status(), "");
    f.max.write("c");
    f.all.step(1);
    EXPECT_EQ(f.zoe.reads(), "c a! b! ") << "messages that were not sent come last";

    // Zoé leaves the screen and restarts the game. All messages are still there.
    f.all[0].act().network.answers = {{503}};
    // Tapping a failed message sends it again. This attempt gets a 503 as well, so "a" is still
    // unsent when the game restarts.
    f.zoe.thread().tapped.emit(f.zoe.bubble("a"));
    f.all.step(1);
    f.zoe.leave();
    service<WritingDesk>().queue_free();
    // Gives the old WritingDesk time to go before a new one starts. The new one can know the
    // messages only from what was stored.
    f.all.step(1);
    f.all[0].act();
    f.all[0].tree.start_service<WritingDesk>();
    f.zoe.open(f.max);
    f.all.step(2);
    EXPECT_EQ(f.zoe.reads(), "c a! b! ");
    f.zoe.thread().tapped.emit(f.zoe.bubble("b"));
    EXPECT_EQ(f.zoe.reads(), "c a! b… ");
    f.all.step(1);
    // "b" has now been sent and takes its place in the channel, while "a" stays at the end as
    // unsent.
    EXPECT_EQ(f.zoe.reads(), "c b a! ");
    EXPECT_EQ(f.max.reads(), "c b ");
    EXPECT_EQ(f.zoe.status(), "");

    // The message is stored, but the reply gets lost. The channel shows that it has arrived.
    f.all[0].network.lost_answers = 1;
    f.zoe.thread().tapped.emit(f.zoe.bubble("a"));
    f.all.step(20);
    EXPECT_EQ(f.zoe.reads(), "c b a ");
    EXPECT_EQ(f.max.reads(), "c b a ");
    // Nothing may be left to send, otherwise "a" would arrive a second time.
    EXPECT_TRUE(service<WritingDesk>().letters_to(f.zoe.thread().messages()[0].channel_id).empty());
}

TEST(Conversation, SendsOfflineMessagesOnceOnline)
{
    Pair f;
    auto& events = *f.all[0].act().tree.find_service<GameEvents>();
    f.all[0].tree.start_service<LineWatch>();
    f.open();
    f.all[0].act().network.answers = {{503}};
    f.zoe.write("a"); // being sent when the connection is lost
    f.all[0].act();
    // From here on the game waits for the connection. "a" gets its 503 but isn't marked as failed,
    // and the others aren't sent at all.
    events.net_line_waiting.emit(true);
    f.zoe.write("b");
    f.zoe.write("c");
    f.zoe.write("d");
    // Index 2 is "c". It is removed from the desk without telling the open screen, so Zoé still
    // sees it below while Max never gets it.
    service<WritingDesk>().throw_away(f.zoe.thread().messages()[2].reference);
    f.all.step(20);
    EXPECT_EQ(f.zoe.reads(), "a… b… c… d… ");
    EXPECT_EQ(f.max.reads(), "");
    f.all[0].act();
    events.net_line_waiting.emit(false);
    f.all.step(2);
    EXPECT_EQ(f.max.reads(), "a b d ");
}

TEST(Conversation, OffersActionsForAMessage)
{
    Pair f;
    f.open();
    f.all[0].act().network.answers = {{503}};
    f.zoe.write("a");
    f.max.write("b");
    f.all.step(1);
    // Takes the last modal, since those of earlier choices may still exist. Zoé is made current at
    // the end because the step also runs Max's game.
    const auto choose = [&](const std::string& text, const std::string& action) {
        f.zoe.thread().long_pressed.emit(f.zoe.bubble(text));
        f.zoe.screen().all<MessageActionsModal>().back()->action_chosen.emit(action);
        f.all.step(0.5);
        f.all[0].act();
    };
    choose("b", "copy");
    EXPECT_EQ(f.all[0].device.clipboard_text, "b");
    choose("b", "report");
    EXPECT_EQ(f.zoe.screen().all<ReportModal>().size(), 1u);
    // "a" was never sent, so deleting it must also remove it from the messages that wait at the
    // desk.
    choose("a", "delete");
    EXPECT_EQ(f.zoe.reads(), "b ");
    EXPECT_TRUE(service<WritingDesk>().letters_to(f.zoe.thread().messages()[0].channel_id).empty());
}

TEST(Conversation, MissedMessagesAreLoadedWithoutScrolling)
{
    Pair f;
    f.write(100);
    f.open();
    const std::size_t loaded = f.zoe.thread().messages().size();
    EXPECT_LT(loaded, 100u);
    EXPECT_TRUE(f.zoe.thread().is_near_bottom());
    // Moves away from the bottom, close enough to the top for older messages to be loaded.
    f.zoe.view().set_offset({0, 500});
    f.all.step(1);
    EXPECT_GT(f.zoe.thread().messages().size(), loaded)
        << "older messages are loaded before the player scrolls to them";
    const std::string message = "m75";
    const float y = f.zoe.y_of(message);
    // Makes sure that the bubble exists, because y_of() would give the same value twice for a
    // missing one.
    ASSERT_GT(y, 0);
    f.all[0].network.end_sockets();
    f.max.write("Tu es là ?");
    f.all.step(10);
    EXPECT_EQ(f.zoe.thread().messages().back().text, "Tu es là ?");
    // The message Max wrote during the interruption is added below. What Zoé is reading must not
    // move at all.
    EXPECT_EQ(f.zoe.y_of(message), y);
    EXPECT_FALSE(f.zoe.thread().is_near_bottom());

    // Zoé opens another screen. When she returns, the scroll position is the same.
    f.zoe.screen().composer().set_text("Oui, je…");
    f.zoe.leave();
    f.all.step(1);
    f.zoe.open(f.max);
    // So little time has passed that the position has to come from what the game has kept. The
    // later check shows that the loaded messages don't shift it.
    f.all.step(0.05);
    EXPECT_EQ(f.zoe.y_of(message), y) << "restored immediately";
    f.all.step(2);
    EXPECT_EQ(f.zoe.y_of(message), y);
    EXPECT_EQ(f.zoe.screen().composer().text(), "Oui, je…");

    // After many missed messages, only the newest are loaded.
    f.all[0].network.end_sockets();
    f.write(50);
    f.all.step(10);
    // The 50 missed messages aren't added to the old list. It starts anew with the latest ones, at
    // the bottom.
    EXPECT_LE(f.zoe.thread().messages().size(), loaded);
    EXPECT_TRUE(f.zoe.thread().is_near_bottom());
}

TEST(Conversation, MarksNewMessagesAsRead)
{
    Pair f;
    f.open();
    f.zoe.write("a");
    f.max.write("b");
    f.all.step(1);
    f.zoe.leave();
    f.max.write("c");
    f.max.write("d");
    f.all.step(3);
    // The comma operator makes Zoé's tree current first, so that the count is hers.
    const auto unread = [&] { return f.all[0].act(), service<DirectMessageManager>().get_total_unread(); };
    EXPECT_EQ(unread(), 2);
    // Two messages are unread, but the notifications count the conversation once.
    EXPECT_EQ(service<NotificationManager>().get_unread_count("MESSAGES"), 1);
    f.zoe.open(f.max);
    f.all.step(2);
    std::string news;
    for (const ThreadRow* row : f.zoe.screen().all<ThreadRow>())
        news += (row->heads().is_first_unread ? "*" : "") + row->bubble().message().text;
    // The mark stands before "c", the first message that came after Zoé had left, and nowhere
    // else.
    EXPECT_EQ(news, "ab*cd");
    EXPECT_EQ(unread(), 0);
    EXPECT_EQ(service<NotificationManager>().get_unread_count("MESSAGES"), 0);
}

TEST(Conversation, OpensOfflineAndContinuesOnceOnline)
{
    Pair f;
    f.open();
    f.max.write("a");
    f.all.step(1);
    f.zoe.leave();
    f.all.step(1);
    // The connection is cut while the conversation is closed, so opening it can't load anything.
    f.all[0].act().network.set_cut(true);
    f.zoe.open(f.max);
    f.all.step(0.1);
    EXPECT_EQ(f.zoe.reads(), "a ") << "the cached messages are shown";
    f.zoe.write("b");
    EXPECT_EQ(f.zoe.reads(), "a b… ");
    f.all.step(60);
    EXPECT_EQ(f.zoe.reads(), "a b! ");
    f.all[0].act().network.set_cut(false);
    f.max.write("c");
    // Nobody taps the failed "b", so Zoé's game has to send it again by itself.
    f.all.step(90);
    EXPECT_EQ(f.zoe.reads(), "a b c ") << "Max's game kept trying to send its message";
    EXPECT_EQ(f.max.reads(), "a b c ");
}

TEST(Conversation, AGroupShowsTheAuthorsOfMessages)
{
    Pair f;
    const std::string group = f.create_group();
    f.zoe.open_group(group);
    f.max.open_group(group);
    f.all.step(2);
    EXPECT_EQ(f.zoe.screen().at<Label>("TopBar/Margin/Row/TitleColumn/TitleLabel")->text(), "Les bons pions");
    EXPECT_EQ(f.zoe.screen().at<Label>("TopBar/Margin/Row/TitleColumn/SubtitleLabel")->text(), "2 membres");
    f.zoe.write("Qui joue ?");
    // The pause lets the question arrive first, which fixes the order of both messages.
    f.all.step(0.5);
    f.max.write("Moi !");
    f.all.step(1);
    EXPECT_EQ(f.zoe.reads(), "Qui joue ? Moi ! ");
    EXPECT_EQ(f.max.reads(), "Qui joue ? Moi ! ");
    EXPECT_EQ(dynamic_cast<Speech&>(f.max.bubble("Qui joue ?")->bubble_panel()).words().author, "Zoe");
    // A player's own messages carry no author.
    EXPECT_EQ(dynamic_cast<Speech&>(f.max.bubble("Moi !")->bubble_panel()).words().author, "");
}

TEST(Conversation, IsLockedAfterBlocking)
{
    Pair f;
    f.open();
    f.max.write("a");
    f.all.step(1);
    // Zoé's game notices the block when her next message is refused, and locks the composer then.
    f.all.done(f.all[1], f.all[1].act().social->block_user_async(f.all[0].id));
    f.zoe.write("b");
    f.all.step(1);
    EXPECT_TRUE(f.zoe.screen().composer().is_locked());
    EXPECT_EQ(f.zoe.reads(), "a b! ");
    EXPECT_NE(f.zoe.status(), "");
    f.zoe.thread().tapped.emit(f.zoe.bubble("b"));
    // In an open conversation, the tap would show "b… " at once. Here nothing is sent again.
    EXPECT_EQ(f.zoe.reads(), "a b! ");
    f.zoe.leave();
    f.zoe.open(f.max);
    f.all.step(1);
    EXPECT_TRUE(f.zoe.screen().composer().is_locked());
    EXPECT_EQ(f.zoe.reads(), "a b! ") << "older messages can still be read";

    // Loads the list of conversations while there is still a connection, so the lock is known when
    // the screen opens without one.
    f.all.done(f.all[0], service<DirectMessageManager>().refresh_async());
    f.zoe.leave();
    f.all[0].network.set_cut(true);
    f.zoe.open(f.max);
    f.all.step(60);
    EXPECT_FALSE(f.zoe.screen().composer().is_enabled()) << "also without a connection";
}

TEST(Conversation, AnEmptyOneTellsOnlyWhyNothingCanBeWritten)
{
    Pair f;
    const std::string group = f.create_group();
    f.max.open_group(group);
    f.all.step(2);
    // Max isn't in the conversation when he is removed, so he learns of it when he opens the
    // group.
    f.max.leave();
    f.remove_max_from(group);
    for (int visit = 1; visit <= 2; visit++) { // from the second one on, its channel isn't known any more
        f.max.open_group(group);
        f.all.step(2);
        const auto* empty = f.max.screen().all<EmptyState>().front();
        EXPECT_TRUE(empty->is_shown());
        EXPECT_EQ(empty->find<Label>("TitleLabel")->text(), "Tu ne fais plus partie de ce groupe.");
        EXPECT_FALSE(f.max.screen().composer().is_shown()) << "it would only repeat the reason";
        f.max.leave();
    }
}

TEST(Conversation, RemovedMembersAreToldOnceTheyReconnect)
{
    Pair f;
    const std::string group = f.create_group();
    f.max.open_group(group);
    f.all.step(2);
    f.max.write("Salut");
    f.all.step(2);
    f.remove_max_from(group);
    // The screen stays open this time, and the interruption forces the game to connect again. It
    // must then give the real reason instead of the notice about the connection.
    f.all[1].act().network.end_sockets();
    f.all.step(30);
    EXPECT_EQ(f.max.reads(), "Salut ");
    EXPECT_EQ(f.max.status(), "Tu ne fais plus partie de ce groupe.");
    for (const Label* label : f.max.screen().all<Label>())
        EXPECT_FALSE(label->is_shown() && label->text().starts_with("Temps réel indisponible"));
}

TEST(Conversation, TheNoticeOfALostConnectionEndsAfterFailedRequests)
{
    /// Fails the next call with each of these names.
    struct : Network {
        Task<HttpReply> fetch(HttpRequest request) override
        {
            // Takes what follows the last slash, so an address that ends in "/rpc_dm_open" gives
            // "rpc_dm_open".
            const std::string call = request.address.substr(request.address.rfind('/') + 1);
            // erase() returns 1 if the name was still in the set, so each call fails once and
            // later ones go through to the real network.
            if (calls.erase(call))
                co_return HttpReply{503};
            co_return co_await direct->fetch(std::move(request));
        }
        std::unique_ptr<WebSocket> open_socket(HttpRequest request) override
        {
            return direct->open_socket(std::move(request));
        }
        Network* direct = nullptr;
        std::set<std::string> calls{"list_channel_messages", "rpc_dm_open"};
    } shaky;
    // Declared before the pair, like the network above, so both outlive the trees that use them.
    const LogCapture unheard([](LogLevel, const std::string&) { });
    Pair f;
    f.write(3);
    f.zoe.open(f.max);
    f.all.step(5);
    Person& zoe = f.all[0].act();
    // Must be set before the network is provided, because each request that doesn't fail goes
    // through this pointer.
    shaky.direct = &zoe.network;
    zoe.tree.provide_service<Network>(shaky);
    zoe.network.end_sockets();
    f.all.step(30);
    // Both calls were made and have failed. Without this, the check of the labels would prove
    // nothing.
    EXPECT_TRUE(shaky.calls.empty());
    for (const Label* label : f.zoe.screen().all<Label>())
        EXPECT_FALSE(label->is_shown() && label->text() == LineWatch::TEXT);
}

TEST(Conversation, TheLastMessageStaysAboveTheKeyboard)
{
    Pair f;
    f.write(40);
    f.open();
    // Looks the bubble up each time, as its place changes with the window. The 40 messages are m0
    // to m39, so this is the last one.
    const auto bottom = [&] { return f.zoe.bubble("m39")->interface_rect().end().y; };
    const float before = bottom();
    Control& input = *f.zoe.screen().find<Control>("MessageInput");
    // Sends a real press and release, so the focus comes about as it would by a finger.
    const auto tap = [&](Vec2 place) {
        for (const auto kind : {InputEvent::Kind::PRESS, InputEvent::Kind::RELEASE})
            f.all[0].tree.input().push({.kind = kind, .position = place, .finger = 0, .button = PointerButton::LEFT});
        f.all[0].tree.step(0.02);
    };
    tap(input.center());
    ASSERT_TRUE(input.has_focus());
    for (const Vec2 window : {Vec2(390, 844), Vec2(844, 390)}) {
        f.all[0].act().device.resize(window);
        // The keyboard covers the lower 45 %. Of a height of 844, it takes 379.8, and the input
        // field has to end above 464.2; in landscape, above 214.5.
        f.all[0].device.show_keyboard(window.y * 0.45f);
        f.all.step(0.5);
        const float top_of_keys = window.y * 0.55f;
        EXPECT_LE(input.interface_rect().end().y, top_of_keys);
        EXPECT_LT(bottom(), input.interface_rect().position.y);
        EXPECT_GT(f.zoe.view().interface_rect().size.y, 80);
        f.zoe.write("x");
        f.all.step(1);
        EXPECT_TRUE(input.has_focus()) << "the field keeps the focus";
    }
    f.all[0].act().device.resize({390, 844});
    f.all[0].device.show_keyboard(0);
    f.all.step(0.5);
    // The loop has written "x" twice, and bubble() finds just one of them, so the place is
    // compared with a tolerance.
    EXPECT_NEAR(f.zoe.bubble("x")->interface_rect().end().y, before, 60);
}

TEST(Conversation, TheOrderIsTheSameOnAllDevicesDespiteConnectionErrors)
{
    Company all{"Zoe", "Max", "Tablet"};
    all.befriend(all[0], all[1]);
    // The tablet signs in to Zoé's account, so two of the three devices belong to the same player.
    all.done(all[2], all[2].act().manager->login_email_async("Zoe@example.com", "12345678"));
    all.done(all[2], all[2].manager->ensure_online_ready_async());
    Writer phone{all[0]}, max{all[1]}, tablet{all[2]};
    phone.open(max);
    max.open(phone);
    tablet.open(max);
    all.step(2);
    Writer* const writers[] = {&phone, &max, &tablet};
    constexpr int COUNT = 120;
    // The writer changes with i % 3, the fault with i % 5 and the pause with i % 4. These have no
    // common factor, so each of the 60 combinations occurs twice in 120 messages. For i = 7, Max
    // writes, the reply is lost and 1.5 s pass.
    for (int i = 0; i < COUNT; i++) {
        Writer& writer = *writers[i % 3];
        InsideNetwork& network = writer.person.act().network;
        if (i % 5 == 1)
            network.answers = {{503}}; // the message is not delivered
        else if (i % 5 == 2)
            network.lost_answers = 1; // the message is stored, but the reply is lost
        else if (i % 5 == 3)
            network.end_sockets();
        else if (i % 5 == 4)
            writers[(i + 1) % 3]->person.act().network.end_sockets();
        writer.write(std::to_string(i));
        all.step(i % 4 == 0 ? 0.1 : 1.5);
    }
    all.step(60);
    // Sends failed messages again, one at a time and at most 30 for each writer. Unsent messages
    // come last, so the last one is a failed one as long as "!" appears.
    for (Writer* writer : writers)
        for (int i = 0; i < 30 && writer->reads().find('!') != std::string::npos; i++) {
            writer->thread().scroll_to_bottom(false);
            all.step(1.1); // otherwise, the writer would reach the message limit
            writer->person.act();
            writer->thread().tapped.emit(writer->bubble(writer->thread().messages().back().text));
            all.step(0.5);
        }
    all.step(10);
    const std::string read = phone.reads();
    EXPECT_EQ(read, max.reads());
    EXPECT_EQ(read, tablet.reads());
    std::istringstream words(read);
    std::multiset<int> found;
    // Reading ends at the first word that isn't a number. A mark of an unsent message would
    // therefore also make the count too small.
    for (int word = 0; words >> word;)
        found.insert(word);
    EXPECT_EQ(found.size(), std::size_t(COUNT)) << read;
    EXPECT_EQ(std::set<int>(found.begin(), found.end()).size(), std::size_t(COUNT)) << "no message appears twice";
}

TEST(Conversation, IsNotShownToTheNextPlayer)
{
    for (const double seconds_open : {0.05, 0.1, 0.2, 0.4}) { // the messages may still be on their way
        // Each pass needs new players, because the logout ends the session of the first.
        Pair f;
        f.write(3);
        f.zoe.open(f.max);
        f.all.step(seconds_open);
        const auto logout = f.all[0].act().manager->logout_async();
        f.all.step(3);
        // The chat screen is still open after the logout, so it has to drop both what it showed
        // and what arrives late.
        EXPECT_EQ(f.zoe.reads(), "") << seconds_open;
    }
}

TEST(LastSeen, IsWrittenInWords)
{
    Tree tree;
    tree.clock().set_zone_minutes(60);
    constexpr std::int64_t NOON = 1'772'535'600; // 3 March 2026, 12:00 in the time zone set above
    const auto last_seen = [](std::int64_t age) { return DmChatScreen::format_last_seen(NOON - age, NOON); };
    // A time slightly in the future, as from clocks that differ, counts as now.
    EXPECT_EQ(last_seen(-30), "Vu à l'instant");
    // 3599 s are rounded down to 59 minutes.
    EXPECT_EQ(last_seen(59 * 60 + 59), "Vu il y a 59 min");
    // Twelve hours before noon is midnight and still today. One minute more, in the next check, is
    // yesterday.
    EXPECT_EQ(last_seen(12 * 3600), "Vu aujourd'hui à 00:00");
    EXPECT_EQ(last_seen(12 * 3600 + 60), "Vu hier à 23:59");
    EXPECT_EQ(last_seen(2 * 86'400), "Vu le 1er mars");
    // An age of NOON gives the time 0, which means that nothing is known, so the text is empty.
    EXPECT_EQ(last_seen(NOON), "");
}

TEST(LastSeen, IsUpdatedWhileTheScreenIsOpen)
{
    Pair f;
    f.open();
    f.all[1].act().manager->disconnect_all();
    // The screen isn't opened again between the two readings, so the label has to renew itself.
    const auto subtitle_after = [&](double seconds) {
        f.all.step(seconds);
        return f.zoe.screen().at<Label>("TopBar/Margin/Row/TitleColumn/SubtitleLabel")->text();
    };
    EXPECT_EQ(subtitle_after(1), "Vu à l'instant");
    EXPECT_EQ(subtitle_after(180), "Vu il y a 2 min");
}
