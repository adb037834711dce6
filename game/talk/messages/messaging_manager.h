#pragma once
#include "game/connections/online/calls/backend_transport.h"

/// The conversation that the player has before him, of two or of a group, and how far he has read in each. Messages go
/// out by the service of their kind, and come back from here.
class MessagingManager : public Node {
public:
    static constexpr int PAGE_LIMIT = 30;

    /// For conversations of two: signed in, and no guest.
    bool is_available() const;

    // The conversation before him: one at a time. "" when it can't be joined.
    Task<std::string> open_group_conversation_async(std::string group_id);
    Task<std::string> open_direct_conversation_async(std::string other_user_id);
    Task<> close_active_conversation_async();
    const std::string& get_active_channel_id() const { return _active; }

    /// Newest first, also without having joined; an empty `cursor` asks for the newest page.
    Task<ChannelPage> load_history_async(std::string channel_id, std::string cursor = "");
    /// A name for a new message. Each try to send it bears the same, so that it is written once.
    static std::string new_reference();

    // How far he has read
    Task<> synchronize_async();
    Task<> mark_read_async(std::string channel_id, std::string message_id, std::int64_t created_at_ms);
    /// 0: nothing yet.
    std::int64_t get_last_read_at_ms(const std::string& channel_id) const;
    bool is_unread(const ChannelMessage& message) const;

    Signal<ChannelMessage> message_received; ///< in a conversation of two, or the one before him
    Signal<std::string> read_state_changed; ///< in which channel; "" when in any

private:
    void ready() override;
    Task<> _leave_active();
    Task<std::string> _open(std::string target, Task<JoinedChannel> (BackendTransport::*join)(std::string));
    void _take_read(const std::string& channel_id, const Json& read);
    void _forget();

    std::string _active;
    std::string _wanted; ///< whose conversation he has before him, also while it is being joined
    Json _read = Json::object(); ///< channel → {lastReadMessageId, lastReadAtMs}
};
