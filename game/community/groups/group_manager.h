#pragma once
#include "engine/scene/node.h"
#include "game/community/standings/ranking/player_groups.h"
#include "game/connections/online/calls/records.h"
#include "game/shared/identity/group_rules.h"

/// The player's groups, and those that he is invited to: a copy of what the back end keeps. Only a full account has
/// groups; for a guest the operations fail with "account_required".
///
/// Whoever has waited for a change that succeeded finds the new lists.
class GroupManager : public Node, public GroupRules, public PlayerGroups {
public:
    bool is_available() const;

    // Who there is, as last heard
    /// Those with the latest messages first.
    const std::vector<GroupSummary>& get_my_groups() const { return _groups; }
    const std::vector<GroupInvitation>& get_invitations() const { return _invitations; }
    int count() const override { return int(_groups.size()); }
    std::string first_group_id() const override { return _groups.empty() ? "" : _groups[0].group_id; }
    int get_pending_invitation_count() const { return int(_invitations.size()); }
    int get_total_unread() const;
    /// With an empty id when he is not in it.
    GroupSummary get_group(const std::string& group_id) const;

    // What a role may do there. The back end has the last word.
    static bool can_invite(const std::string& role) { return role == ROLE_OWNER || role == ROLE_ADMIN; }
    static bool can_manage_members(const std::string& role) { return can_invite(role); }
    static bool is_owner(const std::string& role) { return role == ROLE_OWNER; }

    Task<> synchronize_async();
    Task<> refresh_groups_async();
    Task<> refresh_invitations_async();

    // Coming together
    Task<GroupInvites> create_group_async(
        std::string group_name, std::string avatar, std::vector<std::string> user_ids);
    Task<GroupInvites> invite_async(std::string group_id, std::vector<std::string> user_ids);
    Task<CallResult> respond_invitation_async(std::string group_id, bool accept);

    // Being together
    Task<SentMessage> send_message_async(std::string group_id, std::string text, std::string reference = "");
    Task<GroupDetails> fetch_details_async(std::string group_id);
    /// What is empty stays as it is.
    Task<CallResult> update_group_async(
        std::string group_id, std::string group_name = "", std::string description = "", std::string avatar = "");
    Task<CallResult> remove_member_async(std::string group_id, std::string user_id);
    Task<CallResult> set_member_role_async(std::string group_id, std::string user_id, std::string role);
    Task<CallResult> transfer_ownership_async(std::string group_id, std::string user_id);
    Task<GroupLeft> leave_group_async(std::string group_id);
    Task<CallResult> delete_group_async(std::string group_id);

    // What the player reads
    static std::string map_error(const std::string& code);
    /// Why one invitation was refused.
    static std::string map_invite_rejection(const std::string& reason);

    Signal<> groups_updated;
    Signal<> invitations_updated;
    Signal<std::string, std::string, std::string> invitation_received; ///< the group's id and name, who invites

private:
    void ready() override;
    void _forget_all();
    Task<> _hear(NotificationRecord notification);
    void _take_message(const ChannelMessage& message);
    void _take_read(const std::string& channel_id, const Json& read);
    GroupSummary* _find(const std::string& group_id);
    void _note_message(
        GroupSummary& group, std::int64_t at_ms, const std::string& text, const std::string& sender_name);
    /// Gives the result once the groups are known anew, if it went well.
    template <class Result> Task<Result> _then_refresh(Task<Result> call);

    std::vector<GroupSummary> _groups;
    std::vector<GroupInvitation> _invitations;
};
