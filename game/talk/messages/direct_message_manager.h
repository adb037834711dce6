#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "game/connections/friends/correspondence.h"
#include "game/connections/online/calls/records.h"
#include "game/table/victory/match_company.h"

/// Lists the player's private conversations, as the back end summarizes them, and sends private messages. Only players
/// with a full account have such conversations.
class DirectMessageManager : public Node, public OpponentMessages, public Correspondence {
public:
    static constexpr int MAX_MESSAGE_LENGTH = 500;

    bool is_available() const;

    // As last received, in the back end's order
    const std::vector<Conversation>& get_conversations() const { return _conversations; }
    std::optional<Conversation> get_conversation(const std::string& user_id) const;
    int get_total_unread() const;
    /// Returns false if the conversation is closed. Without a conversation, the player can only write to friends.
    bool can_message(const std::string& user_id) const override;
    bool has_conversation(const std::string& user_id) const override { return get_conversation(user_id).has_value(); }

    /// Fetches the conversations. The result is never older than the call.
    Task<> refresh_async();
    /// Creates the conversation if there is none yet.
    Task<OpenedConversation> open_conversation_async(std::string user_id);
    /// Each attempt to send the message needs the same reference, from `MessagingManager::new_reference`.
    Task<SentMessage> send_message_async(std::string user_id, std::string text, std::string reference = "");

    /// Returns "09:05" for today, "Hier", or a date such as "03/02".
    static std::string format_conversation_time(std::int64_t at_ms);
    /// Returns the error as a text for the player.
    static std::string map_error(const std::string& code);

    Signal<> conversations_updated;
    Signal<std::string, std::string> private_message_received; ///< the sender's id and name; the list is up to date

private:
    void ready() override;
    Task<> _load();
    Task<> _handle_notification(NotificationRecord notification);
    void _note_read(const std::string& channel_id);
    void _set(std::vector<Conversation> conversations);

    std::vector<Conversation> _conversations;
    OneFlight<> _loading;
};
