/*
 * Checks what friends see of each other's presence while connections come and go. sees() gives the
 * present status, and `changes` records the order of the changes, which also reveals a status that
 * was wrong for just a moment. Time passes by step() alone, so the waits are chosen around the
 * intervals of the game and the back end. Tests clear `changes` after befriend() when the first
 * ONLINE would be in the way.
 */
#include "server/matches/matches.h"
#include "tests/connections/friends/company.h"

using enum PresenceManager::Status;
using Statuses = std::vector<PresenceManager::Status>;

TEST(Presence, FollowsFriendsComingOnlineAndGoingOffline)
{
    Company all{"Zoe", "Max", "Ines"};
    Person &zoe = all[0], &max = all[1], &ines = all[2];
    all.befriend(zoe, max);
    EXPECT_EQ(zoe.sees(max), ONLINE);
    EXPECT_EQ(max.sees(zoe), ONLINE);
    EXPECT_EQ(ines.sees(zoe), OFFLINE) << "Ines is no friend of Zoe";

    max.act().manager->disconnect_all();
    all.step(0.2);
    EXPECT_EQ(zoe.sees(max), OFFLINE);
    all.done(max, max.act().manager->ensure_online_ready_async());
    all.step(0.2);
    EXPECT_EQ(zoe.sees(max), ONLINE);
    EXPECT_EQ(zoe.last_to_come, "Max");

    // A block hides both players from each other, although both are still connected.
    all.done(max, max.act().social->block_user_async(zoe.id));
    all.step(0.2);
    EXPECT_EQ(zoe.sees(max), OFFLINE);
    EXPECT_EQ(max.sees(zoe), OFFLINE);
    EXPECT_EQ(zoe.changes, (Statuses{ONLINE, OFFLINE, ONLINE, OFFLINE}));
}

TEST(Presence, IsCorrectAfterTheBackEndRestarts)
{
    Company all{"Zoe", "Max", "Ines"};
    Person &zoe = all[0], &max = all[1], &ines = all[2];
    all.befriend(zoe, max);
    all.befriend(zoe, ines);
    zoe.changes.clear();
    ines.act().manager->disconnect_all(); // afterwards, nobody is online who would be told of it
    all.restart_back_end();
    // Waits for the first attempt to reconnect, and half a second more for the presences to
    // arrive.
    all.step(NetworkManager::RECONNECT_BASE_DELAY_SEC + 0.5);
    EXPECT_TRUE(zoe.manager->is_socket_connected());
    EXPECT_EQ(zoe.sees(max), ONLINE);
    EXPECT_EQ(max.sees(zoe), ONLINE);
    EXPECT_EQ(zoe.sees(ines), OFFLINE);
    EXPECT_EQ(zoe.changes, Statuses{OFFLINE}) << "no other presence changes meanwhile";
    EXPECT_GT(zoe.act().presence->get_friend_presence(ines.id).last_seen, 0);
}

TEST(Presence, ShowsWhoIsPlayingAndWhichMatchCanBeWatched)
{
    Company all{"Zoe", "Max"};
    Person &zoe = all[0], &max = all[1];
    all.befriend(zoe, max);
    zoe.changes.clear();
    // Nobody else is searching. Max waits at first, and 12 seconds later the match has begun
    // without a second person.
    EXPECT_TRUE(all.done(max, max.act().manager->find_quick_match_async(2)));
    all.step(1);
    EXPECT_EQ(zoe.sees(max), ONLINE) << "Max is still waiting for other players";
    all.step(11);
    EXPECT_EQ(zoe.sees(max), IN_GAME);
    const std::string match_id = zoe.presence->get_friend_presence(max.id).game_id;
    EXPECT_EQ(match_id, max.manager->match_id);
    const auto watched = all.done(zoe, zoe.act().manager->spectate_async(match_id, max.id));
    EXPECT_TRUE(watched.ok) << watched.error;
    EXPECT_FALSE(dictionary_in(watched.snapshot, "live").empty());

    all.done(zoe, zoe.act().manager->leave_match_async());
    all.done(max, max.act().manager->leave_match_async());
    all.step(0.2);
    EXPECT_EQ(zoe.sees(max), ONLINE);
    // The wait for the match doesn't appear here, as Max was ONLINE before and during it.
    EXPECT_EQ(zoe.changes, (Statuses{IN_GAME, ONLINE}));
}

TEST(Presence, SilentPlayersStayOnlineWhileConnected)
{
    Company all{"Zoe", "Max"};
    Person &zoe = all[0], &max = all[1];
    all.befriend(zoe, max);
    zoe.changes.clear();
    // 1200 steps of 0.25 seconds are five minutes. Checking after each step also finds a short
    // interruption.
    for (int i = 0; i < 1200; i++) {
        all.step(0.25);
        ASSERT_EQ(zoe.sees(max), ONLINE) << "Max stays online, although nothing is sent for a long time";
    }
    EXPECT_EQ(zoe.changes, Statuses());

    // Without the focus, Max is still online after 89 seconds, and away after 89 + 33 = 122.
    max.act().device.focus_lost.emit();
    all.step(89);
    EXPECT_EQ(zoe.sees(max), ONLINE);
    all.step(33);
    EXPECT_EQ(zoe.sees(max), AWAY);
    max.act().device.focus_gained.emit();
    all.step(0.5);
    EXPECT_EQ(zoe.sees(max), ONLINE);
    EXPECT_EQ(zoe.changes, (Statuses{AWAY, ONLINE}));
}

TEST(Presence, IsRequestedAgainAfterALostReply)
{
    Company all{"Zoe", "Max"};
    Person &zoe = all[0], &max = all[1];
    all.befriend(zoe, max);
    // Both leave first, so that Zoe starts with no knowledge of Max being online.
    for (Person* person : {&zoe, &max})
        person->act().manager->disconnect_all();
    all.step(0.2);
    // The replies are lost from the moment the socket is connected, which is when the game asks
    // for presences. After one heartbeat interval all four losses must be used up, and Max's later
    // arrival must still reach Zoe.
    zoe.manager->socket_connected.connect([&] { zoe.network.lost_answers = 4; });
    all.done(zoe, zoe.act().manager->ensure_online_ready_async());
    all.step(PresenceManager::PRESENCE_HEARTBEAT_INTERVAL_SEC + 1);
    EXPECT_EQ(zoe.network.lost_answers, 0);
    EXPECT_EQ(zoe.sees(max), OFFLINE);
    all.done(max, max.act().manager->ensure_online_ready_async());
    all.step(0.2);
    EXPECT_EQ(zoe.sees(max), ONLINE);
}
