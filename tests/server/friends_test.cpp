/*
 * Checks friendships, blocks, privacy settings, spectating and player search by sending calls from
 * several clients to one back end in the same process. Circle supplies the players, and its
 * helpers reduce an answer to the part that a test compares: the refusal, the relation in the
 * friends list, the names found or the body of an event. An event stays in its client until a test
 * sets it to null, so a test must do that before it expects silence or a new event. Time is moved
 * with step() instead of waiting.
 */
#include "server/friends/privacy.h"
#include "tests/server/client.h"
#include <deque>

namespace {

/// Three players with accounts, and a guest.
struct Circle : Direct {
    // The clients are members with initializers, so they exist before this body runs. The guest is
    // left out on purpose: without open_accounts() he is refused with "account_required", which a
    // later test relies on.
    Circle()
    {
        const std::pair<Client*, const char*> names[] = {{&zoe, "Zoé"}, {&max, "Max"}, {&ines, "Inès"}};
        for (const auto& [client, name] : names) {
            client->open_accounts();
            client->call("update_account", {{"display_name", name}});
        }
    }
    /// Returns the message of the refusal, or "" after success.
    static std::string ask(Client& client, const char* call, const std::string& id)
    {
        return text_in(client.call(call, {{"ids", {id}}}), "message");
    }
    /// Returns the relation to the other player, as the game receives it.
    static int relation(Client& client, const Client& other)
    {
        // The answer is kept in a variable because a temporary inside the range of a for loop may
        // end before the body runs. An entry without a state counts as 99, so it can't be mistaken
        // for -1, which means that the list has no entry for the player.
        const Json answer = client.call("list_friends");
        for (const Json& entry : list_in(answer, "friends"))
            if (text_in(dictionary_in(entry, "user"), "id") == other.user_id)
                return int32_in(entry, "state", 99);
        return -1;
    }
    static std::vector<std::string> found(Client& client, const std::string& query)
    {
        std::vector<std::string> names;
        const Json answer = client.call("rpc_search_players", {{"query", query}});
        for (const Json& entry : list_in(answer, "results"))
            names.push_back(text_in(entry, "displayName"));
        return names;
    }
    // Reads the body without clearing the event, so several checks can look at the same one.
    static Json told(const Client& client) { return dictionary_in(client.event, "body"); }

    Client zoe{*this, "the device of Zoe"};
    Client max{*this, "the device of Max"};
    Client ines{*this, "the device of Ines"};
    Client guest{*this, "the device of a guest"};
};

using Names = std::vector<std::string>;

}

TEST(Friends, AreRequestedAcceptedAndRemoved)
{
    Circle c;
    EXPECT_EQ(c.ask(c.zoe, "add_friends", c.max.user_id), "");
    EXPECT_EQ(int32_in(c.told(c.max), "code"), 1);
    EXPECT_EQ(text_in(dictionary_in(c.told(c.max), "content"), "fromUserId"), c.zoe.user_id);
    // One request looks different from its two ends: the sender's list says ASKED, the receiver's
    // list says ASKS.
    EXPECT_EQ(c.relation(c.zoe, c.max), Friends::ASKED);
    EXPECT_EQ(c.relation(c.max, c.zoe), Friends::ASKS);

    c.max.event = nullptr;
    EXPECT_EQ(c.ask(c.zoe, "add_friends", c.max.user_id), "");
    EXPECT_TRUE(c.max.event.is_null()) << "a repeated request doesn't notify the other player again";

    // There is no separate call for accepting. Since Zoe already asks Max, his add_friends
    // completes the friendship, and she is sent code 2 instead of the code 1 that announces a new
    // request.
    EXPECT_EQ(c.ask(c.max, "add_friends", c.zoe.user_id), "");
    EXPECT_EQ(int32_in(c.told(c.zoe), "code"), 2);
    EXPECT_EQ(text_in(c.told(c.zoe), "sender_id"), c.max.user_id);
    EXPECT_EQ(c.relation(c.zoe, c.max), Friends::FRIEND);

    // One side is enough to end a friendship. Max does it here, although Zoe began it, and the
    // entry disappears from both lists.
    EXPECT_EQ(c.ask(c.max, "delete_friends", c.zoe.user_id), "");
    EXPECT_EQ(c.relation(c.zoe, c.max), -1);
    EXPECT_EQ(c.relation(c.max, c.zoe), -1);
}

TEST(Friends, RequestsAreLimitedButAcceptingIsNot)
{
    Circle c;
    // A deque doesn't move its elements when it grows at the end, so the clients keep their
    // addresses and needn't be movable.
    std::deque<Client> fans;
    std::vector<std::string> ids;
    for (int i = 0; i < 25; i++) {
        Client& fan = fans.emplace_back(c, fmt::format("the device of fan {}", i));
        fan.open_accounts();
        ids.push_back(fan.user_id);
        EXPECT_EQ(c.ask(fan, "add_friends", c.zoe.user_id), "");
        EXPECT_EQ(c.ask(c.zoe, "add_friends", fan.user_id), "") << i;
    }
    // All IDs go into a single call. The 25 fans are more than MOST_REQUESTS, so waiting wouldn't
    // help, and the answer is "invalid_ids" instead of "rate_limited".
    const auto ask_all = [&] { return text_in(c.max.call("add_friends", {{"ids", ids}}), "message"); };
    EXPECT_EQ(ask_all(), "invalid_ids") << "this will never be possible";
    // The guest can't be befriended, so he spoils the whole list. After he is removed, exactly
    // MOST_REQUESTS IDs pass in one call, which would fail if the refusals had used up part of the
    // allowance. The request to Ines is then one too many.
    ids.resize(Friends::MOST_REQUESTS);
    ids.push_back(c.guest.user_id);
    EXPECT_EQ(ask_all(), "not_allowed");
    ids.pop_back();
    EXPECT_EQ(ask_all(), "") << "refused calls don't count";
    EXPECT_EQ(c.ask(c.max, "add_friends", c.ines.user_id), "rate_limited");
}

TEST(Friends, ARepeatedRequestIsAnnouncedOnceADay)
{
    Circle c;
    int announcements = 0;
    const auto requests = [&] { return list_in(c.max.call("list_notifications"), "notifications").size(); };
    const auto ask = [&] {
        c.max.event = nullptr;
        EXPECT_EQ(c.ask(c.zoe, "add_friends", c.max.user_id), "");
        // The comparison adds 1 if Max received a notification and 0 if his event is still null.
        announcements += text_in(c.max.event, "event") == "notification";
        EXPECT_EQ(requests(), 1u) << "Max still finds the request in his list";
    };
    // In rounds 0, 2 and 4 Max turns the request down, in rounds 1 and 3 Zoe withdraws it. Both
    // ways empty his list, yet of the five requests just the first is announced.
    for (int i = 0; i < 5; i++) {
        ask();
        EXPECT_EQ(c.ask(i % 2 ? c.zoe : c.max, "delete_friends", (i % 2 ? c.max : c.zoe).user_id), "");
        EXPECT_EQ(requests(), 0u);
    }
    EXPECT_EQ(announcements, 1);
    c.back_end.clock.set_unix_milliseconds(0); // the machine's clock is set back
    // The wall clock now shows a time long before the first announcement. Comparing the two dates
    // would hold back the next announcement for years, so the day has to be measured as elapsed
    // time.
    c.back_end.step(24 * 3600);
    ask();
    EXPECT_EQ(announcements, 2);
    EXPECT_EQ(c.ask(c.max, "block_friends", c.zoe.user_id), "");
    EXPECT_EQ(requests(), 0u);
}

TEST(Friends, BlockedPlayersCannotSendRequests)
{
    Circle c;
    // Presence is sent to friends, so the friendship has to exist before Max follows Zoe.
    // Otherwise there would be nothing to end when she blocks him.
    c.zoe.befriend(c.max);
    c.max.call("follow_users", {{"ids", {c.zoe.user_id, c.zoe.user_id}}});
    EXPECT_EQ(c.ask(c.zoe, "block_friends", c.max.user_id), "");
    EXPECT_EQ(list_in(c.told(c.max), "leaves"), Json({c.zoe.user_id})) << "Max is told that Zoe is offline";
    EXPECT_EQ(std::ranges::count(c.max.order, "status_presence"), 1) << "once, though he follows her twice";
    EXPECT_EQ(c.relation(c.zoe, c.max), Friends::BLOCKED);
    EXPECT_EQ(c.relation(c.max, c.zoe), -1);

    // Max gets no hint that he was blocked, and can't remove the block.
    const std::string refusal = c.ask(c.max, "add_friends", "nobody");
    // The refusal for an ID that doesn't exist is the yardstick: the answer about Zoe must be
    // equal to it, before and after Max tries to delete the block.
    EXPECT_EQ(c.ask(c.max, "add_friends", c.zoe.user_id), refusal);
    EXPECT_EQ(c.ask(c.max, "delete_friends", c.zoe.user_id), "");
    EXPECT_EQ(c.ask(c.max, "add_friends", c.zoe.user_id), refusal);
    EXPECT_EQ(c.found(c.max, "zoe"), Names());
    // Ines shows that the query itself works, so the empty result for Max comes from the block.
    EXPECT_EQ(c.found(c.ines, "zoe"), Names{"Zoé"});
    EXPECT_EQ(c.max.call("follow_users", {{"ids", {c.zoe.user_id}}}), Json({{"online", Json::array()}}));
    c.max.event = nullptr;
    // Closing Zoe's line would tell a follower that she left. Max's event stays null, because
    // following her had no effect after the block.
    c.back_end.lines.close(*c.zoe.line);
    EXPECT_TRUE(c.max.event.is_null());
}

TEST(Friends, CanBeWatchedOnlyIfAllPlayersAllowIt)
{
    Circle c;
    c.max.befriend(c.zoe);
    c.max.befriend(c.ines);
    const std::string id = text_in(c.max.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId");
    c.max.join(id);
    c.ines.join(id);
    c.back_end.step(11);
    const auto watch = [&](const Client& player) { return c.zoe.join(id, {{"spectate_of", player.user_id}}); };
    // Zoe and Ines are both friends of Max but not of each other. The player named in
    // "spectate_of" must be a friend of the spectator; the others in the match merely mustn't
    // refuse spectators. That's why watching Max works as soon as Ines chooses FRIENDS.
    EXPECT_EQ(watch(c.ines), "spectate_not_friends");
    c.ines.call("rpc_set_privacy_settings", {{"spectators", "NOBODY"}});
    EXPECT_EQ(watch(c.max), "spectate_declined") << "Ines is in that match, too";
    c.ines.call("rpc_set_privacy_settings", {{"spectators", "FRIENDS"}});
    EXPECT_EQ(watch(c.max), "");
    // A block also ends spectating that has already begun. Zoe is cut off, while the connection of
    // Max, whom she was watching, stays open.
    EXPECT_EQ(c.ask(c.ines, "block_friends", c.zoe.user_id), "");
    EXPECT_TRUE(c.zoe.is_closed);
    EXPECT_FALSE(c.max.is_closed);
}

TEST(Friends, FollowThePrivacySettings)
{
    Circle c;
    const auto& privacy = c.back_end.part<Privacy>();
    c.zoe.befriend(c.max);
    const auto set = [&](const Json& change) { return c.zoe.call("rpc_set_privacy_settings", change); };
    // One entry for each player, and whether they have just played with Zoe
    const auto allows = [&](const char* question) {
        return std::array{privacy.allows(c.zoe.user_id, question, c.max.user_id),
            privacy.allows(c.zoe.user_id, question, c.ines.user_id, true),
            privacy.allows(c.zoe.user_id, question, c.ines.user_id)};
    };
    using Allowed = std::array<bool, 3>;
    // These are the defaults, as nothing has been set yet: game invitations from friends and
    // recent opponents, group invitations from friends alone, statistics for all three.
    EXPECT_EQ(allows("gameInvites"), (Allowed{true, true, false}));
    EXPECT_EQ(allows("groupInvites"), (Allowed{true, false, false}));
    EXPECT_EQ(allows("stats"), (Allowed{true, true, true}));
    EXPECT_EQ(text_in(set({{"gameInvites", "FRIENDS"}}), "field"), "gameInvites");
    EXPECT_EQ(allows("gameInvites"), (Allowed{true, false, false}));
    EXPECT_EQ(text_in(set({{"gameInvites", "EVERYONE"}}), "error"), "invalid_value");
    set({{"gameInvites", "NOBODY"}});
    EXPECT_EQ(allows("gameInvites"), Allowed());

    // Two settings change in one call, and the answer lists the untouched ones as well:
    // "spectators" still has its default.
    const Json settings = dictionary_in(set({{"searchable", false}, {"friendRequests", "NOBODY"}}), "settings");
    EXPECT_FALSE(bool_in(settings, "searchable", true));
    EXPECT_EQ(text_in(settings, "spectators"), "FRIENDS");
    EXPECT_EQ(c.found(c.max, "zo"), Names());
    EXPECT_EQ(c.ask(c.ines, "add_friends", c.zoe.user_id), "not_allowed");
    EXPECT_EQ(c.ask(c.zoe, "add_friends", c.ines.user_id), "") << "Zoe can still send requests herself";
    EXPECT_EQ(c.ask(c.ines, "add_friends", c.zoe.user_id), "") << "the other player can accept her request";
}

TEST(Friends, OnlyPublicVictoriesAreAnnounced)
{
    Circle c;
    // Plays a private match in which Max leaves first, so that Zoe wins. Both have left at the
    // end, so win() can be called again.
    const auto win = [&] {
        const std::string room = text_in(c.zoe.call("rpc_create_private_match", {{"size", 2}}), "matchId");
        c.zoe.join(room);
        c.max.join(room);
        c.back_end.step(10);
        c.zoe.wish(MatchOp::INTENT_START_NOW);
        c.back_end.step(10);
        c.max.call("leave_match", {{"match_id", room}});
        c.zoe.call("leave_match", {{"match_id", room}});
    };
    const auto is_announced = [&] { return c.ines.call("rpc_live_stats").dump().find("Zoé") != std::string::npos; };
    win();
    EXPECT_TRUE(is_announced());
    auto& accounts = c.back_end.part<Accounts>();
    // Past victories are judged when the statistics are requested. The name vanishes with the
    // renaming and returns with it, and the later privacy setting hides the earlier victory as
    // well as the next.
    accounts.rename(c.zoe.user_id, "Joueur 3F9C");
    EXPECT_FALSE(is_announced()) << "the operator may have removed the name";
    accounts.rename(c.zoe.user_id, "Zoé");
    EXPECT_TRUE(is_announced());
    c.zoe.call("rpc_set_privacy_settings", {{"stats", "FRIENDS"}});
    EXPECT_FALSE(is_announced());
    win();
    EXPECT_FALSE(is_announced());
}

TEST(Friends, AreFoundByTheStartOfTheirNames)
{
    Circle c;
    c.zoe.call("update_account", {{"display_name", "Élodie"}});
    EXPECT_EQ(c.found(c.max, "elo"), Names{"Élodie"});
    EXPECT_EQ(c.found(c.max, " ÉL "), Names{"Élodie"});
    const std::string username = c.back_end.part<Accounts>().find(c.ines.user_id)->username;
    EXPECT_EQ(c.found(c.max, username), Names{"Inès"});
    // These find nothing for different reasons: "" and "e" are too short, "zoe" is a former name,
    // "lodie" isn't the start of a name, and "max" is the searcher himself. The last two could
    // match everything if they were pasted into an SQL pattern or statement.
    for (const char* query : {"", "e", "zoe", "lodie", "max", "joueur", "%", "' OR 1=1 --"})
        EXPECT_EQ(c.found(c.max, query), Names()) << query;
}

TEST(Friends, InvalidRequestsAreRefused)
{
    Circle c;
    for (const std::string& id : {c.max.user_id, c.guest.user_id, std::string("nobody")})
        EXPECT_EQ(c.ask(c.max, "add_friends", id), "not_allowed");
    EXPECT_EQ(c.ask(c.max, "block_friends", "nobody"), "not_found");
    for (const char* call : {"list_friends", "add_friends", "block_friends"})
        EXPECT_EQ(c.ask(c.guest, call, c.zoe.user_id), "account_required");
    // A request for several players succeeds for all or for none.
    EXPECT_EQ(text_in(c.max.call("add_friends", {{"ids", {c.zoe.user_id, "nobody"}}}), "message"), "not_allowed");
    // Zoe comes first in the list and could have been asked, but the unknown ID after her undoes
    // the whole call: no relation, no event.
    EXPECT_EQ(c.relation(c.zoe, c.max), -1);
    EXPECT_TRUE(c.zoe.event.is_null());
    // The request has not been accepted yet, so no presence is sent.
    c.ask(c.max, "add_friends", c.zoe.user_id);
    EXPECT_EQ(c.max.call("follow_users", {{"ids", {c.zoe.user_id}}}), Json({{"online", Json::array()}}));
    EXPECT_TRUE(list_in(c.max.call("rpc_get_friends_presence"), "results").empty());

    const auto report = [&](const char* call, const std::string& id, const char* reason) {
        return text_in(c.max.call(call, {{"user_id", id}, {"reason", reason}}), "error");
    };
    EXPECT_EQ(report("rpc_report_player", c.zoe.user_id, "SPAM"), "");
    EXPECT_EQ(report("rpc_report_player", c.zoe.user_id, "BORING"), "invalid_payload");
    EXPECT_EQ(report("rpc_report_player", "nobody", "SPAM"), "invalid_payload");
    EXPECT_EQ(report("rpc_report_message", c.zoe.user_id, "SPAM"), "invalid_payload");
    // One of the four reports was valid. The refused ones must leave no row behind.
    EXPECT_EQ(c.back_end.database.first<int>("SELECT COUNT(*) FROM reports"), 1);
    std::string last;
    for (int i = 0; i < 20; i++)
        last = report("rpc_report_player", c.zoe.user_id, "SPAM");
    EXPECT_EQ(last, "rate_limited");
}
