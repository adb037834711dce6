/*
 * Relays channel messages from the transport, keeps at most one conversation open and remembers
 * how far the player has read in each channel. _wanted is the conversation that the player last
 * asked for and _active the channel joined for it, so they differ while a join is under way. Read
 * positions are set locally first and then replaced by the back end's answer. A new connection
 * fetches them again, and a change of player clears everything.
 */
#include "game/talk/messages/messaging_manager.h"
#include "engine/base/secrets.h"
#include "engine/scene/tree.h"

void MessagingManager::ready()
{
    auto& transport = service<BackendTransport>();
    transport.received_channel_message.connect(
        this, [this](const ChannelMessage& message) { message_received.emit(message); });
    transport.received_channel_read.connect(this, [this](const std::string& channel_id, const Json& read) {
        // Events can arrive late, so older ones are dropped: with 500 known, a 400 doesn't make
        // read messages unread again.
        if (int_in(read, "lastReadAtMs") >= get_last_read_at_ms(channel_id))
            _set_read(channel_id, read);
    });
    transport.socket_connected.connect(this, [this] {
        _active.clear(); // a new line hasn't joined any channel
        synchronize_async();
    });
    transport.player_changed.connect(this, &MessagingManager::_forget_player);
}

/// Enough for clubs, where guests can write, too.
static bool _is_signed_in()
{
    return service<BackendTransport>().is_authenticated();
}

// Stricter than what history and read state need here: those only ask for a signed-in player, so
// they work for guests, too.
bool MessagingManager::is_available() const
{
    return _is_signed_in() && !service<BackendTransport>().is_guest();
}

void MessagingManager::_forget_player()
{
    // An empty _wanted also makes a join in progress leave its channel again when it completes.
    _wanted.clear();
    _active.clear();
    _read = Json::object();
}

// ---------------------------------------------------------------------------------------------------------------------
// The open conversation

Task<std::string> MessagingManager::open_group_conversation_async(std::string group_id)
{
    return _open(std::move(group_id), &BackendTransport::join_group_channel_async);
}

Task<std::string> MessagingManager::open_direct_conversation_async(std::string other_user_id)
{
    return _open(std::move(other_user_id), &BackendTransport::join_direct_channel_async);
}

Task<std::string> MessagingManager::_open(
    std::string target, Task<JoinedChannel> (BackendTransport::*join)(std::string))
{
    auto& transport = service<BackendTransport>();
    // Set before the first wait, so that a later call can replace it. The channel's id is unknown
    // until the join is done, so the target identifies the request.
    _wanted = target;
    co_await _leave_active();
    const JoinedChannel joined = co_await (transport.*join)(target);
    // The player may have moved on during either wait. If A is opened and then B, the join of A
    // finds B here and returns an empty id, which callers must treat as not open.
    if (_wanted == target) {
        _active = joined.channel_id;
        co_return _active;
    }
    // The player has left the conversation in the meantime. Leave the channel, too: while it is joined, there are no
    // notifications about its messages. If the player has opened another conversation, the back end has already left
    // this one.
    if (joined.ok && _wanted.empty())
        transport.leave_channel_async(joined.channel_id);
    co_return "";
}

Task<> MessagingManager::close_active_conversation_async()
{
    // Cleared before leaving, so that an _open that is still waiting sees that its conversation is
    // no longer wanted.
    _wanted.clear();
    return _leave_active();
}

Task<> MessagingManager::_leave_active()
{
    // _active is emptied before the wait, so a second call in the meantime doesn't leave the same
    // channel twice.
    if (const std::string former = std::exchange(_active, ""); !former.empty())
        co_await service<BackendTransport>().leave_channel_async(former);
}

Task<ChannelPage> MessagingManager::load_history_async(std::string channel_id, std::string cursor)
{
    if (!_is_signed_in() || channel_id.empty())
        co_return ChannelPage();
    co_return co_await service<BackendTransport>().list_channel_messages_async(
        std::move(channel_id), PAGE_LIMIT, std::move(cursor));
}

std::string MessagingManager::new_reference()
{
    return secrets::make_id();
}

// ---------------------------------------------------------------------------------------------------------------------
// Read messages

Task<> MessagingManager::synchronize_async()
{
    if (!_is_signed_in())
        co_return;
    const ChatReadState state = co_await service<BackendTransport>().fetch_chat_read_state_async();
    // On failure the known positions stay, and nobody is notified.
    if (!state.ok)
        co_return;
    _read = state.channels;
    // The empty id tells listeners that the positions of all channels may have changed.
    read_state_changed.emit("");
}

Task<> MessagingManager::mark_read_async(std::string channel_id, std::string message_id, std::int64_t created_at_ms)
{
    if (channel_id.empty())
        co_return;
    // Applied before the request, so that the message counts as read at once, even without a
    // connection. An older message doesn't move the position back.
    if (created_at_ms > get_last_read_at_ms(channel_id))
        _set_read(channel_id, {{"lastReadMessageId", message_id}, {"lastReadAtMs", created_at_ms}});
    if (!_is_signed_in())
        co_return;
    const ChatReadState state = co_await service<BackendTransport>().mark_chat_read_async(channel_id, message_id);
    if (!state.ok)
        co_return;
    // An answer without channels leaves the local position as it is.
    if (state.raw.contains("channels"))
        _read = state.channels;
    read_state_changed.emit(channel_id);
}

void MessagingManager::_set_read(const std::string& channel_id, const Json& read)
{
    _read[channel_id] = read;
    read_state_changed.emit(channel_id);
}

std::int64_t MessagingManager::get_last_read_at_ms(const std::string& channel_id) const
{
    return int_in(dictionary_in(_read, channel_id), "lastReadAtMs");
}

// The player's own messages and those without a channel don't count as unread. A message from
// exactly the last read time counts as read.
bool MessagingManager::is_unread(const ChannelMessage& message) const
{
    return !message.channel_id.empty() && message.sender_id != service<BackendTransport>().get_user_id()
        && message.created_at_ms > get_last_read_at_ms(message.channel_id);
}
