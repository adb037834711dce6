/*
 * Plays through the life of invitations to a private match by remote calls: who may send one, how
 * it ends, and what survives a restart of the back end. `Party` supplies a host with an open room,
 * two friends and the last invitation. `invite` overwrites that invitation and `accept` answers
 * it, so a test that needs an earlier one has to keep a copy. Tests with deadlines step the back
 * end's clock rather than wait.
 */
#include "engine/base/text.h"
#include "engine/files/folder.h"
#include "tests/server/client.h"

namespace {

/// A host in a private room for three players, and two friends of the host.
struct Party : Direct {
    // Both guests are friends of the host, but not of each other. Without such a tie, the host's
    // invitation is refused with "not_authorized".
    explicit Party(ServerSettings settings = {}) : Direct(std::move(settings))
    {
        host.befriend(anna);
        host.befriend(bert);
        room = open_room(host);
    }

    // Joins the new match at once, because an inviter outside the room gets "not_in_lobby". It
    // leaves `room` as it is, so the caller decides which room is current.
    std::string open_room(Client& client)
    {
        const std::string id = text_in(client.call("rpc_create_private_match", {{"size", 3}}), "matchId");
        client.join(id);
        return id;
    }
    /// Returns the reason for the refusal, or "" after success. Then, `invitation` is the new invitation.
    std::string invite(Client& from, const std::string& to, const std::string& match_id, const char* source = "NORMAL")
    {
        const Json reply =
            from.call("rpc_create_game_invitation", {{"receiver_id", to}, {"match_id", match_id}, {"source", source}});
        // The id is kept even after a refusal: "invited_by_receiver" comes with the id of the
        // other player's invitation, which can then be accepted.
        invitation = {{"invitation_id", text_in(reply, "invitation_id")}};
        return text_in(reply, "error");
    }
    std::string accept(Client& client)
    {
        const Json reply = client.call("rpc_accept_game_invitation", invitation);
        return bool_in(reply, "ok") ? text_in(reply, "match_id") : text_in(reply, "error");
    }
    static Json open_to(Client& client)
    {
        return list_in(client.call("rpc_get_pending_game_invitations"), "invitations");
    }
    /// Returns the code of the client's last notification, and the id of its sender.
    static std::pair<int, std::string> news(Client& client)
    {
        // Taking the event out means that a second call without a new notification returns {0,
        // ""}. Tests use this to show that nothing more was sent.
        const Json body = dictionary_in(std::exchange(client.event, nullptr), "body");
        return {int32_in(body, "code"), text_in(dictionary_in(body, "content"), "actorId")};
    }

    // The clients come after the base `Direct`, so they are destroyed before the back end they
    // talk to. The restart test repeats these device names to get the same accounts.
    Client host{*this, "the device of the host"};
    Client anna{*this, "the device of Anna, a friend"};
    Client bert{*this, "the device of Bert, a friend"};
    std::string room;
    Json invitation;
};

using News = std::pair<int, std::string>;

}

TEST(Invitations, ReachFriendsAndRecentOpponents)
{
    Party party;
    Client stranger(party, "the device of a stranger");
    EXPECT_EQ(party.invite(party.host, party.host.user_id, party.room), "cannot_invite_self");
    EXPECT_EQ(party.invite(party.host, stranger.user_id, party.room), "target_account_required");
    EXPECT_EQ(party.invite(stranger, party.host.user_id, party.room), "account_required");
    stranger.open_accounts();
    EXPECT_EQ(party.invite(party.host, stranger.user_id, party.room), "not_authorized");
    EXPECT_EQ(party.invite(party.anna, party.host.user_id, party.room), "not_in_lobby");
    EXPECT_EQ(party.invite(party.host, party.anna.user_id, "nowhere"), "game_closed");

    // A start with two of three seats taken closes the room to invitations, and also makes the
    // stranger a recent opponent, who can be invited to the next room without being a friend.
    ASSERT_EQ(stranger.join(party.room), "");
    party.host.wish(MatchOp::INTENT_START_NOW);
    EXPECT_EQ(party.invite(party.host, party.anna.user_id, party.room), "game_started");
    party.room = party.open_room(party.host);
    EXPECT_EQ(party.invite(party.host, stranger.user_id, party.room), "");
    // Eight days are one more than the limit of a week. The room is opened after the jump, so it
    // is as new as in the successful call above.
    party.back_end.step(8 * 24 * 3600);
    party.room = party.open_room(party.host);
    EXPECT_EQ(party.invite(party.host, stranger.user_id, party.room), "not_authorized")
        << "the match together was more than a week ago";
}

TEST(Invitations, AreValidAsLongAsTheRoomCanBeJoined)
{
    Party party;
    Client &host = party.host, &anna = party.anna, &bert = party.bert;
    ASSERT_EQ(party.invite(host, anna.user_id, party.room), "");
    // The event has to be read before `news`, which clears it. An id that begins with "3fa9" gives
    // "Joueur 3FA9".
    EXPECT_EQ(text_in(dictionary_in(anna.event, "body"), "subject"),
        "Joueur " + upper(host.user_id.substr(0, 4)) + " t'invite à jouer")
        << "the host has no name yet";
    EXPECT_EQ(party.news(anna), News(5, host.user_id));
    const Json first = party.invitation;
    ASSERT_EQ(party.invite(host, anna.user_id, party.room), "");
    EXPECT_EQ(party.invitation, first) << "the existing invitation is used again";
    const Json invitation = party.open_to(anna)[0];
    EXPECT_TRUE(bool_in(invitation, "joinable"));
    EXPECT_EQ(int32_in(invitation, "playerCount"), 1);
    EXPECT_EQ(int32_in(invitation, "maxPlayers"), 3);

    EXPECT_EQ(party.accept(bert), "not_found") << "the invitation is for another player";
    EXPECT_EQ(party.accept(anna), party.room);
    EXPECT_EQ(party.news(host), News(12, anna.user_id));
    // Accepting again gives the same answer without a second notification. The previous check
    // already took the host's event, so {0, ""} below proves it.
    EXPECT_EQ(party.accept(anna), party.room) << "the reply may have been lost";
    EXPECT_EQ(party.news(host), News(0, "")) << "the host is notified once";
    EXPECT_EQ(anna.join(party.room), "");
    EXPECT_TRUE(party.open_to(anna).empty());
    anna.call("leave_match", {{"match_id", party.room}});
    EXPECT_EQ(party.open_to(anna).size(), 1u) << "the player may have left by mistake";

    ASSERT_EQ(party.invite(host, bert.user_id, party.room), "");
    EXPECT_TRUE(bool_in(bert.call("rpc_decline_game_invitation", party.invitation), "ok"));
    EXPECT_EQ(party.news(host), News(13, bert.user_id));
    EXPECT_EQ(party.accept(bert), "already_resolved");
    EXPECT_TRUE(party.open_to(bert).empty());

    // A declined or cancelled invitation does not count as existing, so the same host can invite
    // Bert to the same room again.
    ASSERT_EQ(party.invite(host, bert.user_id, party.room), "");
    EXPECT_TRUE(bool_in(host.call("rpc_cancel_game_invitation", party.invitation), "ok"));
    EXPECT_EQ(party.news(bert), News(14, host.user_id));
    EXPECT_EQ(party.accept(bert), "already_resolved");

    ASSERT_EQ(party.invite(host, bert.user_id, party.room), "");
    const Json last = party.invitation;
    // Only the invitation runs out here, not the room: the next call invites Bert to it
    // successfully.
    party.back_end.step(601);
    EXPECT_EQ(party.accept(bert), "expired");
    EXPECT_TRUE(party.open_to(bert).empty());

    ASSERT_EQ(party.invite(host, bert.user_id, party.room), "");
    // A lost connection leaves the room joinable at first. After 201 seconds in total the room is
    // gone; the invitation is younger than the 601 seconds above, and the reason is "game_closed"
    // rather than "expired".
    party.back_end.lines.close(*host.line);
    party.back_end.step(1);
    EXPECT_TRUE(bool_in(party.open_to(bert)[0], "joinable")) << "the host may still reconnect";
    party.back_end.step(200);
    EXPECT_EQ(party.accept(bert), "game_closed");
    EXPECT_TRUE(party.open_to(bert).empty());
}

TEST(Invitations, EndWhenOneBlocksTheOther)
{
    Party party;
    Client &host = party.host, &anna = party.anna, &bert = party.bert;
    ASSERT_EQ(party.invite(host, anna.user_id, party.room), "");
    const Json of_anna = party.invitation;
    ASSERT_EQ(party.invite(host, bert.user_id, party.room), "");
    host.call("block_friends", {{"ids", {anna.user_id}}});
    bert.call("block_friends", {{"ids", {host.user_id}}});
    for (Client* invited : {&anna, &bert})
        EXPECT_TRUE(party.open_to(*invited).empty());
    EXPECT_EQ(party.accept(bert), "expired");
    party.invitation = of_anna;
    EXPECT_EQ(party.accept(anna), "expired");

    // Another player in that room can still invite Bert.
    Client cleo(party, "the device of Cleo, a friend of Bert");
    // The block concerns two players, not the room: Bert can be invited there by Cleo although he
    // has blocked its host.
    cleo.befriend(bert);
    ASSERT_EQ(cleo.join(party.room), "");
    EXPECT_EQ(party.invite(cleo, bert.user_id, party.room), "");
    EXPECT_EQ(party.open_to(bert).size(), 1u);
}

TEST(Invitations, LetTheHostReadmitARemovedPlayer)
{
    Party party;
    Client &host = party.host, &anna = party.anna, &bert = party.bert;
    // Friendship rules out "not_authorized", so Anna's refusal below comes from the removal.
    anna.befriend(bert);
    for (Client* guest : {&anna, &bert})
        ASSERT_EQ(guest->join(party.room), "");
    host.wish(MatchOp::INTENT_LOBBY_KICK, {{"userId", bert.user_id}});
    EXPECT_EQ(party.invite(anna, bert.user_id, party.room), "game_closed")
        << "only the host can let a removed player return";
    EXPECT_EQ(bert.join(party.room), "kicked");
    EXPECT_EQ(party.invite(host, bert.user_id, party.room), "");
    EXPECT_EQ(party.accept(bert), party.room);
    EXPECT_EQ(bert.join(party.room), "");
}

TEST(Invitations, TwoRematchesBecomeOne)
{
    Party party;
    Client &host = party.host, &anna = party.anna;
    const std::string other_room = party.open_room(anna);
    ASSERT_EQ(party.invite(host, anna.user_id, party.room, "REMATCH"), "");
    const Json first = party.invitation;
    // Both players open a room and invite the other. The second request is refused and points to
    // the first invitation, so accepting that one leads both to one room.
    EXPECT_EQ(party.invite(anna, host.user_id, other_room, "REMATCH"), "invited_by_receiver");
    EXPECT_EQ(party.invitation, first);
    EXPECT_EQ(party.accept(anna), party.room);
}

TEST(Invitations, SurviveARestartOfTheBackEnd)
{
    const FreshUserFolder folder;
    const ServerSettings settings{.folder = user_folder().path_of("")};
    std::string room;
    Json to_anna, to_bert, to_cleo;
    {
        // The scope ends the first back end before another one opens the same folder.
        Party party(settings);
        room = party.room;
        Client cleo(party, "the device of Cleo, a friend");
        cleo.befriend(party.host);
        ASSERT_EQ(party.invite(party.host, cleo.user_id, room), "");
        to_cleo = party.invitation;
        // Cleo accepts and then declines. After the restart the later answer has to count: a
        // stored acceptance alone would return the room again.
        EXPECT_EQ(party.accept(cleo), room);
        cleo.call("rpc_decline_game_invitation", to_cleo);
        ASSERT_EQ(party.invite(party.host, party.anna.user_id, room), "");
        to_anna = party.invitation;
        ASSERT_EQ(party.invite(party.host, party.bert.user_id, room), "");
        to_bert = party.invitation;
        party.bert.call("rpc_decline_game_invitation", to_bert);
    }
    Direct again(settings);
    Client host(again, "the device of the host"), anna(again, "the device of Anna, a friend"),
        bert(again, "the device of Bert, a friend"), cleo(again, "the device of Cleo, a friend");
    ASSERT_EQ(host.join(room), "");
    const Json sent = host.call("rpc_create_game_invitation", {{"receiver_id", anna.user_id}, {"match_id", room}});
    EXPECT_TRUE(bool_in(sent, "duplicate"));
    EXPECT_EQ(text_in(anna.call("rpc_accept_game_invitation", to_anna), "match_id"), room);
    EXPECT_EQ(anna.join(room), "");
    EXPECT_EQ(text_in(bert.call("rpc_accept_game_invitation", to_bert), "error"), "already_resolved");
    EXPECT_EQ(text_in(cleo.call("rpc_accept_game_invitation", to_cleo), "error"), "already_resolved");
}
