#pragma once
#include "engine/scene/node.h"
#include "game/community/standings/ranking/player_groups.h"
#include "game/connections/online/calls/records.h"
#include "game/shared/identity/group_rules.h"

/// The player's groups, and their invitations to others. This is a copy of the state on the back end. Only players with
/// a full account have groups; for guests, all requests fail with "account_required".
///
/// When a request that changes something has succeeded, the lists are already up to date.
class GroupManager : public Node, public GroupRules, public PlayerGroups {
public:
    bool is_available() const;

    // The lists as last loaded
    /// Groups with the latest messages come first.
    const std::vector<GroupSummary>& get_my_groups() const { return _groups; }
    const std::vector<GroupInvitation>& get_invitations() const { return _invitations; }
    int count() const override { return int(_groups.size()); }
    std::string first_group_id() const override { return _groups.empty() ? "" : _groups[0].group_id; }
    int get_pending_invitation_count() const { return int(_invitations.size()); }
    int get_total_unread() const;
    /// The id is empty if the player isn't a member.
    GroupSummary get_group(const std::string& group_id) const;

    // What a role allows. The back end checks this, too.
    static bool can_invite(const std::string& role) { return role == ROLE_OWNER || role == ROLE_ADMIN; }
    static bool can_manage_members(const std::string& role) { return can_invite(role); }
    static bool is_owner(const std::string& role) { return role == ROLE_OWNER; }

    Task<> synchronize_async();
    Task<> refresh_groups_async();
    Task<> refresh_invitations_async();

    // Creating and joining
    /// If the reply is lost, the call can be made again with the same reference: it then creates no second group.
    Task<GroupInvites> create_group_async(
        std::string group_name, std::string avatar, std::vector<std::string> user_ids, std::string reference = "");
    Task<GroupInvites> invite_async(std::string group_id, std::vector<std::string> user_ids);
    Task<CallResult> respond_invitation_async(std::string group_id, bool accept);

    // For members
    Task<SentMessage> send_message_async(std::string group_id, std::string text, std::string reference = "");
    Task<GroupDetails> fetch_details_async(std::string group_id);
    /// Empty values stay as they are.
    Task<CallResult> update_group_async(
        std::string group_id, std::string group_name = "", std::string description = "", std::string avatar = "");
    Task<CallResult> remove_member_async(std::string group_id, std::string user_id);
    Task<CallResult> set_member_role_async(std::string group_id, std::string user_id, std::string role);
    Task<CallResult> transfer_ownership_async(std::string group_id, std::string user_id);
    Task<GroupLeft> leave_group_async(std::string group_id);
    Task<CallResult> delete_group_async(std::string group_id);

    // Texts for the player
    static std::string map_error(const std::string& code);
    /// Returns the reason why an invitation was refused.
    static std::string map_invite_rejection(const std::string& reason);

    Signal<> groups_updated;
    Signal<> invitations_updated;
    Signal<std::string, std::string, std::string> invitation_received; ///< the group's id and name, the inviter's name

private:
    void ready() override;
    void _forget_all();
    Task<> _handle_notification(NotificationRecord notification);
    void _take_message(const ChannelMessage& message);
    void _take_read(const std::string& channel_id, const Json& read);
    GroupSummary* _find(const std::string& group_id);
    void _bump_group_activity(
        GroupSummary& group, std::int64_t at_ms, const std::string& text, const std::string& sender_name);
    /// If the request has succeeded, refreshes the groups before it returns.
    template <class Result> Task<Result> _then_refresh(Task<Result> call);

    std::vector<GroupSummary> _groups;
    std::vector<GroupInvitation> _invitations;
    /// Numbers of the latest request for a list and of those that brought the current lists.
    int _last_request = 0, _groups_request = 0, _invitations_request = 0;
};
