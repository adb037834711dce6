/*
 * Turns the message calls of games into work for `Messages`: a wish struct reads the fields of a
 * call, then a handler checks whether the player may do this and forms the reply. Writing to
 * another player depends on friendship, whereas joining a channel and reading its pages go by
 * `may_read`. The open channel belongs to the line of the call, and marking as read uses it to
 * skip a check. `open_messages` must run first, as the handlers fetch the part that it starts.
 */
#include "server/messages/open.h"
#include "engine/base/secrets.h"
#include "server/accounts/accounts.h"
#include "server/friends/friends.h"
#include "server/messages/messages.h"

namespace {

struct OtherPlayer {
    std::string user_id;
    void read(Given& given) { given.id("user_id", user_id); }
};

struct PrivateMessage : OtherPlayer {
    std::string text, reference = secrets::make_id();
    void read(Given& given)
    {
        // Not virtual, so the fields of the base are only read if asked for here; otherwise
        // `user_id` would stay empty.
        OtherPlayer::read(given);
        Given(given).lines("text", text, 0, 0); // `Messages::write` checks the text
        given.id("reference", reference);
    }
};

struct ReadWish {
    std::string message_id;
    void read(Given& given) { given.id("message_id", message_id); }
};

struct JoinWish {
    // Also the lowest and highest value that `read` allows. A third type needs wider bounds there
    // and a case in `_join`, which takes whatever isn't OF_CIRCLE for OF_TWO.
    static constexpr int OF_TWO = 2, OF_CIRCLE = 3;
    // The other player's id for OF_TWO, the circle's for OF_CIRCLE.
    std::string target;
    int type = 0;
    void read(Given& given)
    {
        given.id("target", target);
        given.number("type", type, OF_TWO, OF_CIRCLE);
    }
};

struct ChannelWish {
    std::string channel_id;
    void read(Given& given) { given.id("channel_id", channel_id); }
};

struct PageWish : ChannelWish {
    int limit = 30;
    std::string cursor;
    void read(Given& given)
    {
        ChannelWish::read(given);
        given.number("limit", limit, 1, 100);
        given.text("cursor", cursor, 0, 20);
    }
};

}

static Messages& _messages(const Call& call)
{
    return call.back_end.part<Messages>();
}

// ---------------------------------------------------------------------------------------------------------------------
// Conversations of two

/// Returns why the player can't write to the other, as a code, or "" if they can. Blocked players are told that they
/// aren't friends.
static std::string _why_closed(const Call& call, const std::string& other_id)
{
    const auto relation = call.back_end.part<Friends>().relation(call.user_id(), other_id);
    if (relation == Friends::FRIEND)
        return "";
    if (relation == Friends::BLOCKED)
        return "blocked";
    return call.back_end.part<Accounts>().is_guest(other_id) ? "target_account_required" : "not_friends";
}

static Reply _open(Call& call, const OtherPlayer& wish)
{
    // Checked before the channel is opened, so a refusal opens none.
    if (std::string why = _why_closed(call, wish.user_id); !why.empty())
        return refuse(why, 403);
    return {{"channel_id", _messages(call).open_channel_of_two(call.user_id(), wish.user_id)},
        {"display_name", call.back_end.part<Accounts>().find(wish.user_id)->name()}};
}

// Needs no earlier `_open`, as it opens the channel itself. Friendship is checked for each
// message, so a conversation closes once the two are no longer friends.
static Reply _send(Call& call, const PrivateMessage& wish)
{
    if (std::string why = _why_closed(call, wish.user_id); !why.empty())
        return refuse(why, 403);
    const std::string channel_id = _messages(call).open_channel_of_two(call.user_id(), wish.user_id);
    const auto [refusal, message] = _messages(call).write(channel_id, call.user_id(), wish.text, wish.reference);
    // `Messages` calls it "invalid_message", but games are told "invalid_payload"; other refusals
    // pass through unchanged.
    if (!refusal.empty())
        return refuse(refusal == "invalid_message" ? "invalid_payload" : refusal);
    return {{"message_id", message.id}, {"channel_id", message.channel_id}, {"created_at_ms", message.created_at_ms},
        {"number", message.number}};
}

static Reply _list(Call& call)
{
    const auto friends = call.back_end.part<Friends>().friends_of(call.user_id());
    Json conversations = Json::array();
    for (const auto& [channel_id, other_id, other_name] : _messages(call).conversations_of(call.user_id())) {
        const auto news = _messages(call).news(channel_id, call.user_id());
        // Conversations with players who aren't friends stay in the list but are read-only: with
        // friends a and b, one with c gets `readOnly` true.
        conversations.push_back({{"otherUserId", other_id}, {"otherDisplayName", other_name}, {"channelId", channel_id},
            {"lastMessageAtMs", news.last_at_ms}, {"lastMessagePreview", news.preview},
            {"lastMessageSenderId", news.sender_id}, {"unreadCount", news.unread},
            {"readOnly", std::ranges::find(friends, other_id) == friends.end()}});
    }
    return {{"conversations", std::move(conversations)}};
}

// ---------------------------------------------------------------------------------------------------------------------
// All channels

static Reply _join(Call& call, const JoinWish& wish)
{
    Messages& messages = _messages(call);
    // The old channel is left before the new one is checked, so after a refusal below, the line is
    // in no channel.
    messages.leave(*call.line());
    const std::string channel_id = wish.type == JoinWish::OF_CIRCLE
        ? messages.channel_of_circle(wish.target)
        : messages.channel_of_two(call.user_id(), wish.target);
    if (!messages.may_read(channel_id, call.user_id()))
        return refuse("not_found", 404);
    messages.join(*call.line(), channel_id);
    return {{"channel_id", channel_id}};
}

// If a game opens A and then B, the leave for A may come after the join for B. The current channel
// is then B and stays open.
static Reply _leave(Call& call, const ChannelWish& wish)
{
    // Otherwise, another conversation is open by now.
    if (_messages(call).current_channel(*call.line()) == wish.channel_id)
        _messages(call).leave(*call.line());
    return {};
}

static Reply _page(Call& call, const PageWish& wish)
{
    return _messages(call).may_read(wish.channel_id, call.user_id())
        ? _messages(call).page(wish.channel_id, call.user_id(), wish.limit, wish.cursor)
        : refuse("not_found", 404);
}

static Reply _read_state(Call& call)
{
    return {{"channels", _messages(call).read_state(call.user_id())}};
}

static Reply _mark_read(Call& call, const ReadWish& wish)
{
    Messages& messages = _messages(call);
    // The channel is taken from the stored message, so the game can't name a wrong one.
    const auto message = messages.find(wish.message_id);
    // This was already checked when the player opened the conversation.
    const auto may_read = [&](const std::string& channel_id) {
        return messages.is_reading(channel_id, call.user_id()) || messages.may_read(channel_id, call.user_id());
    };
    // `message` must be tested first, as the check reads through it. Unknown and forbidden
    // messages get the same reply.
    if (!message || !may_read(message->channel_id))
        return refuse("not_found");
    messages.mark_read(call.user_id(), *message);
    return {};
}

void open_messages(BackEnd& back_end)
{
    back_end.start<Messages>(back_end);
    Calls& calls = back_end.calls;
    const CallRules rules{.who = CallRules::ACCOUNTS};
    calls.add("rpc_dm_open", _open, rules);
    calls.add("rpc_dm_send_message", _send, rules);
    constexpr Rate LISTS{5, 50}; // fewer than of other calls, as a list of 200 conversations takes long
    calls.add("rpc_dm_list_conversations", _list, {.who = CallRules::ACCOUNTS, .rate = LISTS});
    // Guests can write in their clubs.
    calls.add("rpc_chat_read_state", _read_state);
    calls.add("rpc_chat_mark_read", _mark_read, {.is_decided_in_memory = true});
    calls.add("list_channel_messages", _page);
    // `_join` and `_leave` dereference `call.line()`, so they must only be reached with a line.
    calls.add("join_channel", _join, {.needs_line = true});
    calls.add("leave_channel", _leave, {.needs_line = true});
}
