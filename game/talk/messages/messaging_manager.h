#pragma once
#include "game/connections/online/calls/backend_transport.h"

/// The conversation that the player has open, with one player or a group, and how far they have read in all
/// conversations. Messages are sent by DirectMessageManager and the groups' service, but received here.
class MessagingManager : public Node {
public:
    static constexpr int PAGE_LIMIT = 30;

    /// For conversations with one player: true if the player is signed in, and not as a guest.
    bool is_available() const;

    // The open conversation. There is only one at a time. Opening returns the channel, or "" if it can't be joined.
    Task<std::string> open_group_conversation_async(std::string group_id);
    Task<std::string> open_direct_conversation_async(std::string other_user_id);
    Task<> close_active_conversation_async();
    const std::string& get_active_channel_id() const { return _active; }

    /// Returns a page of messages, newest first, even of a channel that isn't joined. An empty `cursor` requests the
    /// newest page.
    Task<ChannelPage> load_history_async(std::string channel_id, std::string cursor = "");
    /// Creates the reference of a new message. All attempts to send it need the same one, so that it is only stored
    /// once.
    static std::string new_reference();

    // Read messages
    Task<> synchronize_async();
    Task<> mark_read_async(std::string channel_id, std::string message_id, std::int64_t created_at_ms);
    /// Returns 0 if nothing was read yet.
    std::int64_t get_last_read_at_ms(const std::string& channel_id) const;
    bool is_unread(const ChannelMessage& message) const;

    Signal<ChannelMessage> message_received; ///< in any conversation with one player, or in the open group
    Signal<std::string> read_state_changed; ///< the channel, or "" for all

private:
    void ready() override;
    Task<> _leave_active();
    Task<std::string> _open(std::string target, Task<JoinedChannel> (BackendTransport::*join)(std::string));
    void _set_read(const std::string& channel_id, const Json& read);
    void _forget_player();

    std::string _active;
    std::string _wanted; ///< the player or group of the open conversation, even while it is being joined
    Json _read = Json::object(); ///< channel → {lastReadMessageId, lastReadAtMs}
};
