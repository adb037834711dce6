/*
 * Plays friendships through between simulated players who share one back end, and checks what each
 * game then knows of the others. A test lets one player act, waits for the reply with done(), and
 * gives the other side time with step() to hear of it. The relations are also kept on the device,
 * so restarts, changes of account and late replies are tried against that copy. The last test
 * needs no company: it checks how often friends who come online may be announced.
 */
#include "game/connections/friends/presence_announcer.h"
#include "tests/connections/friends/company.h"
#include "tests/connections/online/detour.h"

static std::vector<std::string> _names(const std::vector<FriendRecord>& players)
{
    std::vector<std::string> names;
    for (const FriendRecord& player : players)
        names.push_back(player.display_name);
    return names;
}
using Names = std::vector<std::string>;

TEST(Friends, AreCachedForOfflineUse)
{
    Company all{"Zoe", "Max"};
    Person &zoe = all[0], &max = all[1];
    std::string heard;
    max.social->friend_request_received.connect([&](const std::string& id) { heard = id; });
    EXPECT_TRUE(all.done(zoe, zoe.act().social->send_friend_request_async(max.id)).ok);
    EXPECT_EQ(_names(zoe.social->get_outgoing_requests()), Names{"Max"});
    // The request is already in Zoe's own list. Max learns of it from the back end, which takes a
    // moment.
    all.step(0.5);
    EXPECT_EQ(heard, zoe.id);
    EXPECT_EQ(_names(max.social->get_incoming_requests()), Names{"Zoe"});
    EXPECT_TRUE(all.done(max, max.act().social->accept_friend_request_async(zoe.id)).ok);
    all.step(0.5);
    EXPECT_EQ(_names(zoe.social->get_friends()), Names{"Max"});

    max.start();
    EXPECT_EQ(_names(max.social->get_friends()), Names{"Zoe"}) << "the list is known before the game connects";
    EXPECT_EQ(service<PlayerIdentity>().resolve(zoe.id), "Zoe");
}

TEST(Friends, AreClearedWhenAnotherPlayerSignsIn)
{
    Company all{"Zoe", "Max"};
    Person &zoe = all[0], &max = all[1];
    all.befriend(zoe, max);
    max.changes.clear();
    all.done(max, max.act().manager->logout_async());
    EXPECT_TRUE(max.social->get_relations().empty());
    EXPECT_EQ(max.sees(zoe), PresenceManager::OFFLINE);
    EXPECT_EQ(max.changes, std::vector{PresenceManager::OFFLINE});
    EXPECT_EQ(user_folder().read("social.json")->find("Zoe"), std::string::npos);
    // Without an account, the search is refused with an error code instead of returning an empty
    // list.
    const auto refused = all.done(max, max.act().social->search_players_async("zoe"));
    EXPECT_EQ(refused.error, "account_required");

    // The next player on this device finds the file of the previous one.
    all.done(max, max.act().manager->login_email_async("Max@example.com", "12345678"));
    all.done(max, max.act().manager->ensure_online_ready_async());
    all.step(0.5);
    EXPECT_EQ(_names(max.social->get_friends()), Names{"Zoe"});
    // After the restart the relations come from the device. Signing up as somebody else must drop
    // them, although nobody has logged out before.
    max.start();
    EXPECT_FALSE(max.social->get_relations().empty());
    EXPECT_TRUE(all.done(max, max.manager->signup_email_async("tom@example.com", "12345678")).ok);
    EXPECT_TRUE(max.social->get_relations().empty());
}

TEST(Friends, StayRemovedIfAnOlderListArrivesLater)
{
    Company all{"Zoe", "Max"};
    Person &zoe = all[0], &max = all[1];
    all.befriend(zoe, max);
    // The detour holds back the reply to "list_friends". The refresh starts before the removal and
    // is still running after it, so the list that arrives last may still contain Max.
    zoe.act().tree.provide_service<Network>(zoe.tree.start_service<Detour>(zoe.network, "list_friends"));
    const auto refreshed = zoe.social->refresh_friends_async();
    EXPECT_TRUE(all.done(zoe, zoe.social->remove_friend_async(max.id)).ok);
    EXPECT_TRUE(refreshed.is_running());
    all.step(3);
    EXPECT_TRUE(refreshed.is_done());
    EXPECT_TRUE(zoe.social->get_friends().empty());
}

TEST(Friends, AnEmptySearchExplainsWhy)
{
    Company all{"Zoe", "Max"};
    Person& zoe = all[0];
    FoundPlayers found = all.done(zoe, zoe.act().social->search_players_async("ma"));
    EXPECT_TRUE(found.ok);
    ASSERT_EQ(found.results.size(), 1u);
    EXPECT_EQ(found.results[0].display_name, "Max");
    // Stops at the first refusal, so that its error is kept. The limit must take effect within 21
    // searches, including the one above.
    for (int i = 0; i < 20 && found.ok; i++)
        found = all.done(zoe, zoe.act().social->search_players_async("ma"));
    EXPECT_EQ(found.error, "rate_limited");
}

TEST(Friends, OnlineFriendsAreAnnouncedAtMostOnceADay)
{
    FreshUserFolder folder;
    Tree tree;
    tree.clock().set_zone_minutes(120);
    // The division rounds down to midnight UTC, 1'699'920'000. Ten hours later it is 10:00 UTC,
    // which is 12:00 in the zone of +120 minutes set above.
    constexpr std::int64_t HOUR = 3600, NOON = 1'700'000'000 / 86'400 * 86'400 + 10 * HOUR;
    EXPECT_EQ(PresenceAnnouncer::local_day(NOON), "2023-11-14");
    EXPECT_EQ(PresenceAnnouncer::local_day(NOON + 12 * HOUR), "2023-11-15")
        << "the local date changes two hours before UTC";
    struct Case {
        const char* who;
        std::int64_t at;
        bool has_conversation, is_announced;
    };
    // Each row builds on those announced before it. At NOON + 1 hour, "d" is refused after a, b
    // and c on the same day, but is accepted at 01:00 of the next local day. "a" is still refused
    // then, 13 hours after its own announcement, and accepted after 24. The last row goes back in
    // time, as if the clock had been changed.
    for (const auto& [who, at, has_conversation, is_announced] : {Case{"", NOON, true, false}, {"a", NOON, false, true},
             {"b", NOON, false, false}, {"b", NOON, true, true}, {"a", NOON + HOUR, true, false},
             {"c", NOON + HOUR, true, true}, {"d", NOON + HOUR, true, false}, {"d", NOON + 13 * HOUR, true, true},
             {"a", NOON + 13 * HOUR, true, false}, {"a", NOON + 24 * HOUR, false, true}, {"d", NOON, true, false}}) {
        PresenceAnnouncer announcer; // loads its file each time
        EXPECT_EQ(announcer.can_announce(who, at, has_conversation), is_announced) << who << (at - NOON) / HOUR;
        if (is_announced)
            announcer.record(who, at, has_conversation);
    }
}
