#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "game/connections/friends/correspondence.h"
#include "game/connections/online/calls/records.h"
#include "game/table/victory/match_company.h"

/// The player's conversations with one other each, as the back end sums them up, and writing to others. Only a full
/// account has any.
class DirectMessageManager : public Node, public OpponentMessages, public Correspondence {
public:
    static constexpr int MAX_MESSAGE_LENGTH = 500;

    bool is_available() const;

    // As last heard, in the back end's order
    const std::vector<Conversation>& get_conversations() const { return _conversations; }
    std::optional<Conversation> get_conversation(const std::string& user_id) const;
    int get_total_unread() const;
    /// A conversation tells by itself whether it is closed; without one, only friends may be written to.
    bool can_message(const std::string& user_id) const override;
    bool has_conversation(const std::string& user_id) const override { return get_conversation(user_id).has_value(); }

    /// What comes is never older than the moment of asking.
    Task<> refresh_async();
    /// Begins it, if there is none yet.
    Task<OpenedConversation> open_conversation_async(std::string user_id);
    /// Each try bears the same reference, `MessagingManager::new_reference`.
    Task<SentMessage> send_message_async(std::string user_id, std::string text, std::string reference = "");

    /// "09:05" today, "Hier", else "03/02".
    static std::string format_conversation_time(std::int64_t at_ms);
    /// Why something failed, for the player.
    static std::string map_error(const std::string& code);

    Signal<> conversations_updated;
    Signal<std::string, std::string> private_message_received; ///< the other's id and name; the list is new by then

private:
    void ready() override;
    Task<> _load();
    Task<> _hear(NotificationRecord notification);
    void _note_read(const std::string& channel_id);
    void _set(std::vector<Conversation> conversations);

    std::vector<Conversation> _conversations;
    OneFlight<> _loading;
};
