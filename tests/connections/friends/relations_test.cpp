/*
 * Takes two players through a long chain of requests, friendships and blocks, and compares both
 * views after each step. The player who doesn't act is offline during the step, and must learn the
 * result after reconnecting. Besides the relation that each game knows, rights() asks the back end
 * what the two may do with each other. Tom is a friend of both, and shows that other relations
 * remain untouched.
 */
#include "server/matches/online_match.h"
#include "tests/connections/friends/company.h"

namespace {

/// Two players, each of whom can lose the connection, and a friend of both.
struct Relations : Company {
    Relations() : Company{"Zoe", "Max", "Tom"}
    {
        befriend(tom, zoe);
        befriend(tom, max);
    }
    /// Disconnects the player, and waits until both sides have noticed.
    void lose(Person& person)
    {
        person.act().network.set_cut(true);
        step(105); // the game gives up its connection after 95 to 102 seconds
        EXPECT_FALSE(back_end().lines.is_here(person.id) || person.manager->is_socket_connected());
    }
    // Restores the connection. The last second lets the game fetch the relations that changed in
    // the meantime.
    void find(Person& person)
    {
        person.act().network.set_cut(false);
        EXPECT_TRUE(done(person, person.manager->ensure_online_ready_async()));
        step(1);
    }
    // Reads what the player's own game knows, without asking the back end. The result is -1 if
    // there is no relation.
    static int of(const Person& one, const Person& other) { return one.social->existing_relation_state(other.id); }
    /// Returns what the back end allows one player to do with the other: search for, write to, invite or watch.
    std::string rights(Person& one, Person& other)
    {
        auto& asking = *one.act().manager;
        std::string all;
        const auto found = done(one, asking.search_players_async(other.id.empty() ? "" : name_of(other)));
        all += found.ok && !found.results.empty() ? "find " : "";
        all += done(one, asking.open_direct_conversation_async(other.id)).ok ? "write " : "";
        // There is no room "nowhere", so no invitation is ever created. The error "game_closed"
        // means that the relation was accepted and just the room was missing; other errors count
        // as a refusal.
        const auto invited = done(one, asking.create_game_invitation_async(other.id, "nowhere"));
        all += invited.error == "game_closed" ? "invite " : "";
        // Asks the rules for spectators directly, as nobody is playing. An empty reason means that
        // watching is allowed.
        const std::string why_not = back_end().find<SpectatorRules>()->why_not(one.id, other.id);
        all += why_not.empty() ? "watch " : "";
        return all;
    }
    // Used for Zoe and Max only, the two whose rights are compared.
    std::string name_of(const Person& person) { return &person == &zoe ? "Zoe" : "Max"; }

    // Bound once Company has created the players, and before the constructor's body uses them.
    Person &zoe = (*this)[0], &max = (*this)[1], &tom = (*this)[2];
};

using Change = Task<CallResult> (SocialManager::*)(std::string);

}

TEST(Relations, AreTheSameForBothEvenIfOneWasOffline)
{
    Relations r;
    constexpr int NOBODY = -1;
    using enum FriendRecord::State;
    constexpr Change ASK = &SocialManager::send_friend_request_async,
                     AGREE = &SocialManager::accept_friend_request_async,
                     REJECT = &SocialManager::reject_friend_request_async,
                     CANCEL = &SocialManager::cancel_friend_request_async, REMOVE = &SocialManager::remove_friend_async,
                     BLOCK = &SocialManager::block_user_async, UNBLOCK = &SocialManager::unblock_user_async;
    struct Step {
        const char* name;
        bool by_zoe;
        Change change;
        bool is_done;
        int for_zoe, for_max; ///< the resulting relation, as seen by each player
    };
    // Each row starts from the relation that the previous one left, so the order matters. An
    // action that comes too late succeeds without effect: refusing or cancelling a request that
    // was accepted leaves both as friends. Two requests that cross make a friendship. A block is
    // seen only by the player who made it, and the other one sees no relation.
    const Step steps[] = {
        {"Zoé asks", true, ASK, true, INVITE_SENT, INVITE_RECEIVED},
        {"Zoé takes it back", true, CANCEL, true, NOBODY, NOBODY},
        {"Max asks", false, ASK, true, INVITE_RECEIVED, INVITE_SENT},
        {"Zoé refuses", true, REJECT, true, NOBODY, NOBODY},
        {"Max asks again", false, ASK, true, INVITE_RECEIVED, INVITE_SENT},
        {"Zoé agrees", true, AGREE, true, FRIEND, FRIEND},
        {"Zoé refuses on her other phone, which still shows the request", true, REJECT, true, FRIEND, FRIEND},
        {"Max takes the request back too late", false, CANCEL, true, FRIEND, FRIEND},
        {"Max ends the friendship", false, REMOVE, true, NOBODY, NOBODY},
        {"Zoé asks her former friend", true, ASK, true, INVITE_SENT, INVITE_RECEIVED},
        {"Max asks, too", false, ASK, true, FRIEND, FRIEND},
        {"Zoé blocks Max", true, BLOCK, true, BLOCKED, NOBODY},
        {"Max can't ask", false, ASK, false, BLOCKED, NOBODY},
        {"Max blocks Zoé, too", false, BLOCK, true, BLOCKED, BLOCKED},
        {"Zoé unblocks Max", true, UNBLOCK, true, NOBODY, BLOCKED},
        {"Zoé can't ask", true, ASK, false, NOBODY, BLOCKED},
        {"Max unblocks Zoé", false, UNBLOCK, true, NOBODY, NOBODY},
    };
    for (const auto& [name, by_zoe, change, is_done, for_zoe, for_max] : steps) {
        SCOPED_TRACE(name);
        Person &actor = by_zoe ? r.zoe : r.max, &other = by_zoe ? r.max : r.zoe;
        r.lose(other);
        EXPECT_EQ(r.done(actor, (actor.act().social->*change)(other.id)).ok, is_done);
        r.find(other);
        EXPECT_EQ(r.of(r.zoe, r.max), for_zoe);
        EXPECT_EQ(r.of(r.max, r.zoe), for_max);
        // The rights are equal in both directions. A block by either player takes all of them from
        // both, so a blocked player can't even find the other.
        const std::string rights = for_zoe == FRIEND   ? "find write invite watch "
            : for_zoe == BLOCKED || for_max == BLOCKED ? ""
                                                       : "find ";
        EXPECT_EQ(r.rights(r.zoe, r.max), rights);
        EXPECT_EQ(r.rights(r.max, r.zoe), rights);
        EXPECT_EQ(r.of(r.tom, r.zoe), FRIEND);
        EXPECT_EQ(r.of(r.tom, r.max), FRIEND);
    }
}
