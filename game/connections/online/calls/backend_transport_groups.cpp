/*
 * Runs a player's groups on the back end: creating them, inviting people, answering invitations,
 * listing, editing, managing members and leaving. The methods pack their arguments into a JSON
 * object and send it under an "rpc_" name. Where the reply carries data, _rpc hands it to a small
 * reader that fills a typed record; the other calls go through json_rpc_async and give a plain
 * CallResult. Nothing is cached here, so a caller fetches the list or the details again to see a
 * change. Replies use snake_case keys at the top level and camelCase keys inside their lists of
 * records.
 */
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/calls/reading.h"

// Creating a group and inviting to one share this reader, since both replies are read by the same
// keys. The two lists stay raw JSON, so their entries are not checked here.
static void _invites(const Json& reply, GroupInvites& result)
{
    result.group_id = text_in(reply, "group_id");
    result.invited = list_in(reply, "invited");
    result.rejected = list_in(reply, "rejected");
}

Task<GroupInvites> BackendTransport::create_group_async(
    std::string group_name, std::string avatar, std::vector<std::string> invite_user_ids, std::string reference)
{
    // The avatar is sent even when it is empty, unlike in update_group_async; only an empty
    // reference is left out.
    Json group{{"name", group_name}, {"avatar", avatar}, {"user_ids", invite_user_ids}};
    if (!reference.empty())
        group["reference"] = reference;
    return _rpc("rpc_create_group", group, _invites);
}

Task<GroupInvites> BackendTransport::invite_to_group_async(std::string group_id, std::vector<std::string> user_ids)
{
    return _rpc("rpc_invite_to_group", {{"group_id", group_id}, {"user_ids", user_ids}}, _invites);
}

static GroupInvitation _invitation(const Json& entry)
{
    // The values are matched to the fields of GroupInvitation by position. Many neighbours have
    // the same type, so two swapped values would still compile.
    return {text_in(entry, "groupId"), text_in(entry, "groupName"), text_in(entry, "invitedBy"),
        player_in(entry, "invitedByName"), int_in(entry, "createdAtMs"), int_in(entry, "expiresAtMs"),
        int32_in(entry, "memberCount"), bool_in(entry, "joinable")};
}

Task<GroupInvitations> BackendTransport::fetch_group_invitations_async()
{
    return _rpc<GroupInvitations>(
        "rpc_get_group_invitations", Json::object(), [](const Json& reply, GroupInvitations& result) {
            result.invitations = records_in(reply, "invitations", _invitation);
        });
}

Task<CallResult> BackendTransport::respond_group_invitation_async(std::string group_id, bool accept)
{
    return json_rpc_async("rpc_respond_group_invitation", {{"group_id", group_id}, {"accept", accept}});
}

static GroupSummary _summary(const Json& entry)
{
    // An entry without a role counts as MEMBER, never as OWNER or ADMIN. A missing unreadCount
    // gives -1, which keeps "not counted" apart from a true 0.
    return {text_in(entry, "groupId"), text_in(entry, "name"), text_in(entry, "description"),
        text_in(entry, "avatarUrl"), int32_in(entry, "memberCount"), text_in(entry, "role", "MEMBER"),
        int_in(entry, "createTimeMs"), int_in(entry, "lastMessageAtMs"), text_in(entry, "lastMessagePreview"),
        text_in(entry, "lastMessageSenderName"), int32_in(entry, "unreadCount", -1)};
}

Task<GroupList> BackendTransport::list_my_groups_async()
{
    return _rpc<GroupList>("rpc_list_my_groups", Json::object(),
        [](const Json& reply, GroupList& result) { result.groups = records_in(reply, "groups", _summary); });
}

static GroupMember _member(const Json& entry)
{
    return {text_in(entry, "userId"), text_in(entry, "username"), text_in(entry, "displayName"),
        text_in(entry, "role", "MEMBER")};
}

Task<GroupDetails> BackendTransport::fetch_group_details_async(std::string group_id)
{
    return _rpc<GroupDetails>(
        "rpc_get_group_details", {{"group_id", group_id}}, [](const Json& reply, GroupDetails& result) {
            result.group_id = text_in(reply, "group_id");
            result.name = text_in(reply, "name");
            result.description = text_in(reply, "description");
            result.avatar = text_in(reply, "avatar");
            result.role = text_in(reply, "role", "MEMBER");
            result.channel_id = text_in(reply, "channel_id");
            result.member_count = int32_in(reply, "member_count");
            result.max_members = int32_in(reply, "max_members");
            // Entries that are not objects are skipped, so the list can be shorter than
            // member_count says.
            result.members = records_in(reply, "members", _member);
        });
}

Task<CallResult> BackendTransport::update_group_async(
    std::string group_id, std::string group_name, std::string description, std::string avatar)
{
    Json payload = {{"group_id", group_id}};
    // Empty values are left out of the request, so this call cannot blank a field. With the name
    // "Club" and an empty description and avatar, the payload holds just group_id and name.
    for (const auto& [name, value] : {std::pair("name", group_name), {"description", description}, {"avatar", avatar}})
        if (!value.empty())
            payload[name] = value;
    return json_rpc_async("rpc_update_group", std::move(payload));
}

Task<CallResult> BackendTransport::remove_group_member_async(std::string group_id, std::string user_id)
{
    return json_rpc_async("rpc_remove_group_member", {{"group_id", group_id}, {"user_id", user_id}});
}

Task<CallResult> BackendTransport::set_group_member_role_async(
    std::string group_id, std::string user_id, std::string role)
{
    return json_rpc_async("rpc_set_group_member_role", {{"group_id", group_id}, {"user_id", user_id}, {"role", role}});
}

Task<CallResult> BackendTransport::transfer_group_ownership_async(std::string group_id, std::string user_id)
{
    return json_rpc_async("rpc_transfer_group_ownership", {{"group_id", group_id}, {"user_id", user_id}});
}

Task<GroupLeft> BackendTransport::leave_group_async(std::string group_id)
{
    return _rpc<GroupLeft>("rpc_leave_group", {{"group_id", group_id}},
        [](const Json& reply, GroupLeft& result) { result.group_deleted = bool_in(reply, "group_deleted"); });
}

Task<CallResult> BackendTransport::delete_group_async(std::string group_id)
{
    return json_rpc_async("rpc_delete_group", {{"group_id", group_id}});
}
