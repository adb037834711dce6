#pragma once
#include "engine/base/json.h"
#include "game/shared/identity/notification_code.h"

// What the back end sends about players, their messages and their matches, in the form that the game uses: missing
// values have their defaults, and pictures and countries are valid or empty.

/// The result of a call. `error` is a code: the back end's own, or one of those that the operations name.
struct CallResult {
    bool ok = false;
    std::string error;
    Json raw = Json::object(); ///< the whole reply; empty if there was none
};

// ---------------------------------------------------------------------------------------------------------------------
// Players

struct FriendRecord {
    /// SENT and RECEIVED are requests that wait for an answer.
    enum State : int { FRIEND, INVITE_SENT, INVITE_RECEIVED, BLOCKED };

    std::string id, username, display_name, avatar_url, country;
    bool online = false;
    int state = FRIEND;
};
struct FriendList : CallResult {
    std::vector<FriendRecord> friends;
};

struct FoundPlayer {
    std::string id, username, display_name, avatar_url, country;
    bool accepts_friend_requests = true;
};
struct FoundPlayers : CallResult {
    std::vector<FoundPlayer> results;
};

struct FriendPresence {
    std::string user_id;
    std::string status = "ONLINE"; ///< or "IN_GAME"
    std::int64_t last_seen = 0, last_activity = 0; ///< Unix time in seconds
    Json game_id; ///< null outside a match
};
struct FriendsPresence : CallResult {
    std::vector<FriendPresence> results;
};

struct FollowedUsers : CallResult {
    std::vector<std::string> online;
};

struct PrivacySettings : CallResult {
    std::string field; ///< the setting that was changed or, on failure, refused
    Json settings = Json::object();
};

// ---------------------------------------------------------------------------------------------------------------------
// Invitations to private rooms

struct GameInvitation {
    std::string invitation_id, sender_id, sender_name, match_id;
    std::int64_t created_at_ms = 0, expires_at_ms = 0; ///< Unix time in milliseconds
    std::string game_mode; ///< a FreestyleVariant; "" for the usual rules
    int max_players = 4;
    std::string source = "NORMAL"; ///< or "REMATCH"
    int player_count = -1; ///< players in the room; -1: unknown
    bool joinable = false;
};
struct PendingGameInvitations : CallResult {
    std::vector<GameInvitation> invitations;
};
struct SentGameInvitation : CallResult {
    std::string invitation_id;
    bool duplicate = false; ///< the player had been invited already
};
struct AcceptedGameInvitation : CallResult {
    std::string match_id;
};

// ---------------------------------------------------------------------------------------------------------------------
// Notifications and messages. Times are Unix time in milliseconds, always whole seconds; 0 if unknown.

struct NotificationRecord {
    std::string id;
    NotificationCode code = NotificationCode::NONE;
    std::string subject;
    Json content = Json::object();
    std::string sender_id;
    std::string create_time; ///< as ISO 8601
    std::int64_t create_time_ms = 0;
};
struct NotificationPage : CallResult {
    std::vector<NotificationRecord> notifications;
    std::string cursor; ///< where the next page starts
};
struct NotificationReadState : CallResult {
    std::int64_t read_all_before_ms = 0;
    std::vector<std::string> read_ids;
};

struct ChannelMessage {
    std::string message_id, channel_id, group_id, sender_id, username, text;
    std::int64_t created_at_ms = 0;
    int code = 0;
    std::string reference = ""; ///< an id that the sender has chosen
    std::int64_t number = 0; ///< its position in the channel, the same for everybody; 0: not known yet
};
struct ChannelPage : CallResult {
    std::vector<ChannelMessage> messages;
    std::string next_cursor; ///< "" if this is the last page
};
struct JoinedChannel : CallResult {
    std::string channel_id;
};
struct SentMessage : CallResult {
    std::string message_id, channel_id;
    std::int64_t created_at_ms = 0, number = 0;
};
struct ChatReadState : CallResult {
    Json channels = Json::object(); ///< channel → {lastReadMessageId, lastReadAtMs}
};

struct GroupSummary {
    std::string group_id, name, description, avatar;
    int member_count = 0;
    std::string role = "MEMBER"; ///< or "OWNER", "ADMIN"
    std::int64_t create_time_ms = 0, last_message_at_ms = 0;
    std::string last_message_preview, last_message_sender_name;
    int unread_count = -1; ///< -1: not counted
};
struct GroupList : CallResult {
    std::vector<GroupSummary> groups;
};

struct GroupInvitation {
    std::string group_id, group_name, invited_by, invited_by_name;
    std::int64_t created_at_ms = 0, expires_at_ms = 0;
    int member_count = 0;
    bool joinable = false;
};
struct GroupInvitations : CallResult {
    std::vector<GroupInvitation> invitations;
};
struct GroupInvites : CallResult {
    std::string group_id; ///< of a new group
    Json invited = Json::array(), rejected = Json::array();
};
struct GroupLeft : CallResult {
    bool group_deleted = false;
};

struct GroupMember {
    std::string user_id, username, display_name;
    std::string role = "MEMBER";
};
struct GroupDetails : CallResult {
    std::string group_id, name, description, avatar;
    std::string role = "MEMBER"; ///< the player's own
    std::string channel_id;
    int member_count = 0, max_members = 0;
    std::vector<GroupMember> members;
};

struct Conversation {
    std::string user_id, display_name, channel_id;
    std::int64_t last_message_at_ms = 0;
    std::string last_message_preview, last_message_sender_id;
    int unread_count = 0;
    bool read_only = false;
    bool operator==(const Conversation&) const = default;
};
struct ConversationList : CallResult {
    std::vector<Conversation> conversations;
};
struct OpenedConversation : CallResult {
    std::string channel_id, display_name;
};

// ---------------------------------------------------------------------------------------------------------------------
// Matches played

struct MatchHistoryEntry {
    std::string match_id, game_mode;
    std::int64_t ended_at_ms = 0, duration_ms = 0;
    std::string result = "LOSS"; ///< or "WIN", "DRAW", "ABANDONED", "DISCONNECTED"
    int placement = 0;
    std::string winner_id, winner_name;
    std::vector<std::string> opponent_names;
    int player_count = 0;
};
struct MatchHistoryPage : CallResult {
    std::vector<MatchHistoryEntry> entries;
    std::string cursor;
};

struct MatchPlayer {
    std::string user_id, display_name;
    int seat = -1;
    int placement = 0; ///< 0: none
    std::string result = "LOSS";
    int score = 0;
};

struct MatchDetails {
    std::string match_id, game_mode;
    std::string variant; ///< of `FreestyleVariant`
    std::int64_t started_at_ms = 0, ended_at_ms = 0, duration_ms = 0;
    std::string winner_id;
    std::vector<MatchPlayer> players; ///< by placement; those without one follow, by seat
};
struct MatchDetailsResult : CallResult {
    std::optional<MatchDetails> match;
    std::string cursor;
};

struct MatchCounts {
    int games_played = 0, wins = 0, losses = 0, abandons = 0;
    double win_rate = -1; ///< in percent; -1: unknown
};

struct PlayerStats : MatchCounts {
    int best_placement = 0;
    std::map<std::string, MatchCounts> by_mode;
};
struct PlayerStatsResult : CallResult {
    PlayerStats stats;
    std::string user_id, display_name;
};

struct HeadToHead {
    std::string user_id, display_name;
    int games_together = 0, my_wins = 0, their_wins = 0;
    std::int64_t last_played_at_ms = 0;
    bool truncated = false;
};
struct HeadToHeadResult : CallResult {
    HeadToHead head_to_head;
};

struct LeaderboardRecord {
    int rank = 0;
    std::string username;
    std::int64_t score = 0;
    std::string owner_id;
};
/// Empty if the request has failed.
using Leaderboard = std::optional<std::vector<LeaderboardRecord>>;

struct ProfilePicture {
    std::string user_id;
    std::string variant; ///< "thumb" or "full"
    std::string ref;
    std::string bytes;
};
struct ReadPictures : CallResult {
    std::vector<ProfilePicture> objects;
};
struct ProfilePictureRefs : CallResult {
    std::map<std::string, std::string> refs; ///< user → reference
};
struct ProfilePictureChange : CallResult {
    std::string avatar_url;
};

struct UserCountries : CallResult {
    std::map<std::string, std::string> countries; ///< user → code
};
struct CountryChange : CallResult {
    std::string country;
};
