/*
 * Keeps groups, their members and their invitations in three tables and sends the notifications
 * that go with changes. The owner is named in `player_groups`, but also has a row among the
 * members; `role_of` works out a role from both. Methods that tell somebody about a change
 * dereference the result of `find`, so the group has to exist when they are called. Two signals
 * keep the tables in order: a deleted account passes its groups on, and a broken friendship
 * withdraws invitations.
 */
#include "server/groups/groups.h"
#include "game/shared/identity/group_rules.h"
#include "server/accounts/accounts.h"
#include "server/friends/friends.h"
#include "server/notifications/notifications.h"

using enum NotificationCode;

Groups::Groups(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // `owner_id` has no foreign key, so a group survives the deletion of its owner's account until
    // `_forget_owner` has dealt with it. The other references cascade: memberships go with the
    // player, and invitations go with the group, the invited player or the one who invited. The
    // primary keys allow one membership and one invitation per group and player.
    _database.lay_out("groups", {R"(
        CREATE TABLE player_groups (
            id TEXT PRIMARY KEY,
            name TEXT NOT NULL,
            description TEXT NOT NULL DEFAULT '',
            avatar TEXT NOT NULL,
            owner_id TEXT NOT NULL,
            created_at_ms BIGINT NOT NULL);
        CREATE INDEX groups_of_owner ON player_groups (owner_id);
        CREATE TABLE group_members (
            group_id TEXT NOT NULL REFERENCES player_groups (id) ON DELETE CASCADE,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            is_admin BIGINT NOT NULL DEFAULT 0,
            since_ms BIGINT NOT NULL,
            PRIMARY KEY (group_id, user_id));
        CREATE INDEX groups_of_member ON group_members (user_id);
        CREATE TABLE group_invitations (
            group_id TEXT NOT NULL REFERENCES player_groups (id) ON DELETE CASCADE,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            invited_by TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            created_at_ms BIGINT NOT NULL,
            PRIMARY KEY (group_id, user_id));
        CREATE INDEX group_invitations_of_user ON group_invitations (user_id);
        CREATE INDEX group_invitations_by_user ON group_invitations (invited_by);)"});
    back_end.part<Accounts>().deleted.connect([this](const std::string& user_id) { _forget_owner(user_id); });
    back_end.part<Friends>().parted.connect(
        [this](const std::string& one, const std::string& other) { _keep_apart(one, other); });
}

std::optional<Groups::Group> Groups::find(const std::string& group_id) const
{
    const auto row = _database.first<std::string, std::string, std::string, std::string, std::int64_t>(
        "SELECT name, description, avatar, owner_id, created_at_ms FROM player_groups WHERE id = $1", group_id);
    if (!row)
        return {};
    const auto& [name, description, avatar, owner_id, created_at_ms] = *row;
    return Group{group_id, name, description, avatar, owner_id, created_at_ms};
}

std::string Groups::create(
    const std::string& owner_id, const std::string& name, const std::string& avatar, const std::string& id)
{
    // The group comes first, as the member's row references it. The owner's `is_admin` stays 0,
    // because the role of an owner follows from `owner_id`. The id must be new, or the primary key
    // rejects the row.
    _database.run("INSERT INTO player_groups (id, name, avatar, owner_id, created_at_ms) VALUES ($1, $2, $3, $4, $5)",
        id, name, avatar, owner_id, _now());
    _database.run("INSERT INTO group_members (group_id, user_id, since_ms) VALUES ($1, $2, $3)", id, owner_id, _now());
    return id;
}

void Groups::change(
    const std::string& group_id, const std::string& name, const std::string& description, const std::string& avatar)
{
    // Each field has its own statement, so one can change without the others. An empty description
    // is therefore skipped, which is why `make_plain` has a statement of its own to clear it.
    const auto set = [&](std::string_view sql, const std::string& value) {
        if (!value.empty())
            _database.run(sql, value, group_id);
    };
    set("UPDATE player_groups SET name = $1 WHERE id = $2", name);
    set("UPDATE player_groups SET description = $1 WHERE id = $2", description);
    set("UPDATE player_groups SET avatar = $1 WHERE id = $2", avatar);
}

void Groups::make_plain(const std::string& group_id)
{
    _database.run("UPDATE player_groups SET name = 'Groupe', description = '' WHERE id = $1", group_id);
}

void Groups::remove(const std::string& group_id)
{
    const auto group = find(group_id);
    // The members have to be told before `_end`, as `_tell_members` reads them from the table and
    // their rows vanish with the group. The owner, who appears as the actor, gets no notification.
    _tell_members(
        *group, GROUP_MEMBER_LEFT, group->owner_id, "Le groupe « " + group->name + " » n'existe plus", group->owner_id);
    _end(group_id);
}

void Groups::_end(const std::string& group_id)
{
    // Members and invitations go by cascade. The conversation is kept by `Messages`, which has to
    // be told separately.
    _database.run("DELETE FROM player_groups WHERE id = $1", group_id);
    _back_end.part<Messages>().forget_circle(group_id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Members

std::string_view Groups::name_of(Role role)
{
    // Indexed by `Role`, so the names must stay in the order of the enum. That order also ranks
    // the roles, from 0 for `NOBODY` to 3 for `OWNER`, and callers compare them with `<`.
    static constexpr std::string_view NAMES[] = {"", "MEMBER", "ADMIN", "OWNER"};
    return NAMES[role];
}

Groups::Role Groups::role_of(const std::string& user_id, const std::string& group_id) const
{
    // The player comes first and the group second, unlike in `join` or `part`; both are strings,
    // so the compiler doesn't notice a swap. There is no row if the group doesn't exist or the
    // player isn't in it, and both cases give `NOBODY`. Being the owner outweighs `is_admin`.
    const auto row = _database.first<int, int>(
        "SELECT m.is_admin, CASE WHEN g.owner_id = m.user_id THEN 1 ELSE 0 END FROM group_members m "
        "JOIN player_groups g ON g.id = m.group_id WHERE m.group_id = $1 AND m.user_id = $2",
        group_id, user_id);
    if (!row)
        return NOBODY;
    const auto& [is_admin, is_owner] = *row;
    return is_owner ? OWNER : is_admin ? ADMIN : MEMBER;
}

std::vector<std::string> Groups::members(const std::string& group_id) const
{
    // `_forget_owner` relies on this order to pick a successor. Without an owner, an admin who
    // joined at 500 comes before a plain member who joined at 100. The user id settles ties, so
    // the order is the same each time.
    return _database.all<std::string>(
        "SELECT m.user_id FROM group_members m JOIN player_groups g ON g.id = m.group_id WHERE m.group_id = $1 "
        "ORDER BY CASE WHEN g.owner_id = m.user_id THEN 0 ELSE 1 END, m.is_admin DESC, m.since_ms, m.user_id",
        group_id);
}

int Groups::member_count(const std::string& group_id) const
{
    // `COUNT` yields a row even for an unknown group, so the result can be dereferenced; it is 0
    // then.
    return *_database.first<int>("SELECT COUNT(*) FROM group_members WHERE group_id = $1", group_id);
}

bool Groups::is_full(const std::string& group_id) const
{
    return member_count(group_id) >= GroupRules::MAX_GROUP_MEMBERS;
}

std::vector<std::string> Groups::groups_of(const std::string& user_id) const
{
    return _database.all<std::string>(
        "SELECT group_id FROM group_members WHERE user_id = $1 ORDER BY since_ms DESC, group_id", user_id);
}

void Groups::join(const std::string& group_id, const std::string& user_id)
{
    // The invitation is used up by joining. If the player is already a member, the insertion below
    // does nothing, so their role and the time since when they belong to the group are kept.
    forget_invitation(group_id, user_id);
    _database.run("INSERT INTO group_members (group_id, user_id, since_ms) VALUES ($1, $2, $3) ON CONFLICT DO NOTHING",
        group_id, user_id, _now());
    // Older messages are visible to the new member, but not unread.
    auto& messages = _back_end.part<Messages>();
    // Asks for a single message and marks it as read for the new member. In an empty conversation
    // the loop has nothing to do.
    const Json page = messages.page(messages.channel_of_circle(group_id), user_id, 1, "");
    for (const Json& last : list_in(page, "messages"))
        messages.mark_read(user_id, *messages.find(text_in(last, "id")));
    const auto group = find(group_id);
    _tell_members(*group, GROUP_MEMBER_JOINED, user_id,
        player_name(_back_end, user_id) + " a rejoint « " + group->name + " »", user_id);
}

void Groups::part(const std::string& group_id, const std::string& user_id, const std::string& by_id)
{
    const auto group = find(group_id);
    // The row goes before the members are counted and told, so the player who parts is in neither.
    // This doesn't choose a new owner: callers must not let an owner go while others remain.
    _database.run("DELETE FROM group_members WHERE group_id = $1 AND user_id = $2", group_id, user_id);
    // The last member has gone, so the group ends, and nobody is left to tell.
    if (member_count(group_id) == 0)
        return _end(group_id);
    // The same id twice means that the player leaves of their own accord. Otherwise they get a
    // message of their own, and `by_id`, who did it, is left out when the others are told.
    const bool has_left = user_id == by_id;
    if (!has_left)
        _tell(user_id, GROUP_MEMBER_LEFT, *group, by_id, "Tu ne fais plus partie de « " + group->name + " »");
    _tell_members(*group, GROUP_MEMBER_LEFT, user_id,
        player_name(_back_end, user_id) + (has_left ? " a quitté « " : " n'est plus dans « ") + group->name + " »",
        by_id);
}

void Groups::set_admin(const std::string& group_id, const std::string& user_id, bool is_admin)
{
    // The condition on `is_admin` makes the count 0 if the player has this role already or isn't a
    // member. Making an admin an admin again thus sends nothing.
    const int changed =
        _database.run("UPDATE group_members SET is_admin = $1 WHERE group_id = $2 AND user_id = $3 AND is_admin <> $1",
            int(is_admin), group_id, user_id);
    if (changed == 0)
        return;
    const auto group = find(group_id);
    // Only the latest is kept: an owner who changes a role again and again would displace all other notifications.
    _back_end.part<Notifications>().take_back(user_id, GROUP_ROLE_CHANGED, group->owner_id, group_id);
    _tell(user_id, GROUP_ROLE_CHANGED, *group, group->owner_id,
        (is_admin ? "Tu aides maintenant à gérer « " : "Tu ne gères plus « ") + group->name + " »");
}

void Groups::_set_owner(const std::string& group_id, const std::string& user_id, bool is_handed_over)
{
    // Read before the update, so that `group->owner_id` is still the former owner below.
    const auto group = find(group_id);
    _database.run("UPDATE player_groups SET owner_id = $1 WHERE id = $2", user_id, group_id);
    // Clears the flag of both. The new owner's role comes from `owner_id`, and the former one
    // becomes a plain member. If the former owner's account is gone, only the new owner's row
    // matches. No row is added, so the new owner must be a member already.
    _database.run("UPDATE group_members SET is_admin = 0 WHERE group_id = $1 AND user_id IN ($2, $3)", group_id,
        group->owner_id, user_id);
    // When the group wasn't handed over, its former owner has no account any more, so no actor is
    // named.
    _tell(user_id, GROUP_ROLE_CHANGED, *group, is_handed_over ? group->owner_id : "",
        "Le groupe « " + group->name + " » est à toi maintenant");
}

/// The owner's account has been deleted: the next member becomes the owner.
void Groups::_forget_owner(const std::string& user_id)
{
    // The ids are all read before the loop, so changing `owner_id` inside it doesn't disturb the
    // list.
    for (const std::string& group_id :
        _database.all<std::string>("SELECT id FROM player_groups WHERE owner_id = $1", user_id)) {
        // Relies on the former owner's membership having gone with the account. `members` lists an
        // owner first, so `left[0]` would otherwise be the deleted player.
        if (const auto left = members(group_id); left.empty())
            _end(group_id);
        else
            _set_owner(group_id, left[0], false);
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Invitations

std::vector<Groups::Invitation> Groups::invitations_to(const std::string& user_id) const
{
    // Expired invitations stay in the table until `invite` clears them, so they are filtered here.
    // One made at time t counts until just before t + 1,209,600,000 ms, which is 14 days; at that
    // very millisecond it is over. `is_invited` draws the same line.
    std::vector<Invitation> invitations;
    for (auto& [group_id, invited_by, created_at_ms] : _database.all<std::string, std::string, std::int64_t>(
             "SELECT group_id, invited_by, created_at_ms FROM group_invitations WHERE user_id = $1 "
             "AND created_at_ms > $2 ORDER BY created_at_ms DESC, group_id",
             user_id, _now() - INVITATION_LIFE_MS))
        invitations.push_back({std::move(group_id), std::move(invited_by), created_at_ms});
    return invitations;
}

bool Groups::is_invited(const std::string& user_id, const std::string& group_id) const
{
    return _database
        .first<int>("SELECT 1 FROM group_invitations WHERE group_id = $1 AND user_id = $2 AND created_at_ms > $3",
            group_id, user_id, _now() - INVITATION_LIFE_MS)
        .has_value();
}

bool Groups::is_kept_apart(const std::string& user_id, const std::string& group_id) const
{
    const auto& friends = _back_end.part<Friends>();
    // Asks about one member after another and stops at the first block. A group without members
    // keeps nobody apart.
    return std::ranges::any_of(
        members(group_id), [&](const std::string& member_id) { return friends.is_blocked(member_id, user_id); });
}

void Groups::invite(const std::string& group_id, const std::string& user_id, const std::string& by_id)
{
    // An expired invitation still occupies the primary key and would make the insertion below
    // fail. A valid one isn't removed, so callers have to rule it out with `is_invited` first.
    _database.run("DELETE FROM group_invitations WHERE group_id = $1 AND created_at_ms <= $2", group_id,
        _now() - INVITATION_LIFE_MS);
    _database.run("INSERT INTO group_invitations (group_id, user_id, invited_by, created_at_ms) "
                  "VALUES ($1, $2, $3, $4)",
        group_id, user_id, by_id, _now());
    const auto group = find(group_id);
    _tell(user_id, GROUP_INVITATION, *group, by_id,
        player_name(_back_end, by_id) + " t'invite dans « " + group->name + " »");
}

void Groups::forget_invitation(const std::string& group_id, const std::string& user_id)
{
    _database.run("DELETE FROM group_invitations WHERE group_id = $1 AND user_id = $2", group_id, user_id);
}

/// The two aren't friends any more: withdraws the invitations between them.
void Groups::_keep_apart(const std::string& one, const std::string& other)
{
    // Either of the two may have invited the other, so both directions are tried, across all
    // groups. Notifications are taken back only where an invitation was actually deleted.
    auto& notifications = _back_end.part<Notifications>();
    for (const auto& [by_id, user_id] : {std::pair(one, other), std::pair(other, one)})
        if (_database.run("DELETE FROM group_invitations WHERE user_id = $1 AND invited_by = $2", user_id, by_id) > 0)
            notifications.take_back(user_id, GROUP_INVITATION, by_id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Notifications

void Groups::announce(const std::string& group_id, const ChatMessage& message)
{
    const auto& messages = _back_end.part<Messages>();
    const auto& friends = _back_end.part<Friends>();
    auto& notifications = _back_end.part<Notifications>();
    const auto group = find(group_id);
    // Built once, as it is the same for each member who gets it.
    const Notification notification{.code = GROUP_MESSAGE,
        .subject = message.sender_name + " écrit dans « " + group->name + " »",
        .content = {{"actionType", "OPEN_GROUP"}, {"category", "MESSAGES"}, {"actorId", message.sender_id},
            {"actorName", message.sender_name}, {"body", preview_of(message.text)}, {"groupKey", "GROUP:" + group_id},
            {"data", {{"group_id", group_id}, {"group_name", group->name}, {"conversation_id", message.channel_id}}}},
        .sender_id = message.sender_id};
    for (const std::string& user_id : members(group_id)) {
        // Leaves out the sender, whoever is reading the conversation at the moment, and those whom
        // a block separates from the sender.
        if (user_id == message.sender_id || messages.is_reading(message.channel_id, user_id)
            || friends.is_blocked(user_id, message.sender_id))
            continue;
        // Only the sender's latest message is kept.
        notifications.take_back(user_id, GROUP_MESSAGE, message.sender_id, group_id);
        notifications.send(user_id, notification);
    }
}

void Groups::_tell(const std::string& user_id, NotificationCode code, const Group& group, const std::string& actor_id,
    const std::string& subject)
{
    // Takes the group's data from `group`, not from the table, so it shows the state in which the
    // caller read it. `actor_id` may be empty, as after the deletion of an owner's account.
    _back_end.part<Notifications>().send(user_id,
        {.code = code,
            .subject = subject,
            .content = {{"actionType", "OPEN_GROUP"}, {"category", "GROUP"}, {"actorId", actor_id},
                {"actorName", player_name(_back_end, actor_id)},
                {"data", {{"group_id", group.id}, {"group_name", group.name}}}},
            .sender_id = actor_id});
}

void Groups::_tell_members(const Group& group, NotificationCode code, const std::string& actor_id,
    const std::string& subject, const std::string& but_id)
{
    // The members are read now, so the order of calls decides who is told: `part` deletes a row
    // first to leave that player out, `remove` tells everybody before it deletes.
    for (const std::string& user_id : members(group.id))
        if (user_id != but_id)
            _tell(user_id, code, group, actor_id, subject);
}
