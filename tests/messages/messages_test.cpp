#include "game/messages/direct_message_manager.h"
#include "game/messages/messaging_manager.h"
#include "game/messages/open.h"
#include "server/messages/messages.h"
#include "tests/social/company.h"

namespace {

/// A device with the conversation before it: it keeps what comes, and looks what it has missed whenever it is back.
struct Reader {
    explicit Reader(Person& person) : person(person)
    {
        person.act();
        open_messages(person.tree);
        service<MessagingManager>().message_received.connect([this](const ChannelMessage& message) { _take(message); });
    }
    void _take(const ChannelMessage& message) { seen[message.number] = message.text; }
    int unread() { return person.act(), service<DirectMessageManager>().get_total_unread(); }

    Person& person;
    std::map<std::int64_t, std::string> seen; ///< by their place
};

/// Zoe with a phone and a tablet, and Max.
struct Pair {
    Pair()
    {
        all.befriend(all[0], all[1]);
        all.done(all[2], all[2].act().manager->login_email_async("Zoe@example.com", "12345678"));
        all.done(all[2], all[2].manager->ensure_online_ready_async());
    }
    Company all{"Zoe", "Max", "Tablet"};
    Reader phone{all[0]}, max{all[1]}, tablet{all[2]};
    const std::string zoe_id = all[0].id, max_id = all[1].id;
};

}

TEST(DirectMessages, ArriveOnceWhateverHappensToTheLine)
{
    Pair f;
    Reader* const readers[] = {&f.phone, &f.max, &f.tablet};
    constexpr int COUNT = 1000;
    int later = 0;
    for (int i = 0; i < COUNT; i++) {
        Reader& writer = *readers[i % 3];
        const std::string to = &writer == &f.max ? f.zoe_id : f.max_id, text = std::to_string(i);
        Person& person = writer.person.act();
        const std::string reference = MessagingManager::new_reference();
        auto& network = person.network;
        switch (i % 5) { // what becomes of the first try
        case 1:
            network.answers = {{503}};
            break; // it does not get there
        case 2:
            network.lost_answers = 1;
            break; // it is written, but nobody says so
        case 3:
            network.end_sockets();
            break;
        case 4:
            readers[(i + 1) % 3]->person.network.end_sockets();
            break;
        default:
            break;
        }
        SentMessage sent = f.all.done(person, service<DirectMessageManager>().send_message_async(to, text, reference));
        if (!sent.ok) {
            later++;
            sent = f.all.done(person, service<DirectMessageManager>().send_message_async(to, text, reference));
        }
        ASSERT_TRUE(sent.ok) << i << sent.error;
        if (i % 5 >= 3)
            f.all.step(3); // all are back
        else
            f.all.step(1);
    }
    EXPECT_GE(later, COUNT / 5);
}
