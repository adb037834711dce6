#pragma once
#include "engine/scene/node.h"
#include "game/connections/online/calls/backend_client.h"
#include "game/connections/online/calls/records.h"

/// The back end's functions, for all services. `service<BackendTransport>()` finds the `NetworkManager` or, in tests,
/// what replaces it.
///
/// Nothing throws and nothing waits forever: each operation returns a result with `ok` and `error`, also without a
/// session, without a network, or if the reply makes no sense. No request is repeated.
class BackendTransport : public Node {
public:
    // The session
    virtual bool is_authenticated() const = 0;
    virtual bool is_guest() const = 0;
    /// True if the player has an account, even if it can't be reached now.
    virtual bool has_account() const { return is_authenticated() && !is_guest(); }
    /// Returns why functions that need an account can't be used: "account_required", or "not_authenticated" if the
    /// player's account can't be reached.
    std::string account_trouble() const { return has_account() ? "not_authenticated" : "account_required"; }
    /// Returns "" without a session.
    virtual std::string get_user_id() const = 0;
    virtual bool is_socket_connected() const = 0;
    /// Signs in unless the player is signed in: to the saved account or, if there is none, as a guest. Returns false if
    /// that fails.
    virtual Task<bool> ensure_authenticated_async() = 0;
    /// Also connects the socket, over which events arrive.
    virtual Task<bool> ensure_online_ready_async() = 0;

    Signal<bool> online_ready; ///< an attempt to get online has ended; true if it succeeded
    Signal<> socket_connected;
    /// `get_user_id` returns another id, or "". All services then clear what they keep for the former player.
    Signal<> player_changed;
    Signal<> logged_out; ///< the player has signed out or deleted the account
    Signal<> account_refreshed;

    // Any procedure. Each family reports failures in its own way.
    /// Errors: "not_authenticated", "rpc_failed" or the back end's own. `raw` is the reply.
    Task<CallResult> json_rpc_async(std::string id, Json payload = Json::object());
    Task<CallResult> club_rpc_async(std::string id, Json payload = Json::object());
    /// Returns the reply or, if there is none, `ok` = false with "offline", "network_error" or "server_error".
    Task<Json> economy_rpc_async(std::string id, Json payload = Json::object());
    /// The same with "NOT_AUTHENTICATED", "NETWORK_ERROR" or "SERVER_ERROR".
    Task<Json> fortune_wheel_rpc_async(std::string id, Json payload = Json::object());

    // Friends
    Task<FriendList> list_friends_async(int limit = 100);
    Task<CallResult> add_friend_edge_async(std::string target_user_id);
    Task<CallResult> remove_friend_edge_async(std::string target_user_id);
    Task<CallResult> block_user_async(std::string user_id);
    Task<CallResult> unblock_user_async(std::string user_id);
    Task<FoundPlayers> search_players_async(std::string query);
    Task<PrivacySettings> get_privacy_settings_async();
    Task<PrivacySettings> set_privacy_settings_async(Json changes);
    Task<CallResult> report_player_async(std::string user_id, std::string reason, std::string details);
    Task<CallResult> report_message_async(std::string user_id, std::string reason, std::string details,
        std::string channel_id, std::string message_id, std::string message_text);

    Signal<> friends_changed; ///< by another player, or on another device of this player

    // Presence
    /// Returns which of the players are online now. From then on, `received_status_presence` reports who comes and
    /// goes.
    Task<FollowedUsers> follow_users_async(std::vector<std::string> user_ids);
    Task<> unfollow_users_async(std::vector<std::string> user_ids);
    Task<bool> send_presence_heartbeat_async();
    Task<FriendsPresence> fetch_friends_presence_async();
    Signal<std::vector<std::string>, std::vector<std::string>> received_status_presence; ///< who came, who went

    // Invitations to private rooms
    Task<SentGameInvitation> create_game_invitation_async(
        std::string receiver_user_id, std::string match_id, std::string source = "NORMAL");
    Task<AcceptedGameInvitation> accept_game_invitation_async(std::string invitation_id);
    Task<CallResult> decline_game_invitation_async(std::string invitation_id);
    Task<CallResult> cancel_game_invitation_async(std::string invitation_id, std::string receiver_user_id);
    Task<PendingGameInvitations> fetch_pending_game_invitations_async();

    // Groups
    /// If the reply is lost, the call can be made again with the same reference: it then creates no second group.
    Task<GroupInvites> create_group_async(std::string group_name, std::string avatar,
        std::vector<std::string> invite_user_ids, std::string reference = "");
    Task<GroupInvites> invite_to_group_async(std::string group_id, std::vector<std::string> user_ids);
    Task<GroupInvitations> fetch_group_invitations_async();
    Task<CallResult> respond_group_invitation_async(std::string group_id, bool accept);
    Task<GroupList> list_my_groups_async();
    Task<GroupDetails> fetch_group_details_async(std::string group_id);
    /// If an answer is lost, the message can be sent again with the same reference: it is then only stored once.
    Task<SentMessage> send_group_message_async(std::string group_id, std::string text, std::string reference = "");
    /// Empty values stay as they are.
    Task<CallResult> update_group_async(
        std::string group_id, std::string group_name = "", std::string description = "", std::string avatar = "");
    Task<CallResult> remove_group_member_async(std::string group_id, std::string user_id);
    Task<CallResult> set_group_member_role_async(std::string group_id, std::string user_id, std::string role);
    Task<CallResult> transfer_group_ownership_async(std::string group_id, std::string user_id);
    Task<GroupLeft> leave_group_async(std::string group_id);
    Task<CallResult> delete_group_async(std::string group_id);

    // Conversations
    Task<OpenedConversation> open_direct_conversation_async(std::string user_id);
    Task<SentMessage> send_direct_message_async(std::string user_id, std::string text, std::string reference = "");
    Task<ConversationList> list_direct_conversations_async();
    Task<ChatReadState> mark_chat_read_async(std::string channel_id, std::string message_id);
    Task<ChatReadState> fetch_chat_read_state_async();
    /// After joining, `received_channel_message` reports the messages of the channel.
    Task<JoinedChannel> join_group_channel_async(std::string group_id);
    Task<JoinedChannel> join_direct_channel_async(std::string other_user_id);
    Task<> leave_channel_async(std::string channel_id);
    Task<ChannelPage> list_channel_messages_async(std::string channel_id, int limit = 30, std::string cursor = "");
    Signal<ChannelMessage> received_channel_message;
    Signal<std::string, Json> received_channel_read; ///< channel, and how far the player has read there on any device

    // Notifications
    Task<NotificationPage> list_notifications_async(int limit = 30, std::string cursor = "");
    Task<bool> delete_notifications_async(std::vector<std::string> ids);
    Task<NotificationReadState> fetch_notification_state_async();
    Task<NotificationReadState> mark_notifications_read_async(std::vector<std::string> ids);
    Task<NotificationReadState> mark_all_notifications_read_async();
    Signal<NotificationRecord> received_notification;

    // Matches played
    Task<MatchHistoryPage> fetch_match_history_async(int limit = 20, std::string cursor = "");
    Task<MatchDetailsResult> fetch_match_details_async(std::string match_id, std::string cursor = "");
    /// Returns the player's own statistics if `user_id` is empty.
    Task<PlayerStatsResult> fetch_player_stats_async(std::string user_id = "");
    Task<HeadToHeadResult> fetch_head_to_head_async(std::string user_id);
    Task<Leaderboard> fetch_ranked_leaderboard_top_async(int limit = 20);
    Task<Leaderboard> fetch_ranked_leaderboard_around_me_async(int limit = 20);
    Task<Leaderboard> fetch_ranked_leaderboard_for_owners_async(std::vector<std::string> owner_ids);

    // Pictures and countries
    const std::string& get_account_avatar_url() const { return _account_avatar_url; }
    Task<ProfilePictureChange> set_profile_picture_async(std::string full, std::string thumb);
    Task<ProfilePictureChange> remove_profile_picture_async();
    /// Also returns what was read before a failure.
    Task<ProfilePictureRefs> fetch_profile_picture_refs_async(std::vector<std::string> user_ids);
    struct PictureRequest {
        std::string user_id, variant;
    };
    Task<ReadPictures> read_profile_pictures_async(std::vector<PictureRequest> requests);
    const std::string& get_account_country() const { return _account_country; }
    Task<CountryChange> set_account_country_async(std::string code);
    Task<UserCountries> fetch_user_countries_async(std::vector<std::string> user_ids);
    Task<CallResult> register_push_token_async(std::string device_token);
    Task<CallResult> unregister_push_token_async(std::string device_token);

    // The fortune wheel and the stake tables; these return the replies as they are
    Task<Json> fortune_wheel_state_async(bool has_premium_pass);
    Task<Json> fortune_wheel_spin_async(
        std::string wheel_id, std::string request_id, bool has_premium_pass, std::string debug_force = "");
    Task<Json> fortune_wheel_claim_async(Json claims);
    Task<Json> fortune_wheel_ad_begin_async(std::string wheel_id);
    Task<Json> fortune_wheel_ad_complete_async(std::string wheel_id, std::string nonce, bool has_premium_pass);
    Task<Json> fortune_wheel_debug_async(Json payload);
    Task<Json> fetch_stake_tables_async();

protected:
    /// Calls the back end as the player who is signed in.
    virtual Task<BackendAnswer> call_async(std::string name, Json with) = 0;
    /// Calls over the socket, which must be connected, and waits for at most 8 seconds.
    virtual Task<BackendAnswer> socket_call_async(std::string name, Json with) = 0;
    /// Called when the account's country has changed, which the device remembers.
    virtual void save_account() { }

    std::string _account_avatar_url, _account_country;

private:
    /// The outcome of a call, before it is converted to the errors of its family.
    struct Asked {
        enum { NO_SESSION, NO_ANSWER, NO_OBJECT, ANSWERED } outcome;
        Json reply = Json::object();
        std::string fault = "";
    };
    Task<Asked> _ask(std::string id, Json payload);
    Task<Json> _raw_rpc(std::string id, Json payload, std::array<const char*, 3> codes, std::string log_text);
    /// Calls the procedure with json_rpc_async() and reads the reply with `read`.
    template <class Result>
    Task<Result> _rpc(std::string id, Json payload, void (*read)(const Json& reply, Result& result))
    {
        CallResult call = co_await json_rpc_async(std::move(id), std::move(payload));
        Result result;
        static_cast<CallResult&>(result) = std::move(call);
        read(result.raw, result);
        co_return result;
    }
    Task<PrivacySettings> _privacy_rpc_async(std::string id, Json payload);
    Task<CallResult> _push_rpc_async(std::string id, std::string device_token);
    Task<ProfilePictureChange> _profile_picture_rpc_async(std::string id, Json payload);
    template <class Result>
    Task<Result> _result_list(
        std::string id, std::array<const char*, 2> names, Json payload, void (*read)(const Json&, Result&));
    Task<CallResult> _change_friends(std::string call, std::string user_id, std::string failure, std::string log_text);
    Task<JoinedChannel> _join_channel(std::string target, int type, std::string log_text);
    Task<Leaderboard> _leaderboard(std::string call, Json with, std::string log_text);
    Task<CallResult> _read_in_batches(std::string call, const char* field, Json items, std::string log_text);
};
