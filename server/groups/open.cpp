/*
 * Answers the players' calls about groups. Each payload is read into a struct, then checks return
 * the reason for a refusal, or "" if there is none, and after that `Groups` is asked to act. As
 * `Groups` doesn't check what a player may do, each new call has to do so here. `_why_not`
 * compares the player's role with the one required, `_why_not_show` adds silences, and
 * `_why_not_to` also looks at the member concerned. `open_groups` starts `Groups` and registers
 * the calls.
 */
#include "server/groups/open.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "game/shared/identity/group_rules.h"
#include "server/accounts/accounts.h"
#include "server/accounts/silences.h"
#include "server/friends/privacy.h"
#include "server/groups/groups.h"

namespace {

// The base of most payloads here. `read` isn't virtual: a derived struct hides it and has to call
// it itself, or `group_id` stays empty.
struct GroupId {
    std::string group_id;
    void read(Given& given) { given.id("group_id", group_id); }
};

struct Invitees : GroupId {
    std::vector<std::string> user_ids;
    void read(Given& given)
    {
        GroupId::read(given);
        given.ids("user_ids", user_ids, GroupRules::MAX_GROUP_MEMBERS);
    }
};

struct Member : GroupId {
    std::string user_id;
    void read(Given& given)
    {
        GroupId::read(given);
        given.id("user_id", user_id);
    }
};

struct MemberRole : Member {
    std::string role;
    void read(Given& given)
    {
        Member::read(given);
        // With just these two choices, `_set_role` needs to test only for the admin. Ownership
        // changes hands through `_hand_over` instead.
        given.choice("role", role, {GroupRules::ROLE_ADMIN, GroupRules::ROLE_MEMBER});
    }
};

struct Writing : GroupId {
    std::string text, reference = secrets::make_id();
    void read(Given& given)
    {
        GroupId::read(given);
        // Reads through a temporary copy, so whatever the copy itself notes about the length is
        // dropped with it.
        Given(given).lines("text", text, 0, 0); // `Messages::write` checks the text
        given.id("reference", reference);
    }
};

struct InvitationAnswer : GroupId {
    bool accept = false;
    void read(Given& given)
    {
        GroupId::read(given);
        given.flag("accept", accept);
    }
};

/// How a group presents itself.
struct Looks {
    std::string name, description, avatar;
    void read(Given& given)
    {
        given.text("name", name, GroupRules::MIN_GROUP_NAME_LENGTH, GroupRules::MAX_GROUP_NAME_LENGTH);
        read_others(given);
    }
    // Separate from `read`, because `GroupChange` treats the name differently but shares these
    // fields.
    void read_others(Given& given)
    {
        constexpr int LONGEST_DESCRIPTION = 200;
        given.text("description", description, 0, LONGEST_DESCRIPTION);
        given.text("avatar", avatar, 0, 16);
        // An empty avatar is accepted, since for `Groups::change` it means that the avatar stays
        // as it is.
        if (!avatar.empty()
            && std::ranges::find(GroupRules::AVATAR_PRESETS, avatar) == GroupRules::AVATAR_PRESETS.end())
            given.refuse("invalid_avatar");
    }
};

struct NewGroup : Looks {
    std::vector<std::string> user_ids;
    std::string reference = secrets::make_id(); ///< the same for each attempt, as a reply may get lost
    void read(Given& given)
    {
        // Has to come before `Looks::read`, or it would overwrite the avatar that the player has
        // chosen.
        avatar = GroupRules::DEFAULT_AVATAR;
        Looks::read(given);
        given.ids("user_ids", user_ids, GroupRules::MAX_GROUP_MEMBERS);
        given.id("reference", reference);
    }
};

struct GroupChange : GroupId, Looks {
    void read(Given& given)
    {
        GroupId::read(given);
        // A change may leave out the name, which `Looks::read` would measure against the minimum
        // length. A missing name becomes "", and `Groups::change` skips it. A payload with only an
        // avatar thus updates nothing but the avatar.
        std::optional<std::string> new_name;
        given.text("name", new_name, GroupRules::MIN_GROUP_NAME_LENGTH, GroupRules::MAX_GROUP_NAME_LENGTH);
        name = new_name.value_or("");
        read_others(given);
    }
};

}

static Groups& _groups(const Call& call)
{
    return call.back_end.part<Groups>();
}

/// Returns why the player can't do something in the group that requires this role, or "" if they can.
static std::string _why_not(const Call& call, const std::string& group_id, Groups::Role least)
{
    // Checked first, because `role_of` returns `NOBODY` for a missing group too, and the player
    // would be told "not_a_member".
    if (!_groups(call).find(group_id))
        return "group_not_found";
    // Roles are compared by their rank in the enum. An admin (2) who wants something that requires
    // `OWNER` (3) gets "forbidden"; for `MEMBER` (1), belonging to the group is enough.
    const auto role = _groups(call).role_of(call.user_id(), group_id);
    return role == Groups::NOBODY ? "not_a_member" : role < least ? "forbidden" : "";
}

/// The same for something that others will see.
static std::string _why_not_show(const Call& call, const std::string& group_id, Groups::Role least)
{
    // The role is checked first, so a silenced player who isn't in the group still gets
    // "not_a_member".
    const std::string refusal = _why_not(call, group_id, least);
    return refusal.empty() ? Silences::why(call.back_end, call.user_id()) : refusal;
}

static Reply _done(const std::string& refusal)
{
    return refusal.empty() ? Reply() : refuse(refusal);
}

static bool _has_too_many(const Call& call)
{
    // Counts all groups that the player belongs to, not just those they own.
    return _groups(call).groups_of(call.user_id()).size() >= GroupRules::MAX_GROUPS_PER_USER;
}

// ---------------------------------------------------------------------------------------------------------------------
// Invitations

static std::string _why_not_invite(const Call& call, const std::string& group_id, const std::string& user_id)
{
    // The first reason that applies is returned, so the order matters. `_invite_all` relies on
    // "already_member" and "already_invited" to recognise what an earlier attempt has done.
    Groups& groups = _groups(call);
    auto& accounts = call.back_end.part<Accounts>();
    if (groups.role_of(user_id, group_id) != Groups::NOBODY)
        return "already_member";
    if (!accounts.find(user_id))
        return "not_allowed";
    if (accounts.is_guest(user_id))
        return "account_required";
    // The first condition concerns the player who invites, the second all members of the group.
    // Both give the same answer as an unknown player, so the reply doesn't reveal a block.
    if (!call.back_end.part<Privacy>().allows(user_id, "groupInvites", call.user_id())
        || groups.is_kept_apart(user_id, group_id))
        return "not_allowed";
    if (groups.is_invited(user_id, group_id))
        return "already_invited";
    // Counts members, not open invitations. A group with one free place can have several
    // invitations out, so `_answer` checks this again.
    if (groups.is_full(group_id))
        return "group_full";
    // Must stay last: `take` draws on the allowance of the player who invites, and an invitation
    // refused for another reason shouldn't cost anything.
    return groups.invitations.take(call.user_id(), call.back_end.clock.milliseconds()) ? "" : "rate_limited";
}

/// If the call is repeated, the players whom the first attempt has invited count as invited.
static Json _invite_all(
    const Call& call, const std::string& group_id, const std::vector<std::string>& user_ids, bool is_repeated = false)
{
    Json invited = Json::array(), rejected = Json::array();
    // Each player is judged separately, so one refusal doesn't stop the others. Invitations take
    // effect at once and count for the checks of the next player.
    for (const std::string& user_id : user_ids) {
        const std::string reason = _why_not_invite(call, group_id, user_id);
        if (reason.empty())
            _groups(call).invite(group_id, user_id, call.user_id());
        // "already_member" belongs here as well: somebody invited by the first attempt may have
        // accepted before the call was repeated.
        if (reason.empty() || (is_repeated && (reason == "already_invited" || reason == "already_member")))
            invited.push_back(user_id);
        else
            rejected.push_back({{"userId", user_id}, {"reason", reason}});
    }
    return {{"group_id", group_id}, {"invited", std::move(invited)}, {"rejected", std::move(rejected)}};
}

static Reply _create(Call& call, const NewGroup& wish)
{
    if (const std::string refusal = Silences::why(call.back_end, call.user_id()); !refusal.empty())
        return refuse(refusal);
    Groups& groups = _groups(call);
    // Made from the player's id and the reference, so a repeated call arrives at the same group
    // instead of creating a second one. The same reference from another player gives another id.
    const std::string id = secrets::fingerprint(call.user_id() + " " + wish.reference).substr(0, 20);
    // Has to be looked up before `create`. If the group is there, its owner may set name and
    // avatar again, while the empty description leaves the present one alone. A player who has
    // handed the group over since then is refused.
    const bool is_repeated = groups.find(id).has_value();
    if (!is_repeated) {
        // Only for a new group: the first attempt may have used the player's last free place, and
        // repeating it must still succeed.
        if (_has_too_many(call))
            return refuse("too_many_groups");
        groups.create(call.user_id(), trimmed(wish.name), wish.avatar, id);
    } else if (groups.role_of(call.user_id(), id) == Groups::OWNER)
        groups.change(id, trimmed(wish.name), "", wish.avatar);
    else
        return refuse("forbidden");
    return _invite_all(call, id, wish.user_ids, is_repeated);
}

static Reply _invite(Call& call, const Invitees& wish)
{
    // Inviting shows the group's name to others, so a silence prevents it, as it does for creating
    // or changing a group.
    const std::string refusal = _why_not_show(call, wish.group_id, Groups::ADMIN);
    return refusal.empty() ? Reply(_invite_all(call, wish.group_id, wish.user_ids)) : refuse(refusal);
}

static Reply _invitations(Call& call)
{
    const Groups& groups = _groups(call);
    Json invitations = Json::array();
    // Both results of `find` can be dereferenced, as an invitation is deleted by cascade with its
    // group and with the account of whoever sent it. "joinable" covers a full group and blocks,
    // but not the player's own limit of groups, which `_answer` checks.
    for (const auto& [group_id, invited_by, created_at_ms] : groups.invitations_to(call.user_id()))
        invitations.push_back({{"groupId", group_id}, {"groupName", groups.find(group_id)->name},
            {"invitedBy", invited_by}, {"invitedByName", call.back_end.part<Accounts>().find(invited_by)->name()},
            {"createdAtMs", created_at_ms}, {"expiresAtMs", created_at_ms + Groups::INVITATION_LIFE_MS},
            {"memberCount", groups.member_count(group_id)},
            {"joinable", !groups.is_full(group_id) && !groups.is_kept_apart(call.user_id(), group_id)}});
    return {{"invitations", std::move(invitations)}};
}

static Reply _answer(Call& call, const InvitationAnswer& answer)
{
    Groups& groups = _groups(call);
    // An expired invitation counts as not found, even if its row is still there.
    if (!groups.is_invited(call.user_id(), answer.group_id))
        return refuse("invitation_not_found");
    // Declining comes before the other checks, so it works for a full group too. The refusals that
    // follow leave the invitation in place, and the player can accept later, for example once a
    // member has left. `join` removes it itself.
    if (!answer.accept)
        groups.forget_invitation(answer.group_id, call.user_id());
    else if (groups.is_kept_apart(call.user_id(), answer.group_id))
        return refuse("invitation_not_found");
    else if (_has_too_many(call))
        return refuse("too_many_groups");
    else if (groups.is_full(answer.group_id))
        return refuse("group_full");
    else
        groups.join(answer.group_id, call.user_id());
    return {};
}

// ---------------------------------------------------------------------------------------------------------------------
// For members

static Reply _list(Call& call)
{
    const auto& messages = call.back_end.part<Messages>();
    std::vector<Json> list;
    for (const std::string& id : _groups(call).groups_of(call.user_id())) {
        // Can be dereferenced below, as a membership can't outlast its group.
        const auto group = _groups(call).find(id);
        const auto news = messages.news(messages.channel_of_circle(id), call.user_id());
        list.push_back({{"groupId", id}, {"name", group->name}, {"description", group->description},
            {"avatarUrl", group->avatar}, {"memberCount", _groups(call).member_count(id)},
            {"role", Groups::name_of(_groups(call).role_of(call.user_id(), id))},
            {"createTimeMs", group->created_at_ms}, {"lastMessageAtMs", news.last_at_ms},
            {"lastMessagePreview", news.preview}, {"lastMessageSenderName", news.sender_name},
            {"unreadCount", news.unread}});
    }
    // Latest activity first. A group created at 1000 without later messages counts as 1000 and
    // comes after one created at 200 whose last message is from 1500. The creation time keeps a
    // new, silent group from sinking to the end.
    std::ranges::sort(list, std::greater(),
        [](const Json& group) { return std::max(int_in(group, "lastMessageAtMs"), int_in(group, "createTimeMs")); });
    return {{"groups", list}};
}

static Reply _details(Call& call, const GroupId& wish)
{
    const Groups& groups = _groups(call);
    if (const std::string refusal = _why_not(call, wish.group_id, Groups::MEMBER); !refusal.empty())
        return refuse(refusal);
    Json members = Json::array();
    for (const std::string& id : groups.members(wish.group_id)) {
        // Always found, as a membership is deleted by cascade with the account. The list keeps the
        // order of `members`, with the owner first.
        const auto member = call.back_end.part<Accounts>().find(id);
        members.push_back({{"userId", id}, {"username", member->username}, {"displayName", member->display_name},
            {"role", Groups::name_of(groups.role_of(id, wish.group_id))}});
    }
    const auto group = groups.find(wish.group_id);
    return {{"group_id", group->id}, {"name", group->name}, {"description", group->description},
        {"avatar", group->avatar}, {"role", Groups::name_of(groups.role_of(call.user_id(), group->id))},
        {"channel_id", call.back_end.part<Messages>().channel_of_circle(group->id)}, {"member_count", members.size()},
        {"max_members", GroupRules::MAX_GROUP_MEMBERS}, {"members", members}};
}

static Reply _write(Call& call, const Writing& wish)
{
    if (const std::string refusal = _why_not(call, wish.group_id, Groups::MEMBER); !refusal.empty())
        return refuse(refusal);
    auto& messages = call.back_end.part<Messages>();
    // Only membership is checked above; `write` has its own reasons to refuse. The fields of
    // `message` are used only if it gave none.
    const auto [refusal, message] =
        messages.write(messages.channel_of_circle(wish.group_id), call.user_id(), wish.text, wish.reference);
    return refusal.empty() ? Reply{{"message_id", message.id}, {"channel_id", message.channel_id},
                                 {"created_at_ms", message.created_at_ms}, {"number", message.number}}
                           : refuse(refusal);
}

static Reply _leave(Call& call, const GroupId& wish)
{
    Groups& groups = _groups(call);
    if (const std::string refusal = _why_not(call, wish.group_id, Groups::MEMBER); !refusal.empty())
        return refuse(refusal);
    // Has to be read before `part`, which ends the group when its last member goes. An owner among
    // three members is refused until the group is handed over; an owner who is alone may leave,
    // and the reply says that the group is gone.
    const bool is_last = groups.member_count(wish.group_id) == 1;
    if (!is_last && groups.role_of(call.user_id(), wish.group_id) == Groups::OWNER)
        return refuse("owner_must_transfer");
    groups.part(wish.group_id, call.user_id(), call.user_id());
    return {{"group_deleted", is_last}};
}

// ---------------------------------------------------------------------------------------------------------------------
// Managing a group

static Reply _change(Call& call, const GroupChange& wish)
{
    const std::string refusal = _why_not_show(call, wish.group_id, Groups::ADMIN);
    if (refusal.empty())
        _groups(call).change(wish.group_id, trimmed(wish.name), trimmed(wish.description), wish.avatar);
    return _done(refusal);
}

/// The same for something that is done to a member, who must have a lower role than the player.
static std::string _why_not_to(const Call& call, const Member& wish, Groups::Role least)
{
    if (const std::string refusal = _why_not(call, wish.group_id, least); !refusal.empty())
        return refusal;
    // The member's role must be strictly lower. An admin can remove plain members but not another
    // admin, since 2 < 2 is false. For the same reason nobody can do this to themselves or to the
    // owner.
    const auto role = _groups(call).role_of(wish.user_id, wish.group_id);
    if (role == Groups::NOBODY)
        return "member_not_found";
    return role < _groups(call).role_of(call.user_id(), wish.group_id) ? "" : "forbidden";
}

static Reply _remove_member(Call& call, const Member& wish)
{
    const std::string refusal = _why_not_to(call, wish, Groups::ADMIN);
    // `_why_not_to` has ruled out the player's own id, so `part` treats this as a removal, and the
    // group keeps at least the player who does it.
    if (refusal.empty())
        _groups(call).part(wish.group_id, wish.user_id, call.user_id());
    return _done(refusal);
}

static Reply _set_role(Call& call, const MemberRole& wish)
{
    const std::string refusal = _why_not_to(call, wish, Groups::OWNER);
    if (refusal.empty())
        _groups(call).set_admin(wish.group_id, wish.user_id, wish.role == GroupRules::ROLE_ADMIN);
    return _done(refusal);
}

static Reply _hand_over(Call& call, const Member& wish)
{
    const std::string refusal = _why_not_to(call, wish, Groups::OWNER);
    // The check has made sure that the new owner is a member, which `_set_owner` takes for
    // granted.
    if (refusal.empty())
        _groups(call).hand_over(wish.group_id, wish.user_id);
    return _done(refusal);
}

static Reply _delete(Call& call, const GroupId& wish)
{
    // Also makes sure that the group exists, as `remove` dereferences it without asking.
    const std::string refusal = _why_not(call, wish.group_id, Groups::OWNER);
    if (refusal.empty())
        _groups(call).remove(wish.group_id);
    return _done(refusal);
}

void open_groups(BackEnd& back_end)
{
    // The constructor of `Groups` uses `Accounts` and `Friends`, so both have to be started
    // earlier. Offering it as `Circles` lets a group's conversation ask who belongs to it and
    // announce messages.
    back_end.provide<Circles>(back_end.start<Groups>(back_end));
    Calls& calls = back_end.calls;
    const CallRules accounts{.who = CallRules::ACCOUNTS};
    // The names in `lists` are those of the arrays in the replies of `_list` and `_invitations`;
    // change them together.
    calls.add("rpc_list_my_groups", _list, {.who = CallRules::ACCOUNTS, .lists = {"groups"}});
    calls.add("rpc_get_group_invitations", _invitations, {.who = CallRules::ACCOUNTS, .lists = {"invitations"}});
    calls.add("rpc_create_group", _create, {.who = CallRules::ACCOUNTS, .rate = {1.0 / 60, 10}});
    calls.add("rpc_invite_to_group", _invite, accounts);
    calls.add("rpc_respond_group_invitation", _answer, accounts);
    calls.add("rpc_group_send_message", _write, accounts);
    calls.add("rpc_get_group_details", _details, accounts);
    calls.add("rpc_update_group", _change, {.who = CallRules::ACCOUNTS, .rate = {0.1, 20}});
    calls.add("rpc_remove_group_member", _remove_member, accounts);
    calls.add("rpc_set_group_member_role", _set_role, accounts);
    calls.add("rpc_transfer_group_ownership", _hand_over, accounts);
    calls.add("rpc_leave_group", _leave, accounts);
    calls.add("rpc_delete_group", _delete, accounts);
}
