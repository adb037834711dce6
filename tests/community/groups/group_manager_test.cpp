/*
 * Lets two friends' games talk to the same server and checks that the lists of groups and
 * invitations in one game follow what either player does. A test acts through one player's
 * GroupManager, steps time so that notifications can arrive, then reads the lists of the other.
 * Two tests go below that: one emits transport signals directly, and one holds up a call to make
 * its list outdated.
 */
#include "game/community/groups/group_manager.h"
#include "tests/connections/friends/company.h"
#include "tests/connections/online/detour.h"

namespace {

struct Friends : Company {
    Friends() : Company{"Zoe", "Max"}
    {
        befriend(zoe, max);
        for (Person* person : {&zoe, &max})
            groups[person] = &person->act().tree.start_service<GroupManager>();
    }
    // The lookup calls act() for the person as well. Code that keeps the returned reference skips
    // this and has to call act() itself, as the test of outdated lists does before its second
    // refresh.
    GroupManager& of(Person& person) { return *groups[&person.act()]; }
    std::string create(const std::string& name, const std::vector<std::string>& user_ids = {})
    {
        const GroupInvites created = done(zoe, of(zoe).create_group_async(name, "🎲", user_ids));
        EXPECT_TRUE(created.ok) << created.error;
        // Gives the invited game time to hear of the group before the caller looks, and sets
        // groups created in a row apart in time.
        step(1);
        return created.group_id;
    }
    std::string names()
    {
        std::string all;
        for (const GroupSummary& group : of(zoe).get_my_groups())
            all += group.name + " ";
        return all;
    }

    Person &zoe = (*this)[0], &max = (*this)[1];
    std::map<Person*, GroupManager*> groups;
};

}

TEST(GroupManager, FollowsInvitationsAndMemberships)
{
    Friends f;
    std::string heard;
    f.of(f.max).invitation_received.connect(
        [&](const std::string&, const std::string& name, const std::string& by) { heard = name + " " + by; });
    const std::string group = f.create("Les Dés", {f.max.id});
    EXPECT_EQ(heard, "Les Dés Zoe");
    EXPECT_EQ(f.of(f.max).get_pending_invitation_count(), 1);
    EXPECT_TRUE(f.done(f.max, f.of(f.max).respond_invitation_async(group, true)).ok);
    EXPECT_EQ(f.of(f.max).get_pending_invitation_count(), 0);
    EXPECT_EQ(f.of(f.max).get_group(group).role, GroupManager::ROLE_MEMBER);
    f.step(0.5);
    EXPECT_EQ(f.of(f.zoe).get_group(group).member_count, 2) << "Zoe's game was told that Max has joined";

    EXPECT_TRUE(f.done(f.zoe, f.of(f.zoe).remove_member_async(group, f.max.id)).ok);
    // The manager must correct its own list after a successful request, because no notification
    // will do it.
    EXPECT_EQ(f.of(f.zoe).get_group(group).member_count, 1) << "Zoe's game isn't told what she has done herself";
    f.step(0.5);
    EXPECT_TRUE(f.of(f.max).get_my_groups().empty());
    const auto refused = f.done(f.max, f.of(f.max).leave_group_async(group));
    EXPECT_EQ(GroupManager::map_error(refused.error), "Tu ne fais plus partie de ce groupe.");
}

TEST(GroupManager, TheGroupWithTheLatestMessageIsFirst)
{
    Friends f;
    auto& transport = *f.zoe.manager;
    const std::string dice = f.create("Dés"), pawns = f.create("Pions"), boards = f.create("Plateaux");
    // Without messages, the newest group comes first.
    EXPECT_EQ(f.names(), "Plateaux Pions Dés ");
    int updates = 0;
    f.of(f.zoe).groups_updated.connect([&] { updates++; });
    const auto notify = [&](const std::string& group, std::int64_t at_ms) {
        transport.received_notification.emit({.code = NotificationCode::GROUP_MESSAGE,
            .content = {{"actorName", "Max"}, {"body", "Coucou"}, {"data", {{"group_id", group}}}},
            .create_time_ms = at_ms});
    };
    const std::int64_t now = f.zoe.tree.clock().unix_milliseconds();
    // One second after now is later than the creation of all three groups, so Dés moves from last
    // to first.
    notify(dice, now + 1000);
    // An unknown group must neither change the order nor emit groups_updated, which is why one
    // update is counted for two notifications.
    notify("another", now);
    EXPECT_EQ(f.names(), "Dés Plateaux Pions ");
    EXPECT_EQ(f.of(f.zoe).get_group(dice).last_message_preview, "Coucou");
    EXPECT_EQ(updates, 1);

    // A channel message counts like a notification: now + 2000 beats the now + 1000 of Dés.
    transport.received_channel_message.emit({.group_id = pawns, .text = "À toi", .created_at_ms = now + 2000});
    EXPECT_EQ(f.names(), "Pions Dés Plateaux ");
}

TEST(GroupManager, IgnoresListsThatAreOlderThanTheCurrentOnes)
{
    Friends f;
    const std::string group = f.create("Les Dés", {f.max.id});
    auto& tree = f.max.act().tree;
    auto& groups = f.of(f.max);
    auto& detour = tree.start_service<Detour>(f.max.network, "rpc_get_group_invitations");
    tree.provide_service<Network>(detour);
    auto refreshed = groups.refresh_invitations_async();
    EXPECT_TRUE(f.done(f.max, groups.respond_invitation_async(group, true)).ok);
    // Shows that the list is still on its way after the invitation was accepted. Otherwise the
    // test would prove nothing.
    EXPECT_TRUE(refreshed.is_running());
    // The outdated list arrives in this time. If it were applied, the accepted invitation would
    // come back.
    f.step(3);
    EXPECT_EQ(groups.get_pending_invitation_count(), 0);

    // The same detour now holds up the list of groups, which still contains the group that Max is
    // leaving.
    detour.call = "rpc_list_my_groups";
    f.max.act();
    refreshed = groups.refresh_groups_async();
    EXPECT_TRUE(f.done(f.max, groups.leave_group_async(group)).ok);
    EXPECT_TRUE(refreshed.is_running());
    f.step(3);
    EXPECT_TRUE(groups.get_my_groups().empty());
}

TEST(GroupManager, ForgetsThePreviousPlayersGroups)
{
    Friends f;
    f.create("Les Dés", {f.max.id});
    f.create("Les Pions");
    int changes = 0;
    f.of(f.max).groups_updated.connect([&] { changes++; });
    f.of(f.max).invitations_updated.connect([&] { changes++; });
    f.done(f.max, f.max.act().manager->logout_async());
    EXPECT_EQ(f.of(f.max).get_pending_invitation_count(), 0);
    // Both signals add to one counter: a logout that announces each list once gives 2.
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(f.done(f.max, f.of(f.max).create_group_async("Les Dés", "🎲", {})).error, "account_required");
}
