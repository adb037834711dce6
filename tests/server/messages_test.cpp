/*
 * Checks private and group messages as players see them: clients call the back end, and the
 * answers and events they receive are compared with the expected ones. Letters gives each test its
 * own back end and players, and its helpers turn answers into plain strings and lists. The group
 * test writes through Messages directly and supplies its own Circles to decide who is a member.
 * Tests clear a client's event or order before the step they check, since an older event could
 * falsify the result.
 */
#include "server/messages/messages.h"
#include "server/safety/sanctions.h"
#include "tests/server/client.h"

namespace {

/// Two friends, one of whom has two devices, and another player.
struct Letters : Direct {
    Letters() : Direct({.calls = {1e9, 1e9}, .frames = {1e9, 1e9}})
    {
        // The clients are declared further down but already exist here, because members are
        // constructed before the constructor's body runs. Tom gets no friend, so he can play the
        // outsider.
        zoe.befriend(max);
        tom.open_accounts();
    }
    std::string send(Client& from, const std::string& to, const std::string& text, const std::string& reference)
    {
        const Json answer =
            from.call("rpc_dm_send_message", {{"user_id", to}, {"text", text}, {"reference", reference}});
        return bool_in(answer, "ok") ? text_in(answer, "message_id") : text_in(answer, "error");
    }
    // Returns null if there is no conversation or more than one, instead of picking the first.
    static Json only_conversation(Client& of)
    {
        const Json list = list_in(of.call("rpc_dm_list_conversations"), "conversations");
        return list.size() == 1 ? list[0] : Json();
    }
    // Starts with an empty cursor and follows next_cursor until that is empty. A page holds two
    // messages, so three messages already test the paging. The order of the server is kept: newest
    // first.
    std::vector<std::string> texts(Client& reader, const std::string& channel)
    {
        std::vector<std::string> texts;
        std::string cursor;
        do {
            const Json page =
                reader.call("list_channel_messages", {{"channel_id", channel}, {"limit", 2}, {"cursor", cursor}});
            for (const Json& message : list_in(page, "messages"))
                texts.push_back(text_in(dictionary_in(message, "content"), "text"));
            cursor = text_in(page, "next_cursor");
        } while (!cursor.empty());
        return texts;
    }

    Client zoe{*this, "the device of Zoe"};
    Client max{*this, "the device of Max"};
    Client other_of_max{back_end, sign_in("the device of Max")};
    Client tom{*this, "the device of Tom"};
};
using Texts = std::vector<std::string>;

}

TEST(Messages, ARepeatedMessageIsStoredOnce)
{
    Letters f;
    const std::string first = f.send(f.zoe, f.max.user_id, " Coucou !\n", "a");
    for (Client* device : {&f.zoe, &f.max, &f.other_of_max}) {
        device->call("join_channel", {{"target", device == &f.zoe ? f.max.user_id : f.zoe.user_id}, {"type", 2}});
        // Drops whatever joining caused, so that order later holds only the events of the messages
        // below.
        device->order.clear();
    }
    EXPECT_EQ(f.send(f.zoe, f.max.user_id, "Coucou !", "a"), first);
    EXPECT_EQ(f.max.order, Texts()) << "the repeated message is not sent again";
    const std::string second = f.send(f.max, f.zoe.user_id, "Ça va ?", "a");
    EXPECT_NE(second, first) << "references are only unique for each sender";
    for (const Client* device : {&f.zoe, &f.max, &f.other_of_max}) {
        // Exactly one event: the repeated message added none, and Max gets his own message on both
        // devices.
        EXPECT_EQ(device->order, Texts{"channel_message"});
        EXPECT_EQ(text_in(dictionary_in(device->event, "body"), "id"), second);
    }
    f.send(f.zoe, f.max.user_id, "Oui\net toi ?", "b");
    const std::string channel = text_in(f.only_conversation(f.zoe), "channelId");
    EXPECT_EQ(f.only_conversation(f.zoe)["otherDisplayName"], f.back_end.part<Accounts>().find(f.max.user_id)->name());
    for (Client* reader : {&f.zoe, &f.max})
        EXPECT_EQ(f.texts(*reader, channel), (Texts{"Oui\net toi ?", "Ça va ?", "Coucou !"}));
    EXPECT_EQ(f.texts(f.tom, channel), Texts()) << "only members can read a conversation";
}

TEST(Messages, RefusalsHaveAReason)
{
    Letters f;
    auto& sanctions = f.back_end.part<Sanctions>();
    const std::string long_text(501, 'a');
    // The first tuple sets the type for the whole list, a string and two char pointers, which is
    // why long_text needs c_str(). Each attempt uses the reference "x". A refusal doesn't use it
    // up, because "x" still stores a new message below.
    for (const auto& [to, text, refusal] : {std::tuple{f.max.user_id, "", "invalid_payload"},
             {f.max.user_id, " \n ", "invalid_payload"}, {f.max.user_id, long_text.c_str(), "invalid_payload"},
             {f.max.user_id, "turned \u202Earound", "invalid_payload"}, {f.max.user_id, "\x1b[2J", "invalid_payload"},
             {f.tom.user_id, "Bonjour", "not_friends"}, {f.zoe.user_id, "Bonjour", "not_friends"},
             {std::string("nobody"), "Bonjour", "target_account_required"}})
        EXPECT_EQ(f.send(f.zoe, to, text, "x"), refusal) << text;
    sanctions.impose(f.zoe.user_id, Silences::MUTED, 1, "");
    EXPECT_EQ(f.send(f.zoe, f.max.user_id, "Bonjour", "x"), "muted");
    sanctions.lift(f.zoe.user_id);
    const std::string written = f.send(f.zoe, f.max.user_id, "Bonjour", "x");
    std::string answer;
    // Each round needs a new reference, as a repeated one would just return the old id. The bound
    // of 30 makes the test fail instead of running forever if no limit applies.
    for (int i = 0; i < 30 && answer != "rate_limited"; i++)
        answer = f.send(f.zoe, f.max.user_id, "encore", std::to_string(i));
    EXPECT_EQ(answer, "rate_limited");
    EXPECT_EQ(f.send(f.zoe, f.max.user_id, "Bonjour", "x"), written)
        << "repeating a message doesn't count for the limit";

    // A blocked player gets the same error as after the end of a friendship. Both can still read the conversation.
    f.max.call("block_friends", {{"ids", {f.zoe.user_id}}});
    // Zoe was rate limited a moment ago and still gets this error, so friendship is checked before
    // the limit.
    EXPECT_EQ(f.send(f.zoe, f.max.user_id, "Pourquoi ?", "y"), "not_friends");
    EXPECT_EQ(f.send(f.max, f.zoe.user_id, "Voilà", "y"), "blocked");
    EXPECT_EQ(text_in(f.zoe.call("rpc_dm_open", {{"user_id", f.max.user_id}}), "error"), "not_friends");
    for (Client* reader : {&f.zoe, &f.max}) {
        EXPECT_TRUE(bool_in(f.only_conversation(*reader), "readOnly"));
        // With the newest message first, back() is the oldest one: the "Bonjour" stored before any
        // "encore".
        EXPECT_EQ(f.texts(*reader, text_in(f.only_conversation(*reader), "channelId")).back(), "Bonjour");
    }
}

TEST(Messages, AreCountedUntilTheyAreRead)
{
    Letters f;
    const auto unread = [&](Client& of) { return int32_in(f.only_conversation(of), "unreadCount"); };
    f.send(f.zoe, f.max.user_id, "un", "1");
    const std::string second = f.send(f.zoe, f.max.user_id, "deux", "2");
    f.send(f.max, f.zoe.user_id, "trois", "3");
    f.send(f.zoe, f.max.user_id, "quatre", "4");
    // Max still has "un", "deux" and "quatre" to read. His own "trois" doesn't count, and writing
    // it didn't mark the earlier ones as read.
    EXPECT_EQ(unread(f.max), 3);
    EXPECT_EQ(unread(f.zoe), 1);
    EXPECT_EQ(list_in(f.max.call("list_notifications"), "notifications").size(), 1u)
        << "only the last message has a notification";

    f.max.call("rpc_chat_mark_read", {{"message_id", second}});
    EXPECT_EQ(text_in(f.other_of_max.event, "event"), "channel_read");
    EXPECT_EQ(unread(f.other_of_max), 1);
    f.other_of_max.event = nullptr;
    // This id differs from second at most in its last character. It must not move the mark: the
    // count stays at 1, the other device gets no event, and lastReadMessageId is still second.
    f.max.call("rpc_chat_mark_read", {{"message_id", second.substr(0, second.size() - 1) + "1"}});
    EXPECT_EQ(unread(f.max), 1) << "messages that were read stay read";
    EXPECT_TRUE(f.other_of_max.event.is_null());
    const Json state = dictionary_in(f.other_of_max.call("rpc_chat_read_state"), "channels");
    EXPECT_EQ(
        text_in(dictionary_in(state, text_in(f.only_conversation(f.max), "channelId")), "lastReadMessageId"), second);
    EXPECT_EQ(text_in(f.tom.call("rpc_chat_mark_read", {{"message_id", second}}), "error"), "not_found");
}

TEST(Messages, OfAGroupReachItsMembers)
{
    // Every answer about members comes from the current content of all, so changing that list adds
    // or removes players at once. The club is declared before f because the back end refers to it
    // and has to be destroyed first.
    struct Club : Circles {
        bool is_there(const std::string& id) const override { return id == "club"; }
        bool is_member(const std::string&, const std::string& id) const override { return std::ranges::count(all, id); }
        std::vector<std::string> members(const std::string&) const override { return all; }
        // Records each member who isn't reading the group, with id and text joined in one string.
        // The messages pointer must be set before the first write.
        void announce(const std::string&, const ChatMessage& message) override
        {
            for (const std::string& id : all)
                if (!messages->is_reading("club", id))
                    announced.push_back(id + message.text);
        }
        std::vector<std::string> all, announced;
        const Messages* messages = nullptr;
    } club;
    Letters f;
    auto& messages = f.back_end.part<Messages>();
    club.messages = &messages;
    club.all = {f.zoe.user_id, f.max.user_id, f.tom.user_id};
    f.back_end.provide<Circles>(club);
    const Json place{{"target", "club"}, {"type", 3}};
    for (Client* member : {&f.zoe, &f.max})
        EXPECT_EQ(text_in(member->call("join_channel", place), "channel_id"), "club");
    f.max.event = nullptr;
    messages.write("club", f.zoe.user_id, "Salut", "1");
    EXPECT_EQ(text_in(dictionary_in(f.max.event, "body"), "group_id"), "club");
    EXPECT_EQ(club.announced, Texts{f.tom.user_id + "Salut"});

    // A removed member receives no more messages, although the conversation is still open.
    club.all = {f.zoe.user_id, f.tom.user_id};
    f.max.event = nullptr;
    messages.write("club", f.zoe.user_id, "Enfin", "2");
    EXPECT_TRUE(f.max.event.is_null());
    f.max.call("join_channel", place);
    EXPECT_EQ(int32_in(f.max.answer, "status"), 404);
    EXPECT_EQ(f.texts(f.max, "club"), Texts());

    // Tom never opened the group, so both "Salut" and "Enfin" are unread.
    EXPECT_EQ(messages.news("club", f.tom.user_id).unread, 2);
    messages.forget_circle("club");
    EXPECT_EQ(messages.news("club", f.tom.user_id).last_at_ms, 0);
}
