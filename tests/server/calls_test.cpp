/*
 * Tests how the back end handles calls: what is undone after a failure, which parameters, tokens
 * and frames it refuses, and what it logs. The Shop fixture registers a few small calls, signs in
 * a guest and opens a connection for the same player, so a test can compare the answer, the rows
 * in the database and the messages that reached the ear. Calls go in either through direct.call
 * with a token or through frame() on the connection. Two more tests look at the database's record
 * of uncopied changes and at stored notifications.
 */
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "server/notifications/notifications.h"
#include "tests/server/direct.h"

namespace {

struct Purchase {
    int price = 0;
    std::string item;
    std::vector<std::string> guests;
    // Each line sets a limit that EveryParameterIsChecked relies on: a price from 1 to 100, an
    // item of one to ten characters, and at most two guests.
    void read(Given& given)
    {
        given.number("price", price, 1, 100);
        given.text("item", item, 1, 10);
        given.ids("guests", guests, 2);
    }
};

/// Records everything that is sent on a connection.
struct Ear final : Wire {
    void send(SharedText text) override { heard.push_back(*text); }
    void close(std::string reason) override { end = std::move(reason); }
    void set_patience(double) override { }
    std::vector<std::string> heard;
    // Stays "open" until the back end closes the connection and gives its reason.
    std::string end = "open";
};

/// A back end with the calls of a small shop.
struct Shop : testing::Test {
    Shop()
    {
        direct.back_end.database.lay_out(
            "corner_shop", {"CREATE TABLE corner_sales (item TEXT PRIMARY KEY, price BIGINT NOT NULL)"});
        // The same function is added twice under different rules, so the tests can tell what comes
        // from the rules and what from the function. A refusal of this one must still contain an
        // empty "results" list.
        direct.back_end.calls.add("rpc_corner_buy", _buy, {.feature = "shop", .is_loud = true, .lists = {"results"}});
        direct.back_end.calls.add("corner_buy", _buy, {.who = CallRules::ACCOUNTS});
        // Can't be called without a connection, and has a tighter limit than the rest.
        direct.back_end.calls.add("rare", _rare, {.needs_line = true, .rate = {1, 2}});
        token = direct.sign_in("a text that only this device knows");
        // The line belongs to the player who buys, so the ear hears the "sold" messages of that
        // player's own calls.
        line = direct.back_end.lines.open(*direct.back_end.part<Authenticator>().identify(token), ear);
    }

    /// Sells the item, notifies the player, and only then notices that it is stolen.
    static Reply _buy(Call& call, const Purchase& wish)
    {
        // The item is the primary key, so a second sale of the same item makes the statement fail.
        call.database().run("INSERT INTO corner_sales VALUES ($1, $2)", wish.item, wish.price);
        // Told before the outcome is known, on purpose: the message has to be held back until the
        // call succeeds, and dropped if it is refused.
        call.back_end.lines.tell(call.user_id(), "sold", {{"item", wish.item}});
        if (wish.item == "stolen")
            return refuse("stolen", 409, {{"by", "Léo"}});
        return {{"left", 3}};
    }
    static Reply _rare(Call&) { return {}; }
    // Returns the last message that the frame caused, or null if there was none. The earlier
    // messages are forgotten first, so an old reply can't be taken for a new one.
    Json frame(std::string_view text)
    {
        ear->heard.clear();
        if (line)
            direct.back_end.calls.take_frame(*line, text);
        return ear->heard.empty() ? Json() : *parse_json(ear->heard.back());
    }
    int sales() { return *direct.back_end.database.first<int>("SELECT COUNT(*) FROM corner_sales"); }

    Direct direct{{.calls = {1, 20}}};
    std::string token;
    std::shared_ptr<Ear> ear = std::make_shared<Ear>();
    // Doesn't keep the connection alive, so it becomes empty when the back end drops the line.
    Weak<Line> line;
};

}

TEST_F(Shop, AFailedCallChangesNothing)
{
    EXPECT_EQ(
        direct.call("rpc_corner_buy", {{"price", 5}, {"item", "lamp"}}, token), (Json{{"ok", true}, {"left", 3}}));
    EXPECT_EQ(ear->heard, (std::vector<std::string>{R"({"event":"sold","body":{"item":"lamp"}})"}));
    EXPECT_EQ(direct.call("rpc_corner_buy", {{"price", 5}, {"item", "stolen"}}, token),
        (Json{{"ok", false}, {"error", "STOLEN"}, {"results", Json::array()}, {"by", "Léo"}}));
    // Still one message and one sale: the refusal has undone the inserted row and the message of
    // the stolen item.
    EXPECT_EQ(ear->heard.size(), 1u);
    EXPECT_EQ(sales(), 1);
    // The database refuses to sell the only lamp twice.
    const LogCapture quiet([](LogLevel, const std::string&) { });
    EXPECT_EQ(
        direct.call("rpc_corner_buy", {{"price", 5}, {"item", "lamp"}}, token), (Json{{"message", "server_error"}}));
    EXPECT_EQ(direct.status, 500);
    EXPECT_EQ(ear->heard.size(), 1u);
    EXPECT_EQ(sales(), 1);
}

TEST_F(Shop, ACallCanContinueAfterAFailedPart)
{
    constexpr Reply (*BUY_ALL)(Call&) = [](Call& call) -> Reply {
        Json refusals = Json::array();
        // The parts are independent. The first lamp is sold, "stolen" is refused, the second lamp
        // breaks the primary key, and the rug is sold all the same. That leaves two sales and two
        // messages.
        for (const char* item : {"lamp", "stolen", "lamp", "rug"}) // there is only one lamp
            refusals.push_back(call.back_end.calls.together([&] { return _buy(call, {5, item}); }).refusal);
        return {{"refusals", refusals}};
    };
    // The other way round: the bell's part succeeds, but the call around it is refused. So the
    // bell must be undone along with the vase, and the counts stay at two.
    constexpr Reply (*LOSE_ALL)(Call&) = [](Call& call) {
        _buy(call, {5, "vase"});
        call.back_end.calls.together([&] { return _buy(call, {5, "bell"}); });
        return refuse("lost");
    };
    direct.back_end.calls.add("buy_all", BUY_ALL);
    direct.back_end.calls.add("lose_all", LOSE_ALL);
    const LogCapture quiet([](LogLevel, const std::string&) { });
    EXPECT_EQ(direct.call("buy_all", {}, token)["refusals"], (Json{"", "stolen", "server_error", ""}));
    EXPECT_EQ(sales(), 2);
    EXPECT_EQ(ear->heard.size(), 2u);
    direct.call("lose_all", {}, token);
    EXPECT_EQ(sales(), 2);
    EXPECT_EQ(ear->heard.size(), 2u);
}

TEST_F(Shop, ErrorsAreLoggedAndTheBackEndContinues)
{
    std::vector<std::string> logged;
    const LogCapture ear([&](LogLevel, const std::string& line) { logged.push_back(line); });
    // After a failed statement, the call must not continue as if the result were empty.
    static bool has_gone_on = false;
    constexpr Reply (*ASK)(Call&) = [](Call& call) {
        // There is no such table, so this statement fails.
        call.database().run("INSERT INTO nowhere (item) VALUES (1)");
        const auto found = call.database().first<int>("SELECT 1");
        has_gone_on = true;
        return found ? Reply() : refuse("not_found", 404);
    };
    direct.back_end.calls.add("ask", ASK);
    direct.call("ask", {}, token);
    EXPECT_EQ(direct.status, 500);
    EXPECT_FALSE(has_gone_on);
    EXPECT_EQ(logged.size(), 1u);

    int rings = 0;
    // The first alarm throws before the second is due. The step of three seconds covers both, so
    // the second one rings only if the exception was caught and logged.
    Alarm wrong(direct.back_end, [] { throw std::runtime_error("a mistake"); });
    Alarm right(direct.back_end, [&] { rings++; });
    wrong.set(1);
    right.set(2);
    logged.clear();
    direct.back_end.step(3);
    EXPECT_EQ(rings, 1);
    EXPECT_EQ(logged.size(), 1u);

    logged.clear();
    direct.back_end.database.lay_out("corner_shop", {"CREATE TABLE goods (item TEXT)"});
    EXPECT_EQ(logged.size(), 1u) << "two modules use the same name";
    // ASK would end with status 500, so the 400 below proves that the earlier "rare" is still in
    // place.
    direct.back_end.calls.add("rare", ASK);
    EXPECT_EQ(logged.size(), 2u) << "two modules add the same call";
    direct.call("rare", {}, token);
    EXPECT_EQ(direct.status, 400) << "the first one is used, which needs a connection";
}

TEST_F(Shop, EveryParameterIsChecked)
{
    const auto error = [&](const Json& wish) { return text_in(direct.call("rpc_corner_buy", wish, token), "error"); };
    const Json fine = {{"price", 5}, {"item", "lamp"}};
    // Each case spoils one field of a wish that is otherwise fine, so the error must name just
    // that field. The price 1e300 doesn't fit into an int. The escaped characters are invisible or
    // change the line or the direction of writing, which would let a name mislead its readers.
    for (const auto& [name, value] : {std::pair<const char*, Json>{"price", 0}, {"price", 101}, {"price", "5"},
             {"price", 1e300}, {"item", ""}, {"item", "a lamp of gold"}, {"item", "a\nb"}, {"item", 7}, {"item", "  "},
             {"item", "\u200B"}, {"item", "a\u0085b"}, {"item", "a\u2028b"}, {"item", "a\u202Eb"}, {"item", "a\u2067b"},
             {"guests", {"a", "b", "c"}}, {"guests", {"a b"}}, {"guests", {1}}}) {
        // The 17 cases and the two good wishes below make 19 calls while the clock stands still.
        // Keep the fixture's limit of {1, 20} in mind when adding more.
        Json wish = fine;
        wish[name] = value;
        EXPECT_EQ(error(wish), "INVALID_" + upper(name)) << value;
    }
    EXPECT_EQ(error({{"price", 5}, {"item", "éléphants!"}}), "") << "ten characters, although more bytes";
    EXPECT_EQ(error({{"price", 5}, {"item", "\U0001F469\u200D\U0001F467"}}), "")
        << "several code points can form one character";
    // These go in as raw text, since direct.call takes a Json value and couldn't send broken ones.
    // The last is not valid UTF-8.
    for (const char* text : {"[]", "7", "{", "{\"a\":\"\xff\"}"}) {
        direct.back_end.calls.take(
            {"rpc_corner_buy", text, token}, [&](int status, const std::string&) { direct.status = status; });
        EXPECT_EQ(direct.status, 400) << text;
    }
}

TEST_F(Shop, CallsNeedATokenAndAreLimited)
{
    const auto status = [&](const char* call, const std::string& shown) {
        direct.call(call, {{"price", 5}, {"item", "lamp"}}, shown);
        return direct.status;
    };
    EXPECT_EQ(status("corner_buy", ""), 401);
    EXPECT_EQ(status("corner_buy", token + "!"), 401);
    EXPECT_EQ(status("sell", token), 404);
    EXPECT_EQ(status("corner_buy", token), 403) << "guests have no account yet";
    // This refused try counts towards the limit of {1, 2} as well. So the first frame below still
    // succeeds, and the second gets 429.
    EXPECT_EQ(status("rare", token), 400) << "this call needs a WebSocket";
    EXPECT_EQ(frame(R"({"id":7,"call":"rare"})")["status"], 200);
    EXPECT_EQ(frame(R"({"id":8,"call":"rare"})")["status"], 429);
    // Uses up the player's general allowance. Two seconds later, there is room for a call again.
    for (int i = 0; i < 20; i++)
        direct.call("rpc_live_stats", {}, token);
    EXPECT_EQ(direct.call("rpc_live_stats", {}, token), (Json{{"ok", false}, {"error", "rate_limited"}}));
    direct.back_end.step(2);
    EXPECT_TRUE(direct.call("rpc_live_stats", {}, token)["ok"]);
}

TEST_F(Shop, InvalidFramesCloseTheSocket)
{
    EXPECT_EQ(frame(R"({"id":1,"call":"nothing","with":3})"),
        (Json{{"id", 1}, {"status", 404}, {"body", {{"message", "unknown_call"}}}}));
    EXPECT_EQ(frame(R"({"call":"rpc_live_stats"})"), Json()) << "without an id, no reply is sent";
    // Unlike an unknown call, which gets a reply, text that isn't JSON ends the connection.
    frame("[1,2");
    EXPECT_FALSE(line);
    EXPECT_EQ(ear->end, "malformed");
    EXPECT_EQ(direct.back_end.lines.player_count(), 0);
}

TEST(Database, KnowsUncopiedChangesAfterAFailedTransaction)
{
    Database database;
    database.begin_copying();
    database.lay_out("things", {"CREATE TABLE things (id BIGINT PRIMARY KEY)"});
    EXPECT_FALSE(database.take_changed_rows().empty());
    database.run("INSERT INTO things (id) VALUES (1)");
    // Confirms an earlier change, while the row inserted just before has not been fetched for
    // copying yet.
    database.note_copied({.change = 1});
    {
        // The second row with id 2 breaks the primary key, so keep() fails and the row with id 1
        // is back. The failure must not make the database forget that this row still has to be
        // copied.
        Transaction change(database);
        database.run("DELETE FROM things");
        database.run("INSERT INTO things (id) VALUES (2)");
        database.run("INSERT INTO things (id) VALUES (2)");
        EXPECT_FALSE(change.keep());
    }
    EXPECT_FALSE(database.is_all_copied());
}

TEST(Notifications, ReachOnlinePlayersAndWaitForOthers)
{
    Direct direct;
    const std::string token = direct.sign_in("a text that only this device knows");
    const std::string id = direct.call("read_account", {}, token)["user"]["id"];
    auto& notifications = direct.back_end.part<Notifications>();
    for (int i = 0; i < 5; i++) {
        // The clock moves between the messages, so each has its own time and the newest comes
        // first.
        notifications.send(id, {NotificationCode::FRIEND_REQUEST, fmt::format("{}", i)});
        direct.back_end.step(1);
    }
    // Must not show up in the pages below: a change of presence is not kept for later.
    notifications.send(id, {NotificationCode::PRESENCE_CHANGED, "only for now"});
    // Returns the subjects of a page, joined, and the cursor for the next one. Five messages with
    // a limit of two give "43", "21" and "0".
    const auto page = [&](const std::string& cursor) {
        const Json found = direct.call("list_notifications", {{"limit", 2}, {"cursor", cursor}}, token);
        std::string subjects;
        for (const Json& entry : found["notifications"])
            subjects += entry["subject"];
        return std::pair(subjects, text_in(found, "cursor"));
    };
    const auto first = page(""), second = page(first.second), third = page(second.second);
    EXPECT_EQ(first.first + second.first + third.first, "43210");
    EXPECT_EQ(third.second, "") << "there are no older messages";

    const Json all = direct.call("list_notifications", {}, token)["notifications"];
    EXPECT_EQ(direct.call("rpc_notifications_mark_read", {{"ids", {all[1]["id"]}}}, token)["readIds"],
        Json::array({all[1]["id"]}));
    EXPECT_EQ(direct.call("rpc_notifications_mark_all_read", {}, token)["readIds"], Json::array());
    // Removes message 4, which leaves four. The second page is then full, and its cursor must be
    // empty nevertheless, because nothing follows.
    direct.call("delete_notifications", {{"ids", {all[0]["id"]}}}, token);
    const auto newest = page("");
    EXPECT_EQ(newest.first, "32");
    EXPECT_EQ(page(newest.second), std::pair(std::string("10"), std::string()));
}
