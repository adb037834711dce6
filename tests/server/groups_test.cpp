/*
 * Checks player groups: the rights of each role, invitations, ownership, unread messages,
 * notifications, limits and the effect of sanctions. Band builds a group through the same calls
 * that the game uses, and its helpers turn answers into short strings, where "" stands for
 * success. The tests then act as one of the members or as an outsider and compare these strings.
 * The constructor's friendships and roles are the starting point of the tests, so changing them
 * affects the expectations throughout.
 */
#include "server/friends/friends.h"
#include "server/groups/groups.h"
#include "server/safety/sanctions.h"
#include "tests/server/client.h"
#include <set>

namespace {

/// A group of four. Its owner has two more friends.
struct Band : Direct {
    // The high rates keep the general limits on calls and frames out of the way, because the tests
    // send many calls while the clock stands still.
    Band() : Direct({.calls = {1e9, 1e9}, .frames = {1e9, 1e9}})
    {
        // The others are friends of the owner but not of one another. Ada's failed invitation of
        // Tom depends on this.
        for (Client* other : {&ada, &max, &ben, &eva, &tom})
            owner.befriend(*other);
        owner.call("update_account", {{"display_name", "Zoé"}});
        // The spaces around the name are deliberate. Later tests expect « Les Dés » without them,
        // so the server has to trim names.
        const Json reply = owner.call("rpc_create_group",
            {{"name", " Les Dés "}, {"avatar", "🎲"}, {"user_ids", {ada.user_id, max.user_id, ben.user_id}}});
        // Must be set before the first ask(), which adds it to the call. Ada's promotion comes
        // last, since a role can be given only to somebody who has joined.
        group = text_in(reply, "group_id");
        for (Client* other : {&ada, &max, &ben})
            EXPECT_EQ(ask(*other, "rpc_respond_group_invitation", {{"accept", true}}), "");
        EXPECT_EQ(ask(owner, "rpc_set_group_member_role", {{"user_id", ada.user_id}, {"role", "ADMIN"}}), "");
    }
    /// Returns the reason for the refusal, or "" after success.
    std::string ask(Client& client, const char* call, Json with = Json::object())
    {
        // emplace() leaves an existing "group_id" alone, so a caller can name another group in
        // `with`.
        with.emplace("group_id", group);
        return text_in(client.call(call, with), "error");
    }
    /// Returns the reason why the player can't be invited, or "" after success.
    std::string invite(Client& client, const Client& other)
    {
        const Json answer = client.call("rpc_invite_to_group", {{"group_id", group}, {"user_ids", {other.user_id}}});
        const Json& rejected = list_in(answer, "rejected");
        // A refusal of the whole call is in "error", that of a single player in "rejected". The
        // latter goes first, because the call as a whole succeeds in that case.
        return rejected.empty() ? text_in(answer, "error") : text_in(rejected[0], "reason");
    }
    /// Returns the members' roles, in the order of the list.
    std::string roles()
    {
        // Builds a string of initials, such as "OAMM" for an owner, an admin and two members. The
        // details are requested by the client named `owner`, who must still be in the group but
        // needn't own it any more.
        std::string all;
        const Json details = owner.call("rpc_get_group_details", {{"group_id", group}});
        for (const Json& member : list_in(details, "members"))
            all += text_in(member, "role")[0];
        return all;
    }
    static std::string heard(Client& client)
    {
        // Takes the event away while reading it, so a second call doesn't report the same event
        // again. Without an event the result is "".
        return text_in(dictionary_in(std::exchange(client.event, nullptr), "body"), "subject");
    }

    Client owner{*this, "the device of Zoe"}, ada{*this, "the device of Ada"}, max{*this, "the device of Max"},
        ben{*this, "the device of Ben"}, eva{*this, "the device of Eva"}, tom{*this, "the device of Tom"};
    std::string group;
};

}

TEST(Groups, EachRoleHasItsOwnRights)
{
    struct Case {
        const char* call;
        // `{}` in the table makes this null, which is replaced with an empty object before the
        // call.
        Json with;
        std::array<const char*, 4> answers; ///< for the owner, an admin, a member and a player outside of the group
    };
    const auto other = [](const Client& client) { return Json{{"user_id", client.user_id}}; };
    const auto role = [](const Client& client, const char* role) {
        return Json{{"user_id", client.user_id}, {"role", role}};
    };
    constexpr char NO[] = "forbidden", NOT_IN[] = "not_a_member", YES[] = "";
    // Each caller gets a new group, so that one call doesn't affect the next.
    const auto cases = [&](Band& b) {
        // The rows contain user IDs, so they must be built anew for each band. They also fix the
        // order of the checks: an invalid role is reported even to outsiders, while only the owner
        // learns that Eva isn't a member. Ada's invitation of Tom counts as YES although they
        // aren't friends, because ask() reads "error" and not "rejected".
        return std::vector<Case>{
            {"rpc_get_group_details", {}, {YES, YES, YES, NOT_IN}},
            {"rpc_group_send_message", {{"text", "Coucou"}}, {YES, YES, YES, NOT_IN}},
            {"rpc_update_group", {{"name", "Les Pions"}}, {YES, YES, NO, NOT_IN}},
            {"rpc_invite_to_group", {{"user_ids", {b.tom.user_id}}}, {YES, YES, NO, NOT_IN}},
            {"rpc_remove_group_member", other(b.ben), {YES, YES, NO, NOT_IN}},
            {"rpc_remove_group_member", other(b.ada), {YES, NO, NO, NOT_IN}},
            {"rpc_remove_group_member", other(b.owner), {NO, NO, NO, NOT_IN}},
            {"rpc_set_group_member_role", role(b.ben, "ADMIN"), {YES, NO, NO, NOT_IN}},
            {"rpc_set_group_member_role", role(b.ada, "MEMBER"), {YES, NO, NO, NOT_IN}},
            {"rpc_set_group_member_role", role(b.ben, "OWNER"),
                {"invalid_role", "invalid_role", "invalid_role", "invalid_role"}},
            {"rpc_transfer_group_ownership", other(b.ben), {YES, NO, NO, NOT_IN}},
            {"rpc_transfer_group_ownership", other(b.eva), {"member_not_found", NO, NO, NOT_IN}},
            {"rpc_delete_group", {}, {YES, NO, NO, NOT_IN}},
            {"rpc_leave_group", {}, {"owner_must_transfer", YES, YES, NOT_IN}},
            {"rpc_respond_group_invitation", {{"accept", true}},
                {"invitation_not_found", "invitation_not_found", "invitation_not_found", "invitation_not_found"}},
        };
    };
    // This band serves only to count the rows. It is made with make_unique because `cases` takes a
    // non-const reference, to which a plain temporary can't be bound.
    const std::size_t count = cases(*std::make_unique<Band>()).size();
    for (std::size_t i = 0; i < count; i++)
        for (std::size_t who = 0; who < 4; who++) {
            // 15 rows for 4 callers make 60 bands.
            Band b;
            const Case one = cases(b)[i];
            // The order must be the same as in `answers`, since `who` is the index into both.
            Client* const askers[] = {&b.owner, &b.ada, &b.max, &b.eva};
            EXPECT_EQ(b.ask(*askers[who], one.call, one.with.is_null() ? Json::object() : one.with), one.answers[who])
                << one.call << one.with << " by " << who;
        }
}

TEST(Groups, AreJoinedOnlyByInvitation)
{
    Band b;
    EXPECT_EQ(b.roles(), "OAMM");
    EXPECT_EQ(b.invite(b.owner, b.eva), "");
    EXPECT_EQ(b.heard(b.eva), "Zoé t'invite dans « Les Dés »");
    EXPECT_EQ(b.invite(b.owner, b.eva), "already_invited");
    EXPECT_EQ(b.invite(b.owner, b.max), "already_member");
    EXPECT_EQ(b.invite(b.ada, b.tom), "not_allowed") << "they are not friends";
    Client guest(b, "the device of a guest");
    EXPECT_EQ(b.invite(b.owner, guest), "account_required");
    EXPECT_EQ(b.ask(guest, "rpc_respond_group_invitation", {{"accept", true}}), "account_required");
    // Tom is a friend of the owner, so the refusal can come only from his setting.
    b.tom.call("rpc_set_privacy_settings", {{"groupInvites", "NOBODY"}});
    EXPECT_EQ(b.invite(b.owner, b.tom), "not_allowed");

    // The lambda returns by value, so the list remains valid after the answer is gone.
    const auto invitations = [&] { return list_in(b.eva.call("rpc_get_group_invitations"), "invitations"); };
    // ASSERT instead of EXPECT, because the next lines access the first element.
    ASSERT_EQ(invitations().size(), 1u);
    EXPECT_EQ(text_in(invitations()[0], "invitedByName"), "Zoé");
    EXPECT_TRUE(bool_in(invitations()[0], "joinable"));
    // Declining uses up the invitation, so it can't be accepted later, but the owner may send
    // another one right away.
    EXPECT_EQ(b.ask(b.eva, "rpc_respond_group_invitation", {{"accept", false}}), "");
    EXPECT_EQ(b.ask(b.eva, "rpc_respond_group_invitation", {{"accept", true}}), "invitation_not_found");
    EXPECT_EQ(b.invite(b.owner, b.eva), "");
    // step() takes seconds. An invitation is already over when exactly its whole life has passed,
    // and then it is neither listed nor accepted.
    b.back_end.step(Groups::INVITATION_LIFE_MS / 1000.0);
    EXPECT_EQ(invitations().size(), 0u);
    EXPECT_EQ(b.ask(b.eva, "rpc_respond_group_invitation", {{"accept", true}}), "invitation_not_found");
    EXPECT_EQ(b.invite(b.owner, b.eva), "");
    b.owner.call("delete_friends", {{"ids", {b.eva.user_id}}});
    EXPECT_EQ(invitations().size(), 0u) << "the invitation ends with the friendship";
}

TEST(Groups, RespectBlockedPlayers)
{
    Band b;
    EXPECT_EQ(b.invite(b.owner, b.eva), "");
    // Max is neither the inviter nor an admin. His block is enough to end Eva's invitation to the
    // group they would share.
    b.max.call("block_friends", {{"ids", {b.eva.user_id}}});
    EXPECT_EQ(b.ask(b.eva, "rpc_respond_group_invitation", {{"accept", true}}), "invitation_not_found");
    // The same rule in the other direction: Tom blocks a member and can't be invited any more, not
    // even by the owner, who is his friend.
    b.tom.call("block_friends", {{"ids", {b.ada.user_id}}});
    EXPECT_EQ(b.invite(b.owner, b.tom), "not_allowed");
}

TEST(Groups, AlwaysHaveAnOwner)
{
    Band b;
    EXPECT_EQ(b.ask(b.owner, "rpc_transfer_group_ownership", {{"user_id", b.ben.user_id}}), "");
    EXPECT_EQ(b.heard(b.ben), "Le groupe « Les Dés » est à toi maintenant");
    // The string is the same as at the start, but the players have changed places: Ben is the
    // owner, Ada the admin, and the former owner and Max are members.
    EXPECT_EQ(b.roles(), "OAMM");
    EXPECT_EQ(b.ask(b.owner, "rpc_delete_group"), "forbidden") << "the former owner is a plain member now";
    b.ben.call("delete_account");
    EXPECT_EQ(b.roles(), "OMM");
    EXPECT_EQ(b.ask(b.ada, "rpc_update_group", {{"name", "Les Pions"}}), "") << "the admin became the owner";
    EXPECT_EQ(b.ask(b.owner, "rpc_leave_group"), "");
    EXPECT_EQ(b.ask(b.max, "rpc_leave_group"), "");
    // Ada is the last one left, so nobody can take over and the group ends with her departure. The
    // call is made directly because ask() would return only the "error".
    EXPECT_TRUE(bool_in(b.ada.call("rpc_leave_group", {{"group_id", b.group}}), "group_deleted"));
    EXPECT_EQ(b.ask(b.ada, "rpc_get_group_details"), "group_not_found");
}

TEST(Groups, CountUnreadMessagesForEachMember)
{
    Band b;
    // Sums up the client's first group, for example "1 Zoé: On joue ?" for one unread message.
    // Without a visible message the result is "0 : ". `group` refers to a part of `answer`, which
    // therefore has to stay alive.
    const auto news = [&](Client& client) {
        const Json answer = client.call("rpc_list_my_groups");
        const Json& group = list_in(answer, "groups")[0];
        return fmt::format("{} {}: {}", int32_in(group, "unreadCount"), text_in(group, "lastMessageSenderName"),
            text_in(group, "lastMessagePreview"));
    };
    EXPECT_EQ(b.ask(b.max, "rpc_group_send_message", {{"text", " "}}), "invalid_message");
    b.ben.call("join_channel", {{"target", b.group}, {"type", 3}});
    b.ada.call("join_channel", {{"target", b.group}, {"type", 3}});
    b.ada.call("block_friends", {{"ids", {b.owner.user_id}}});
    // Events left over from the preparations could pass for an effect of the next message.
    for (Client* one : {&b.owner, &b.ada, &b.ben})
        one->event = nullptr;
    EXPECT_EQ(b.ask(b.owner, "rpc_group_send_message", {{"text", "On joue ?"}}), "");
    EXPECT_EQ(b.heard(b.max), "Zoé écrit dans « Les Dés »");
    EXPECT_EQ(text_in(b.ben.event, "event"), "channel_message") << "Ben has the conversation open";
    EXPECT_EQ(b.heard(b.ada), "") << "Ada has blocked the sender";
    EXPECT_EQ(b.heard(b.owner), "");
    EXPECT_EQ(news(b.max), "1 Zoé: On joue ?");
    EXPECT_EQ(news(b.owner), "0 Zoé: On joue ?");
    // For Ada the message doesn't exist at all: it isn't counted, previewed or listed in the
    // conversation.
    EXPECT_EQ(news(b.ada), "0 : ");
    const auto read = [&](Client& client) {
        const Json page = client.call("list_channel_messages", {{"channel_id", b.group}});
        return list_in(page, "messages").size();
    };
    EXPECT_EQ(read(b.max), 1u);
    EXPECT_EQ(read(b.ada), 0u);

    EXPECT_EQ(b.invite(b.owner, b.eva), "");
    EXPECT_EQ(b.ask(b.eva, "rpc_respond_group_invitation", {{"accept", true}}), "");
    EXPECT_EQ(news(b.eva), "0 Zoé: On joue ?") << "older messages don't count as unread";
    EXPECT_EQ(b.ask(b.owner, "rpc_delete_group"), "");
    EXPECT_EQ(b.back_end.database.first<int>("SELECT COUNT(*) FROM messages"), 0);
}

TEST(Groups, HaveTheirOwnNotifications)
{
    Band b;
    const Json reply = b.owner.call("rpc_create_group", {{"name", "Les Pions"}, {"user_ids", {b.max.user_id}}});
    const std::string other = text_in(reply, "group_id");
    b.max.call("rpc_respond_group_invitation", {{"group_id", other}, {"accept", true}});
    // Max gets one message in the first group and two in the second, then three changes of his
    // role. Repeated news of the same kind about the same group leaves a single entry, so three
    // subjects remain, the one about the role from the last change.
    for (const std::string& group : {b.group, other, other})
        b.owner.call("rpc_group_send_message", {{"group_id", group}, {"text", "Alors ?"}});
    for (const char* role : {"ADMIN", "MEMBER", "ADMIN"})
        EXPECT_EQ(b.ask(b.owner, "rpc_set_group_member_role", {{"user_id", b.max.user_id}, {"role", role}}), "");
    // A multiset ignores the order of the notifications but keeps duplicates, so an entry too many
    // fails the comparison.
    std::multiset<std::string> subjects;
    const Json inbox = b.max.call("list_notifications");
    for (const Json& one : list_in(inbox, "notifications"))
        if (const auto code = NotificationCode(int_in(one, "code"));
            code == NotificationCode::GROUP_MESSAGE || code == NotificationCode::GROUP_ROLE_CHANGED)
            subjects.insert(text_in(one, "subject"));
    EXPECT_EQ(subjects,
        (std::multiset<std::string>{
            "Tu aides maintenant à gérer « Les Dés »", "Zoé écrit dans « Les Dés »", "Zoé écrit dans « Les Pions »"}));
}

TEST(Groups, ARepeatedCallCreatesASingleGroup)
{
    Band b;
    // The fixed "reference" is what marks the calls as repetitions. The name and the players may
    // differ: the second call renames the existing group and reports both players as invited,
    // although Eva had been invited before.
    const auto create = [&](const char* name, const Json& user_ids) {
        return b.owner.call("rpc_create_group", {{"name", name}, {"user_ids", user_ids}, {"reference", "first"}});
    };
    const std::string group = text_in(create("Les Pions", {b.eva.user_id}), "group_id");
    const Json repeated = create("Les Rois", {b.eva.user_id, b.tom.user_id});
    EXPECT_EQ(text_in(repeated, "group_id"), group);
    EXPECT_EQ(repeated["invited"], Json({b.eva.user_id, b.tom.user_id}));
    EXPECT_EQ(repeated["rejected"], Json::array());
    EXPECT_EQ(b.owner.call("rpc_get_group_details", {{"group_id", group}})["name"], "Les Rois");

    b.eva.call("rpc_respond_group_invitation", {{"group_id", group}, {"accept", true}});
    b.owner.call("rpc_transfer_group_ownership", {{"group_id", group}, {"user_id", b.eva.user_id}});
    EXPECT_EQ(text_in(create("Les Pions", Json::array()), "error"), "forbidden") << "the group belongs to Eva now";
}

TEST(Groups, HaveLimits)
{
    Band b;
    const auto create = [&](const std::string& name, const char* avatar = "🎲") {
        return text_in(b.eva.call("rpc_create_group", {{"name", name}, {"avatar", avatar}}), "error");
    };
    // Without its spaces this name has a single letter, which is too short; 31 letters are too
    // many.
    EXPECT_EQ(create(" a "), "invalid_name");
    EXPECT_EQ(create(std::string(31, 'a')), "invalid_name");
    EXPECT_EQ(create("Les Dés", "🧨"), "invalid_avatar");
    for (int i = 0; i < 10; i++) {
        b.back_end.step(60);
        EXPECT_EQ(create("Les Dés"), "");
    }
    b.back_end.step(60);
    EXPECT_EQ(create("Les Dés"), "too_many_groups");
    // The limit counts all memberships, not just created groups. Eva is in ten groups of her own
    // and can't join an eleventh.
    EXPECT_EQ(b.invite(b.owner, b.eva), "");
    EXPECT_EQ(b.ask(b.eva, "rpc_respond_group_invitation", {{"accept", true}}), "too_many_groups");

    // Tom is invited while there is still room, so the space has to be checked again when he
    // accepts.
    EXPECT_EQ(b.invite(b.owner, b.tom), "");
    std::vector<std::unique_ptr<Client>> crowd;
    auto& groups = b.back_end.part<Groups>();
    // join() fills the group directly, without friendships or invitations. It starts with four
    // members, so sixteen clients are added until it is full at 20.
    while (!groups.is_full(b.group)) {
        crowd.push_back(std::make_unique<Client>(b, "the device of another, " + std::to_string(crowd.size())));
        groups.join(b.group, crowd.back()->user_id);
        b.back_end.step(20);
    }
    EXPECT_EQ(groups.member_count(b.group), 20);
    EXPECT_EQ(b.ask(b.tom, "rpc_respond_group_invitation", {{"accept", true}}), "group_full");
}

TEST(Groups, SilencedPlayersCannotChangeThem)
{
    Band b;
    auto& sanctions = b.back_end.part<Sanctions>();
    // The suspension is imposed while the player is still muted, and its word then replaces the
    // other in the answers. Reading the group stays possible under both.
    for (const auto& [silence, word] : {std::pair(Silences::MUTED, "muted"), {Silences::SUSPENDED, "suspended"}}) {
        sanctions.impose(b.owner.user_id, silence, 7, "Insultes");
        EXPECT_EQ(b.ask(b.owner, "rpc_update_group", {{"name", "Les Pions"}}), word);
        EXPECT_EQ(b.invite(b.owner, b.eva), word);
        EXPECT_EQ(text_in(b.owner.call("rpc_create_group", {{"name", "Les Pions"}}), "error"), word);
        EXPECT_EQ(b.ask(b.owner, "rpc_get_group_details"), "");
    }
    // Eight days are more than the seven of either sanction, so both have ended.
    b.back_end.step(8 * 24 * 3600);
    EXPECT_EQ(b.ask(b.owner, "rpc_update_group", {{"name", "Les Pions"}}), "");
}
