/*
 * Checks how modules take part in a match: they add to the lobby and start messages, handle
 * messages of their own, decide who may join and act when the match ends. One module works and the
 * other fails in its hooks, and both are registered for a table of three clients. The tests thus
 * show that a failure neither stops the match nor leaves traces of the failed call. The last test
 * uses no module and checks that a blocked player can't find or recognise the host's matches.
 */
#include "server/matches/matches.h"
#include "server/notifications/notifications.h"
#include "tests/server/client.h"

namespace {

// Messages that only these test modules know.
constexpr auto UPROAR = MatchOp(97), CHEER = MatchOp(98), MISHAP = MatchOp(99);

/// A module that adds something to every match: hats in the lobby, a cheer, and a prize at the end.
struct Prizes final : MatchExtra {
    // The table is created before the module is registered, so that `ended` can rely on it. With
    // `user_id` as the primary key, paying the same player twice would be a database error.
    explicit Prizes(BackEnd& back_end) : back_end(back_end)
    {
        back_end.database.lay_out("test_prizes", {R"(
            CREATE TABLE test_prizes (
                user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
                coins BIGINT);)"});
        back_end.provide<MatchExtra>(*this);
    }
    bool has_event(const std::string& event_id) override { return event_id == "fair"; }
    // An empty text lets the player in. `unwelcome_id` is empty at first, so nobody is refused
    // until a test sets it.
    std::string why_not(const MatchFacts&, const std::string& user_id) override
    {
        return user_id == unwelcome_id ? "suspended" : "";
    }
    void describe_lobby(const MatchFacts& match, Json& lobby_state) override
    {
        for (const auto& player : match.players)
            lobby_state["skins"][player.user_id] = "hat";
    }
    void describe_start(const MatchFacts& match, Json& match_start) override
    {
        for (const auto& player : match.players)
            match_start["equippedSkins"][std::to_string(player.seat)] = "hat";
    }
    // The facts are copied, as the tests read them after the call has returned.
    void begins(const MatchFacts& match) override { began = match; }
    // There are three kinds of answer: no value means that the message isn't for this module, an
    // empty text accepts it, and another text is the reason for refusing it. Returning "" instead
    // of {} for an unknown message would claim it.
    std::optional<std::string> take(
        MatchAudience& audience, const MatchFacts&, const std::string& user_id, MatchOp op, const Json& data) override
    {
        if (op != CHEER)
            return {};
        // Everybody is told before the answer is known, so that "boo" shows whether a refusal also
        // takes back what was already sent.
        audience.tell_all(MatchOp::REACTION_PLAYED, {{"id", text_in(data, "id")}, {"by", user_id}});
        return text_in(data, "id") == "boo" ? "reaction_not_owned" : "";
    }
    // The first player in the list is the winner here, and gets both the prize and the
    // notification. The order of the two messages is checked later.
    void ended(const MatchFacts& match) override
    {
        result = match;
        back_end.database.run("INSERT INTO test_prizes (user_id, coins) VALUES ($1, 50)", match.players[0].user_id);
        back_end.part<Notifications>().send(
            match.players[0].user_id, {.code = NotificationCode::ECONOMY_UPDATED, .subject = "50"});
    }
    // The -1 keeps a query without a result from looking like "nobody was paid".
    int paid() const { return back_end.database.first<int>("SELECT COUNT(*) FROM test_prizes").value_or(-1); }

    BackEnd& back_end;
    std::string unwelcome_id;
    MatchFacts began, result;
};

/// A module that fails in every function, with a database error or an exception.
struct Mishaps final : MatchExtra {
    explicit Mishaps(BackEnd& back_end) : back_end(back_end) { back_end.provide<MatchExtra>(*this); }
    // The listener is told first and the error follows, as no test creates the table `nowhere`. If
    // the message arrived all the same, the effects of a failed call would not have been dropped.
    void fail() const
    {
        back_end.lines.tell(listener_id, "mishap", {});
        back_end.database.run("INSERT INTO nowhere (x) VALUES (1)");
    }
    void describe_lobby(const MatchFacts&, Json& lobby_state) override
    {
        // This replaces a field that the match fills itself, so a test can see whether the change
        // survives the failure.
        lobby_state["seats"] = "spoilt";
        fail();
    }
    std::string why_not(const MatchFacts&, const std::string&) override
    {
        fail();
        return "";
    }
    void begins(const MatchFacts&) override { fail(); }
    std::optional<std::string> take(
        MatchAudience& audience, const MatchFacts&, const std::string&, MatchOp op, const Json&) override
    {
        // The line is closed while the message of another player is still being handled, and the
        // refusal comes only after that.
        if (op == UPROAR) { // disconnects the listener
            back_end.lines.close_all([&](const Line& line) { return line.asker.user_id == listener_id; }, "");
            return "uproar_not_allowed";
        }
        if (op != MISHAP)
            return {};
        // As with "boo" above, something is sent before the failure, and it must not arrive.
        audience.tell_all(MatchOp::PROVOCATION_PLAYED, {});
        fail();
        return "";
    }
    void ended(const MatchFacts&) override { fail(); }

    BackEnd& back_end;
    std::string listener_id;
};

// The order of the members matters: both modules are registered before the clients exist, and the
// failing one comes first, so its errors happen before the working one is called. The
// constructor's body runs last and can use all of them. The room has four seats for three clients,
// so it isn't full.
struct Table : Direct {
    Table()
    {
        mishaps.listener_id = host.user_id;
        const std::string id = text_in(host.call("rpc_create_private_match", {{"size", 4}}), "matchId");
        // Each join succeeds although `why_not` fails in one module, so a failure there doesn't
        // count as a refusal.
        for (Client* client : {&host, &guest, &third})
            EXPECT_EQ(client->join(id), "");
    }
    Mishaps mishaps{back_end}; // called before `prizes`
    Prizes prizes{back_end};
    Client host{*this, "the device of the host"}, guest{*this, "the device of the guest"},
        third{*this, "the device of a third one"};
};

// Takes the waiting refusal of this client, or returns an empty text if there is none.
std::string reason(Client& client)
{
    return text_in(client.heard(MatchOp::REJECT), "reason");
}

}

TEST(MatchExtra, AddsDataToLobbyAndStart)
{
    Table table;
    const Json lobby = table.third.heard(MatchOp::LOBBY_STATE);
    EXPECT_EQ(text_in(dictionary_in(lobby, "skins"), table.host.user_id), "hat");
    EXPECT_TRUE(lobby["clubs"].is_object()) << "the game expects this field";
    EXPECT_EQ(dictionary_in(lobby, "seats").size(), 3u) << "changes of a module that fails are dropped";

    table.guest.wish(CHEER, {{"id", "bravo"}});
    EXPECT_EQ(text_in(table.host.heard(MatchOp::REACTION_PLAYED), "by"), table.guest.user_id)
        << "messages of modules also work in the lobby";
    table.guest.wish(CHEER, {{"id", "boo"}});
    EXPECT_EQ(reason(table.guest), "reaction_not_owned");
    EXPECT_TRUE(table.host.heard(MatchOp::REACTION_PLAYED).is_null()) << "the effects of a refused message are dropped";
    // The module neither accepts nor refuses this message but fails, which its sender sees as a
    // general error.
    table.guest.wish(MISHAP);
    EXPECT_EQ(reason(table.guest), "server_error");
    EXPECT_TRUE(table.host.heard(MatchOp::PROVOCATION_PLAYED).is_null());
    table.guest.wish(MatchOp::INTENT_RUNNER_MINE);
    EXPECT_EQ(reason(table.guest), "not_started") << "no module handles this message in the lobby";

    table.host.wish(MatchOp::INTENT_START_NOW);
    const Json start = table.guest.heard(MatchOp::MATCH_START);
    EXPECT_EQ(dictionary_in(start, "equippedSkins").size(), 3u);
    EXPECT_TRUE(start["equippedYards"].is_object());
    EXPECT_EQ(table.prizes.began.players[1].user_id, table.guest.user_id);
    // The same message got "not_started" in the lobby. The different reason shows that it now
    // reaches the running match.
    table.guest.wish(MatchOp::INTENT_RUNNER_MINE);
    EXPECT_EQ(reason(table.guest), "runner_closed");
}

TEST(MatchExtra, ARefusalReachesItsSenderEvenIfAnotherPlayerLeaves)
{
    Table table;
    table.guest.wish(UPROAR);
    EXPECT_TRUE(table.host.is_closed);
    EXPECT_EQ(reason(table.guest), "uproar_not_allowed");
    // The third player hasn't asked for anything and must not get the refusal.
    EXPECT_EQ(reason(table.third), "");
}

TEST(MatchExtra, PaysBeforeTheResultIsSent)
{
    Table table;
    table.host.wish(MatchOp::INTENT_START_NOW);
    for (Client* client : {&table.host, &table.guest, &table.third})
        client->wish(MatchOp::INTENT_ROLL); // only succeeds for the player whose turn it is
    table.third.call("leave_match", {{"match_id", table.third.match_id}});
    table.guest.heard(MatchOp::LOBBY_STATE);
    // Two players are still there, so the match goes on and nothing has been paid.
    EXPECT_EQ(table.prizes.paid(), 0);
    table.guest.call("sign_out");
    EXPECT_EQ(table.prizes.paid(), 1);
    // `order` lists what the host received, oldest first. Whatever came before, the notification
    // about the prize must be the last entry but one. The subtraction needs at least two entries.
    const std::vector<std::string> end(table.host.order.end() - 2, table.host.order.end());
    EXPECT_EQ(end, (std::vector<std::string>{"notification", "106"}));
    // The failing module also told the host something when the match ended, but that was dropped
    // with its error.
    EXPECT_EQ(std::ranges::count(table.host.order, "mishap"), 0);

    const auto& players = table.prizes.result.players;
    // The checks below use fixed indexes, so the test stops here if a player is missing.
    ASSERT_EQ(players.size(), 3u);
    EXPECT_GE(players[0].turns + players[1].turns + players[2].turns, 1);
    // The host stayed and is first. The guest left last and is second, and the third client, who
    // left first, is third.
    const Client* in_order[] = {&table.host, &table.guest, &table.third};
    for (int i = 0; i < 3; i++) {
        EXPECT_EQ(players[std::size_t(i)].user_id, in_order[i]->user_id);
        EXPECT_EQ(players[std::size_t(i)].place, i + 1);
        EXPECT_EQ(players[std::size_t(i)].left_because, std::vector({"", "disconnected", "left"})[std::size_t(i)]);
    }
}

TEST(MatchExtra, DecidesWhoCanJoin)
{
    Table table;
    Client late(table, "the device of a late one");
    table.prizes.unwelcome_id = late.user_id;
    // Only searches, without joining. Returns the id of the match found, or the error if the
    // request was refused.
    const auto find = [&](Client& client, const char* event) {
        const Json answer = client.call("rpc_find_or_create_quick_match", {{"size", 2}, {"eventId", event}});
        return text_in(answer, bool_in(answer, "ok") ? "matchId" : "error");
    };
    EXPECT_EQ(find(late, ""), "suspended");
    EXPECT_EQ(late.join(table.host.match_id), "suspended");
    EXPECT_EQ(find(table.guest, "circus"), "event_unavailable");
    const std::string at_the_fair = find(table.guest, "fair");
    EXPECT_NE(find(table.third, ""), at_the_fair);
    // Players who name the same event are sent to the same match, while the search without an
    // event led elsewhere.
    EXPECT_EQ(find(table.host, "fair"), at_the_fair);
    EXPECT_EQ(table.back_end.part<Matches>().find(at_the_fair)->facts().event_id, "fair");
}

TEST(MatchExtra, BlockedPlayersDoNotMeet)
{
    Direct direct;
    Client host(direct, "the device of the host"), pest(direct, "the device of a pest");
    host.open_accounts();
    host.call("block_friends", {{"ids", {pest.user_id}}});
    const Json room = host.call("rpc_create_private_match", {{"size", 3}});
    host.join(text_in(room, "matchId"));
    const Json unknown = pest.call("rpc_join_match_by_code", {{"code", "NOSUCH"}});
    // The whole answers are compared, not only the errors: any difference would tell the blocked
    // player that the room exists.
    EXPECT_EQ(pest.call("rpc_join_match_by_code", {{"code", text_in(room, "code")}}), unknown);
    EXPECT_EQ(pest.join("nowhere"), "match_not_found");
    // A copy is needed, as the next join replaces `answer`.
    const Json answer = pest.answer;
    EXPECT_EQ(pest.join(host.match_id), "match_not_found");
    EXPECT_EQ(pest.answer, answer);

    const auto find = [](Client& client) {
        return client.join(text_in(client.call("rpc_find_or_create_quick_match", {{"size", 4}}), "matchId"));
    };
    EXPECT_EQ(find(host), "");
    EXPECT_EQ(find(pest), "");
    // The match has four seats and only the host in it, so the block alone keeps the two apart.
    EXPECT_NE(host.match_id, pest.match_id);
    Client other(direct, "the device of another one");
    EXPECT_EQ(find(other), "");
    EXPECT_EQ(other.match_id, host.match_id) << "the host is still waiting there";
}
