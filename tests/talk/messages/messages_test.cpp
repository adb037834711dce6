/*
 * Plays a phone and a tablet that share one account against a friend, and checks that direct
 * messages reach them once and in order despite faults. Each person has services of their own, and
 * act() selects whose services the next service call finds, so a call must follow the act() it
 * belongs to. Messages go out through the direct message manager, come back live into the list of
 * heard ids, and are read again page by page from the history. Two further tests set a clock and
 * check the short time labels of the conversation list.
 */
#include "engine/scene/scenes.h"
#include "game/talk/messages/direct_message_manager.h"
#include "game/talk/messages/messaging_manager.h"
#include "game/talk/messages/open.h"
#include "tests/connections/friends/company.h"
#include "tests/engine/base/time_zone.h"

namespace {

/// A device that records all messages.
struct Reader {
    explicit Reader(Person& person) : person(person)
    {
        scenes::forget_all(); // the other readers register the same scenes
        open_messages(person.act().tree);
        // The callback keeps the address of this reader, so a reader must stay where it was built.
        // A copy would leave the signal writing to the old object.
        service<MessagingManager>().message_received.connect(
            [this](const ChannelMessage& message) { heard.push_back(message.message_id); });
    }
    // The comma makes act() run first, so that the lookup finds this person's manager and not that
    // of whoever acted last.
    DirectMessageManager& conversations() { return person.act(), service<DirectMessageManager>(); }

    Person& person;
    std::vector<std::string> heard;
};

/// Zoe with a phone and a tablet, and Max.
struct Pair {
    // The readers are already listening when this body runs, because members are initialised
    // first. The tablet logs in with Zoe's address, which makes all[0] and all[2] two devices of
    // one account.
    Pair()
    {
        all.befriend(all[0], all[1]);
        all.done(all[2], all[2].act().manager->login_email_async("Zoe@example.com", "12345678"));
        all.done(all[2], all[2].manager->ensure_online_ready_async());
    }
    SentMessage send(Reader& from, const std::string& text, const std::string& reference)
    {
        // Both of Zoe's devices write to Max. Max writes to Zoe's account, which serves the phone
        // and the tablet alike.
        const std::string to = &from == &max ? all[0].id : all[1].id;
        return all.done(from.person, from.conversations().send_message_async(to, text, reference));
    }
    /// Returns all messages, the oldest first.
    std::vector<ChannelMessage> history(Reader& reader)
    {
        const std::string channel = reader.conversations().get_conversations().at(0).channel_id;
        std::vector<ChannelMessage> messages;
        ChannelPage page;
        // The first request has an empty cursor and returns the newest messages. Each following
        // cursor leads to an older page, and an empty one ends the loop. The pages are joined
        // newest first, which is why the result is reversed.
        do {
            page = all.done(reader.person, service<MessagingManager>().load_history_async(channel, page.next_cursor));
            messages.insert(messages.end(), page.messages.begin(), page.messages.end());
        } while (!page.next_cursor.empty());
        std::ranges::reverse(messages);
        return messages;
    }

    // Must come before the readers: they hold references to its people, and members are destroyed
    // in reverse order.
    Company all{"Zoe", "Max", "Tablet"};
    Reader phone{all[0]}, max{all[1]}, tablet{all[2]};
    // Points at the three members above, so a copied pair would still refer to the readers of the
    // first one.
    const std::array<Reader*, 3> readers{&phone, &max, &tablet};
};

}

TEST(DirectMessages, ArriveOnceDespiteConnectionErrors)
{
    Pair f;
    constexpr int COUNT = 1000;
    int second_tries = 0;
    for (int i = 0; i < COUNT; i++) {
        // Writers repeat every three messages and faults every five. As 3 and 5 have no common
        // factor, each writer meets each fault within fifteen messages.
        Reader& writer = *f.readers[std::size_t(i % 3)];
        auto& network = writer.person.network;
        // Remainder 0 is a message without a fault. With 3, the writer's own sockets end, since (i
        // + 3) % 3 equals i % 3. With 4, it is the next reader: for i = 4 Max writes, and (4 + 4)
        // % 3 = 2 cuts off the tablet.
        const int fault = i % 5;
        if (fault == 1)
            network.answers = {{503}}; // the message is not delivered
        else if (fault == 2)
            network.lost_answers = 1; // the message is stored, but the reply is lost
        else if (fault > 2)
            f.readers[std::size_t((i + fault) % 3)]->person.act().network.end_sockets(); // one device is disconnected
        // The reference is made once and used for both attempts. When only the reply was lost, it
        // is what links the second attempt to the stored message, so that the history doesn't show
        // the text twice.
        const std::string text = std::to_string(i), reference = MessagingManager::new_reference();
        if (!f.send(writer, text, reference).ok) {
            second_tries++;
            ASSERT_TRUE(f.send(writer, text, reference).ok) << i;
        }
        // A longer pause after a disconnection gives the device time to return before the next
        // message.
        f.all.step(fault > 2 ? 3.5 : 1);
    }
    // Faults 1 and 2 make the first attempt fail, which is two messages in five, or 400 of 1000.
    EXPECT_EQ(second_tries, COUNT * 2 / 5);

    for (Reader* reader : f.readers) {
        const auto history = f.history(*reader);
        ASSERT_EQ(history.size(), std::size_t(COUNT));
        for (int i = 0; i < COUNT; i++)
            ASSERT_EQ(history[std::size_t(i)].text, std::to_string(i));
        const std::size_t heard = reader->heard.size();
        // unique finds only equal neighbours, so the ids are sorted first. It returns the leftover
        // tail, whose size is the number of repeated ids.
        std::ranges::sort(reader->heard);
        EXPECT_EQ(std::ranges::unique(reader->heard).size(), 0u) << "no message is received twice";
        // A disconnected device can miss live messages, so more than 750 are enough here. That
        // none is lost is checked with the history above.
        EXPECT_GT(heard, std::size_t(COUNT * 3 / 4));
    }
    // Two thirds of the newest hundred messages are Zoe's.
    EXPECT_EQ(f.max.conversations().get_total_unread(), 67);
    // Max wrote the messages with i % 3 == 1. From 901 to 997 that makes 33, and both of Zoe's
    // devices count the same ones.
    EXPECT_EQ(f.phone.conversations().get_total_unread(), 33);
    EXPECT_EQ(f.tablet.conversations().get_total_unread(), 33);

    // Reading the tablet's history also leaves the tablet as the acting person, which the service
    // lookup in the next statement depends on.
    const ChannelMessage last = f.history(f.tablet).back();
    f.all.done(f.tablet.person,
        service<MessagingManager>().mark_read_async(last.channel_id, last.message_id, last.created_at_ms));
    f.all.step(1);
    // The tablet marked the messages as read, and the phone must learn of it. Calling
    // conversations() first also selects the device for the lookup in the line after it.
    for (Reader* reader : {&f.phone, &f.tablet}) {
        EXPECT_EQ(reader->conversations().get_total_unread(), 0);
        EXPECT_EQ(service<MessagingManager>().get_last_read_at_ms(last.channel_id), last.created_at_ms);
    }
}

TEST(DirectMessages, KnowWhomThePlayerCanWriteTo)
{
    Pair f;
    const std::string max = f.all[1].id;
    auto& conversations = f.phone.conversations();
    EXPECT_TRUE(conversations.can_message(max)) << "friends can write to each other";
    EXPECT_FALSE(conversations.has_conversation(max));
    std::string heard;
    f.max.conversations().private_message_received.connect(
        [&](const std::string&, const std::string& name) { heard = name; });
    EXPECT_TRUE(f.send(f.phone, "Coucou", "1").ok);
    f.all.step(1);
    EXPECT_EQ(heard, "Zoe");
    // Zoe wrote this on the phone. Her tablet must show it too, although it neither sent nor
    // received it.
    EXPECT_EQ(f.tablet.conversations().get_conversation(max)->last_message_preview, "Coucou");

    f.all.done(f.all[1], f.all[1].act().social->remove_friend_async(f.all[0].id));
    // Max ended the friendship, so Zoe's phone loads its list again before the checks. The
    // conversation stays in the list but becomes read-only.
    f.all.done(f.phone.person, f.phone.conversations().refresh_async());
    EXPECT_TRUE(conversations.get_conversation(max)->read_only);
    EXPECT_FALSE(conversations.can_message(max));
    EXPECT_EQ(f.send(f.phone, "Pourquoi ?", "2").error, "not_friends");

    f.all.done(f.phone.person, f.phone.person.act().manager->logout_async());
    EXPECT_TRUE(f.phone.conversations().get_conversations().empty());
    EXPECT_FALSE(conversations.can_message(max));
    // After the logout, the missing account is the reason given, no longer the ended friendship.
    EXPECT_EQ(f.send(f.phone, "Coucou", "3").error, "account_required");
}

TEST(DirectMessages, AreNotifiedUnlessTheConversationIsOpen)
{
    Pair f;
    // Asks as Max each time, so a call also changes who is acting.
    const auto notes = [&] {
        return f.all.done(f.max.person, f.max.person.act().manager->list_notifications_async()).notifications.size();
    };
    const std::size_t before = notes();
    f.max.person.act();
    auto& messaging = service<MessagingManager>();
    f.send(f.phone, "un", "1");
    EXPECT_EQ(notes(), before + 1);
    EXPECT_NE(f.all.done(f.max.person, messaging.open_direct_conversation_async(f.all[0].id)), "");
    f.send(f.phone, "deux", "2");
    EXPECT_EQ(notes(), before + 1);

    // Max leaves before the conversation is open. Afterwards, he must receive the messages of the next one.
    f.all.done(f.max.person, messaging.close_active_conversation_async());
    // Closing comes before any step, while the opening is still on its way. When it finishes, it
    // must not make the channel active after all, or Max would get no notification for the next
    // message.
    const auto opening = messaging.open_direct_conversation_async(f.all[0].id);
    messaging.close_active_conversation_async();
    f.all.step(1);
    EXPECT_TRUE(opening.is_done());
    EXPECT_EQ(messaging.get_active_channel_id(), "");
    f.all.done(f.max.person, f.max.person.act().manager->delete_notifications_async({"none"}));
    f.send(f.phone, "trois", "3");
    const auto page = f.all.done(f.max.person, f.max.person.act().manager->list_notifications_async());
    EXPECT_EQ(text_in(page.notifications.at(0).content, "body"), "trois");
}

TEST(DirectMessages, ShowTimesInThePlayersTimeZone)
{
    Tree tree;
    Clock& clock = tree.clock();
    clock.set_zone_minutes(120);
    // The integer division rounds down to midnight UTC. Ten hours later it is 12:00 in a zone 120
    // minutes ahead.
    constexpr std::int64_t HOUR = 3'600'000, NOON = 1'700'000'000'000 / (24 * HOUR) * 24 * HOUR + 10 * HOUR;
    clock.set_unix_milliseconds(NOON);
    // Labels follow calendar days, not spans of 24 hours. 36 hours before noon is midnight at the
    // start of yesterday, still "Hier", while 37 hours ago is 23:00 on the day before and gets a
    // date.
    for (const auto& [hours_ago, text] :
        {std::pair(0, "12:00"), {12, "00:00"}, {13, "Hier"}, {36, "Hier"}, {37, "12/11"}})
        EXPECT_EQ(DirectMessageManager::format_conversation_time(NOON - hours_ago * HOUR), text) << hours_ago;
    // A time of zero gives an empty label instead of a date in 1970.
    EXPECT_EQ(DirectMessageManager::format_conversation_time(0), "");
}

TEST(DirectMessages, RecogniseYesterdayAfterTheChangeToSummerTime)
{
    // A fixed offset, as in the test above, could not express the change of the clocks, so a real
    // zone is used. It is declared before the tree and so outlasts it.
    const TimeZone home(TimeZone::PARIS);
    Tree tree;
    constexpr std::int64_t HOUR = 3'600'000, MONDAY = 1'774'823'400'000; // 2026-03-30 00:30, after a day of 23 hours
    tree.clock().set_unix_milliseconds(MONDAY);
    // The 29th has 23 hours, so 23 hours ago is 00:30 on that day and 24 hours ago is already
    // 23:30 on the 28th. Finding yesterday by subtracting 24 hours would give the wrong day.
    for (const auto& [hours_ago, text] : {std::pair(0, "00:30"), {1, "Hier"}, {23, "Hier"}, {24, "28/03"}})
        EXPECT_EQ(DirectMessageManager::format_conversation_time(MONDAY - hours_ago * HOUR), text) << hours_ago;
}
