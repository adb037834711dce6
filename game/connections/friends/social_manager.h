#pragma once
#include "engine/scene/node.h"
#include "game/connections/online/calls/records.h"

class BackendTransport;

/// The player's friends, pending friend requests and blocked players: a copy of what the back end stores, which is also
/// available offline. Only full accounts have friends; for a guest, every operation fails with "account_required".
///
/// The functions that change something ask the back end to do so and then fetch the lists again. The lists are up to
/// date when the task of such a function ends.
class SocialManager : public Node {
public:
    using FriendState = FriendRecord::State;
    using enum FriendRecord::State;

    bool is_available() const;

    // The lists, as last received
    const std::vector<FriendRecord>& get_relations() const { return _relations; }
    std::vector<FriendRecord> get_friends() const { return _in_state(FRIEND); }
    std::vector<FriendRecord> get_incoming_requests() const { return _in_state(INVITE_RECEIVED); }
    std::vector<FriendRecord> get_outgoing_requests() const { return _in_state(INVITE_SENT); }
    std::vector<FriendRecord> get_blocked() const { return _in_state(BLOCKED); }
    int get_pending_incoming_count() const { return int(get_incoming_requests().size()); }
    /// Returns a FriendState, or -1 if there is no relation.
    int existing_relation_state(const std::string& user_id) const;
    bool is_blocked(const std::string& user_id) const { return existing_relation_state(user_id) == BLOCKED; }

    // Changes
    /// Also accepts a request from that player.
    Task<CallResult> send_friend_request_async(std::string target_user_id);
    Task<CallResult> accept_friend_request_async(std::string user_id);
    Task<CallResult> reject_friend_request_async(std::string user_id);
    Task<CallResult> cancel_friend_request_async(std::string user_id);
    Task<CallResult> remove_friend_async(std::string user_id);
    /// Also ends a friendship.
    Task<CallResult> block_user_async(std::string user_id);
    /// Afterwards, the player is neither blocked nor a friend.
    Task<CallResult> unblock_user_async(std::string user_id);

    // Other players
    Task<FoundPlayers> search_players_async(std::string query);
    Task<CallResult> report_player_async(std::string user_id, std::string reason, std::string details = "");
    Task<CallResult> report_message_async(std::string user_id, std::string reason, std::string details,
        std::string channel_id, std::string message_id, std::string message_text);

    Task<> refresh_friends_async();
    /// Clears the lists, also on disk.
    void reset();

    Signal<> friends_updated; ///< the lists are new, or were cleared because another player has signed in
    Signal<std::string, std::string> friend_request_received; ///< the sender's id and user name
    Signal<std::string, std::string> friend_request_accepted; ///< the new friend's id and user name

private:
    void ready() override;
    void _load();
    void _save() const;
    void _register_names() const;
    void _forget_player();
    Task<CallResult> _end_request(std::string user_id, FriendState request);
    std::vector<FriendRecord> _in_state(FriendState state) const;
    Task<CallResult> _change(std::string user_id, Task<CallResult> (BackendTransport::*call)(std::string));
    Task<> _handle_notification(NotificationRecord notification);

    std::string _owner; ///< the player whose friends these are
    std::vector<FriendRecord> _relations; ///< in the back end's order
    std::int64_t _last_synced_at = 0; ///< Unix time in seconds
    int _last_request = 0, _shown_request = 0; ///< numbers of the latest request and of the one that brought the list
};
