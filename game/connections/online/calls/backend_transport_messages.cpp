/*
 * Carries conversations, live channels and notifications between the game and the back end.
 * Sending, opening and read marks are RPCs whose replies go through a reader. Joining and leaving
 * a channel need a connected socket, while pages of messages and notifications need a signed-in
 * session; these methods check that first and return early without it. A channel is joined by
 * group or user id, and the channel id that comes back is the one to use for leaving it. Long
 * lists are read page by page, with the cursor of one page passed to the next call.
 */
#include "engine/base/log.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/calls/reading.h"

// ---------------------------------------------------------------------------------------------------------------------
// Conversations

static Json _message_payload(
    const char* to, const std::string& id, const std::string& text, const std::string& reference)
{
    // The caller chooses the key that names the receiver, so group and direct messages share this
    // code. With to = "user_id", id = "u1", text = "hi" and no reference, the result is
    // {"user_id": "u1", "text": "hi"}.
    Json message{{to, id}, {"text", text}};
    if (!reference.empty())
        message["reference"] = reference;
    return message;
}

Task<SentMessage> BackendTransport::send_group_message_async(
    std::string group_id, std::string text, std::string reference)
{
    return _rpc("rpc_group_send_message", _message_payload("group_id", group_id, text, reference), sent_message_in);
}

Task<SentMessage> BackendTransport::send_direct_message_async(
    std::string user_id, std::string text, std::string reference)
{
    return _rpc("rpc_dm_send_message", _message_payload("user_id", user_id, text, reference), sent_message_in);
}

Task<OpenedConversation> BackendTransport::open_direct_conversation_async(std::string user_id)
{
    return _rpc<OpenedConversation>(
        "rpc_dm_open", {{"user_id", user_id}}, [](const Json& reply, OpenedConversation& result) {
            result.channel_id = text_in(reply, "channel_id");
            result.display_name = player_in(reply, "display_name");
        });
}

static Conversation _conversation(const Json& entry)
{
    return {text_in(entry, "otherUserId"), player_in(entry, "otherDisplayName"), text_in(entry, "channelId"),
        int_in(entry, "lastMessageAtMs"), text_in(entry, "lastMessagePreview"), text_in(entry, "lastMessageSenderId"),
        int32_in(entry, "unreadCount"), bool_in(entry, "readOnly")};
}

Task<ConversationList> BackendTransport::list_direct_conversations_async()
{
    return _rpc<ConversationList>(
        "rpc_dm_list_conversations", Json::object(), [](const Json& reply, ConversationList& result) {
            result.conversations = records_in(reply, "conversations", _conversation);
        });
}

// Marking a channel as read and fetching the state both answer with "channels", so one reader
// serves both. The dictionary is kept as JSON, keyed by channel.
static void _channels(const Json& reply, ChatReadState& result)
{
    result.channels = dictionary_in(reply, "channels");
}

Task<ChatReadState> BackendTransport::mark_chat_read_async(std::string channel_id, std::string message_id)
{
    return _rpc("rpc_chat_mark_read", {{"channel_id", channel_id}, {"message_id", message_id}}, _channels);
}

Task<ChatReadState> BackendTransport::fetch_chat_read_state_async()
{
    return _rpc("rpc_chat_read_state", Json::object(), _channels);
}

// ---------------------------------------------------------------------------------------------------------------------
// Channels

static constexpr int CHAN_TYPE_DIRECT_MESSAGE = 2, CHAN_TYPE_GROUP = 3;

// The target is a group id or a user id, depending on the type. The texts are taken by value
// because the coroutine still needs them for the log after it has waited. log_text goes between
// "dans" and the target, so it must be a French phrase with its article, such as "le channel du
// groupe".
Task<JoinedChannel> BackendTransport::_join_channel(std::string target, int type, std::string log_text)
{
    JoinedChannel joined;
    // The error is set before the check, so the early return already carries the right code.
    joined.error = "socket_unavailable";
    if (!is_socket_connected())
        co_return joined;
    const BackendAnswer answer = co_await socket_call_async("join_channel", {{"target", target}, {"type", type}});
    joined.ok = answer.is_ok();
    joined.error = joined.ok ? "" : "join_failed";
    // This is read whether or not the call succeeded, so callers must go by ok before they use the
    // id.
    joined.channel_id = text_in(answer.body, "channel_id");
    if (!joined.ok)
        log_warning("NetworkManager: échec d'entrée dans {} {} ({})", log_text, target, answer.fault());
    co_return joined;
}

Task<JoinedChannel> BackendTransport::join_group_channel_async(std::string group_id)
{
    return _join_channel(std::move(group_id), CHAN_TYPE_GROUP, "le channel du groupe");
}

Task<JoinedChannel> BackendTransport::join_direct_channel_async(std::string other_user_id)
{
    return _join_channel(std::move(other_user_id), CHAN_TYPE_DIRECT_MESSAGE, "la conversation privée avec");
}

Task<> BackendTransport::leave_channel_async(std::string channel_id)
{
    // Without a socket or a channel id there is nothing to leave, and the method ends silently. A
    // refusal by the back end is only logged; the caller is not told.
    if (!is_socket_connected() || channel_id.empty())
        co_return;
    const BackendAnswer answer = co_await socket_call_async("leave_channel", {{"channel_id", channel_id}});
    if (!answer.is_ok())
        log_warning("NetworkManager: échec de sortie du channel {} ({})", channel_id, answer.fault());
}

Task<ChannelPage> BackendTransport::list_channel_messages_async(std::string channel_id, int limit, std::string cursor)
{
    ChannelPage page;
    page.error = "not_authenticated";
    if (!is_authenticated())
        co_return page;
    Json with = {{"channel_id", channel_id}, {"limit", limit}};
    // The first page is asked for without a cursor. Later calls pass the next_cursor of the page
    // before, until it comes back empty.
    if (!cursor.empty())
        with["cursor"] = cursor;
    const BackendAnswer answer = co_await call_async("list_channel_messages", std::move(with));
    page.ok = answer.is_ok();
    // The back end's own fault goes to the log alone; callers see the fixed code "rpc_failed".
    page.error = page.ok ? "" : "rpc_failed";
    page.messages = records_in(answer.body, "messages", channel_message_in);
    page.next_cursor = text_in(answer.body, "next_cursor");
    if (!page.ok)
        log_warning("NetworkManager: échec de lecture du channel {} ({})", channel_id, answer.fault());
    co_return page;
}

// ---------------------------------------------------------------------------------------------------------------------
// Notifications

Task<NotificationPage> BackendTransport::list_notifications_async(int limit, std::string cursor)
{
    NotificationPage page;
    page.error = "not_authenticated";
    if (!is_authenticated())
        co_return page;
    Json with = {{"limit", limit}};
    // As with channel messages, no cursor means the first page. Here the place to go on from is
    // returned in cursor, not in next_cursor.
    if (!cursor.empty())
        with["cursor"] = cursor;
    const BackendAnswer answer = co_await call_async("list_notifications", std::move(with));
    page.ok = answer.is_ok();
    page.error = page.ok ? "" : "list_failed";
    page.notifications = records_in(answer.body, "notifications", notification_in);
    page.cursor = text_in(answer.body, "cursor");
    if (!page.ok)
        log_warning("NetworkManager: échec de la liste des notifications ({})", answer.fault());
    co_return page;
}

Task<bool> BackendTransport::delete_notifications_async(std::vector<std::string> ids)
{
    // An empty list gives false without a request, so false does not always mean that the back end
    // has refused.
    if (!is_authenticated() || ids.empty())
        co_return false;
    const BackendAnswer answer = co_await call_async("delete_notifications", {{"ids", ids}});
    if (!answer.is_ok())
        log_warning("NetworkManager: échec de la suppression de notifications ({})", answer.fault());
    co_return answer.is_ok();
}

// The three read-state calls share this reader, so each gives its caller a state in the same form
// after the change. Unlike most replies here, this one has camelCase keys at the top level.
static void _read_state(const Json& reply, NotificationReadState& result)
{
    result.read_all_before_ms = int_in(reply, "readAllBeforeMs");
    result.read_ids = texts_in(reply, "readIds");
}

Task<NotificationReadState> BackendTransport::fetch_notification_state_async()
{
    return _rpc("rpc_notifications_state", Json::object(), _read_state);
}

Task<NotificationReadState> BackendTransport::mark_notifications_read_async(std::vector<std::string> ids)
{
    return _rpc("rpc_notifications_mark_read", {{"ids", ids}}, _read_state);
}

Task<NotificationReadState> BackendTransport::mark_all_notifications_read_async()
{
    return _rpc("rpc_notifications_mark_all_read", Json::object(), _read_state);
}
