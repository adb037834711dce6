/*
 * Checks that a line to the server outlives the connections that carry it. A real host runs in the
 * test's process behind a proxy that cuts or silences connections, and its extra call `tell_back`
 * returns each number both as an event and as a reply. The tests send numbers, disturb the proxy
 * and compare what came back, or open sockets by hand to see which lines the server lets a player
 * resume. The last test plays a whole match this way. Nothing moves in the games unless `until`
 * steps their trees.
 */
#include "engine/net/internet.h"
#include "engine/scene/mailbox.h"
#include "server/base/call.h"
#include "server/host/host.h"
#include "tests/connections/online/lossy_proxy.h"
#include "tests/connections/online/match_table.h"
#include <future>

namespace {

// Numbers outside the range from 0 to 1,000,000 are not valid input for the call.
struct Number {
    int number = 0;
    void read(Given& given) { given.number("number", number, 0, 1'000'000); }
};

/// A real server behind a bad connection. It sends back each number that it receives.
struct FarServer {
    // The settings take their path from the user folder, so `folder` must be declared, and thus
    // created, before `settings`.
    explicit FarServer(int seconds_to_come_back = 45)
        : settings{.folder = user_folder().path_of(""),
              .calls = {1e9, 1e9},
              .frames = {1e9, 1e9},
              .seconds_to_come_back = seconds_to_come_back}
    {
        start();
    }
    // Also restarts the server, with the current `settings` and the same folder. The proxy goes
    // first, because it leads to the old host's port, and the old host is gone before the new one
    // starts.
    void start()
    {
        constexpr Reply (*TELL_BACK)(Call&, const Number&) = [](Call& call, const Number& told) {
            call.back_end.lines.tell(*call.line(), "told", {{"number", told.number}});
            return Reply{{"number", told.number}};
        };
        const auto open = [](BackEnd& back_end) {
            open_modules(back_end);
            // The call is only for sessions with a line, because `TELL_BACK` dereferences
            // `call.line()`.
            back_end.calls.add("tell_back", TELL_BACK, {.needs_line = true});
        };
        std::string fault;
        proxy.reset();
        host.reset();
        host = Host::start(settings, {}, open, fault);
        EXPECT_TRUE(host) << fault;
        proxy = std::make_unique<LossyProxy>(host->port());
    }
    // Lets the host do the counting and blocks until the result is there, so the captured `count`
    // is still alive when it is set.
    int line_count() const
    {
        std::promise<int> count;
        host->post([&](BackEnd& back_end) { count.set_value(back_end.lines.count()); });
        return count.get_future().get();
    }
    // Must be asked for again after `start`, which creates a new proxy.
    Endpoint endpoint() const { return {"127.0.0.1", proxy->port, "http", ""}; }

    const FreshUserFolder folder;
    ServerSettings settings;
    std::unique_ptr<Host> host;
    std::unique_ptr<LossyProxy> proxy;
};

// Steps the trees for at most 60 seconds of real time. The result is the condition's last value,
// so false means that the time ran out.
bool until(const std::vector<Tree*>& trees, const std::function<bool()>& is_so)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (!is_so() && std::chrono::steady_clock::now() < end) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        for (Tree* tree : trees)
            tree->step(0.001);
    }
    return is_so();
}

/// The parts of the game that are needed to connect.
struct Visitor {
    explicit Visitor(FarServer& server) : server(server) { tree.start_service<Mailbox>(); }
    // Waits until the task no longer runs. A timeout is only recorded as a failure, and the result
    // is read anyway.
    template <class T> T done(const Task<T>& task)
    {
        EXPECT_TRUE(until({&tree}, [&] { return !task.is_running(); }));
        return task.result();
    }
    std::string sign_in(const std::string& device)
    {
        return text_in(
            done(call_back_end(network, server.endpoint(), "sign_in_device", {{"device", device}})).body, "token");
    }
    /// Asks for that line. Returns the server's first message, or the HTTP status if the server refuses.
    std::string ask_for(const std::string& token, const std::string& line)
    {
        // An empty `heard` means that there is no answer yet, so the previous answer has to go
        // first.
        heard.clear();
        socket = network.open_socket({.address = server.endpoint().address() + "/socket",
            .headers = {{"Authorization", "Bearer " + token}, {"Line", line}}});
        socket->received.connect([this](const std::string& text) { heard = text; });
        // A connection that the server had accepted closes with 0, a refused one with its HTTP
        // status, such as 410.
        socket->closed.connect([this] { heard = std::to_string(socket->refusal()); });
        until({&tree}, [this] { return !heard.empty(); });
        return heard;
    }

    FarServer& server;
    Tree tree;
    Internet& network = tree.start_service<Internet>();
    std::unique_ptr<WebSocket> socket;
    std::string heard; ///< the last message
};

/// Records the events and the replies of a line.
struct Listener : Object {
    Listener(Visitor& visitor, const std::string& token) : line(visitor.network, visitor.server.endpoint(), token)
    {
        line.event.connect([this](const std::string&, const Json& body) { told.push_back(int32_in(body, "number")); });
        line.closed.connect([this] { ends++; });
    }
    // The callers don't wait for the returned task. They watch `answered`, which grows when the
    // reply arrives.
    Task<> ask(int number)
    {
        const BackendAnswer answer = co_await line.call("tell_back", {{"number", number}});
        answered.push_back(int32_in(answer.body, "number"));
    }

    std::vector<int> told, answered;
    int ends = 0;
    // Declared last and so destroyed first, while the lists that its handlers fill still exist.
    BackendSocket line;
};

}

TEST(LastingLine, EveryMessageArrivesOnceWhereverTheConnectionBreaks)
{
    constexpr int COUNT = 100;
    FarServer server;
    Visitor visitor(server);
    const std::string token = visitor.sign_in("of somebody in a train");
    // Each round opens a new line with the same session and lets a different number of packets
    // pass, from 1 to 10.
    for (int packets = 1; packets < 11; packets++) {
        SCOPED_TRACE(packets);
        server.proxy->packets_that_pass = packets;
        Listener listener(visitor, token);
        ASSERT_TRUE(visitor.done(listener.line.connected()).is_ok());
        std::vector<int> all, questions;
        for (int number = 0; number < COUNT; number++) {
            all.push_back(number);
            // Odd numbers are only sent, so just their events are checked. Even numbers are asked,
            // and their replies are checked as well.
            if (number % 2) {
                listener.line.send("tell_back", {{"number", number}});
                continue;
            }
            questions.push_back(number);
            listener.ask(number);
            // Keeps at most ten events outstanding. After question 20, for example, 21 numbers are
            // under way or done, and the loop waits until 11 have been told.
            until({&visitor.tree}, [&] { return int(listener.told.size()) + 10 > number; });
        }
        // The sizes may be larger than expected, so a number that arrived twice ends the wait and
        // then fails the comparison.
        EXPECT_TRUE(until({&visitor.tree},
            [&] { return listener.told.size() >= all.size() && listener.answered.size() >= questions.size(); }));
        EXPECT_EQ(listener.told, all);
        EXPECT_EQ(listener.answered, questions);
        EXPECT_EQ(listener.ends, 0);
    }
    // Makes sure that the rounds above really went through many broken connections.
    EXPECT_GT(server.proxy->cuts, 50);
}

TEST(LastingLine, ReconnectsLessOftenIfThatDoesNotHelp)
{
    FarServer server;
    Visitor visitor(server);
    Listener listener(visitor, visitor.sign_in("of somebody behind a strict router"));
    ASSERT_TRUE(visitor.done(listener.line.connected()).is_ok());
    // No packet passes now, so new connections are of no use. The limit of 8 cuts in two seconds
    // holds only if the game pauses between its attempts.
    server.proxy->packets_that_pass = 0;
    listener.ask(1);
    const auto begin = std::chrono::steady_clock::now();
    until({&visitor.tree}, [&] { return std::chrono::steady_clock::now() - begin > std::chrono::seconds(2); });
    EXPECT_LT(server.proxy->cuts, 8);
    server.proxy->packets_that_pass = 1000;
    // The question asked during the failure is still answered, without being asked again.
    EXPECT_TRUE(until({&visitor.tree}, [&] { return listener.answered.size() == 1; }));

    listener.line.send("tell_back", {{"number", std::string(70'000, '1')}}); // longer than a message may be
    // Unlike a lost connection, this ends the line for good, and `closed` is emitted once.
    EXPECT_TRUE(until({&visitor.tree}, [&] { return listener.ends == 1; }));
}

TEST(LastingLine, ReplacesASilentConnection)
{
    FarServer server;
    Visitor visitor(server);
    Listener listener(visitor, visitor.sign_in("of somebody who leaves the house"));
    ASSERT_TRUE(visitor.done(listener.line.connected()).is_ok());
    listener.ask(1);
    EXPECT_TRUE(until({&visitor.tree}, [&] { return listener.answered.size() == 1; }));
    server.proxy->silences = true;
    // The proxy takes the flag back itself, and the test goes on only after that.
    EXPECT_TRUE(until({&visitor.tree}, [&] { return !server.proxy->silences; }));
    listener.ask(2);
    // Drops the silent connection at once instead of waiting for a timeout. Question 2 must then
    // arrive over the next one.
    listener.line.drop_connection();
    EXPECT_TRUE(until({&visitor.tree}, [&] { return listener.answered.size() == 2; }));

    // With a shorter timeout, the game notices the silence itself. It reports this before it drops the connection.
    std::vector<bool> waiting;
    listener.line.waiting_changed.connect([&](bool is_waiting) {
        waiting.push_back(is_waiting);
        if (!is_waiting) // the game continues once the line is back
            listener.ask(4);
    });
    listener.line.set_patience(1.5);
    server.proxy->silences = true;
    listener.ask(3);
    // Four answers include question 3, asked into the silence, and question 4, asked from within
    // the signal.
    EXPECT_TRUE(until({&visitor.tree}, [&] { return listener.answered.size() == 4; }));
    listener.ask(5);
    EXPECT_TRUE(until({&visitor.tree}, [&] { return listener.answered.size() == 5; }));
    // One silence is reported once, as a single pair of beginning and end.
    EXPECT_EQ(waiting, (std::vector{true, false}));
    EXPECT_EQ(listener.told, (std::vector{1, 2, 3, 4, 5}));
    // The reconnections resumed the same line. New ones would raise the count.
    EXPECT_EQ(server.line_count(), 1);
    EXPECT_EQ(listener.ends, 0);
}

TEST(LastingLine, CanOnlyBeResumedByItsOwnSessionAndInTime)
{
    FarServer server(1000); // much longer than the test waits for a line to end
    Visitor visitor(server);
    const std::string token = visitor.sign_in("of somebody in a lift"),
                      other = visitor.sign_in("of somebody at a door");
    const auto name_of = [](const std::string& greeting) {
        return text_in(parse_json(greeting).value_or(Json()), "line");
    };
    const auto is_over = [&] { return until({&visitor.tree}, [&] { return server.line_count() == 0; }); };
    // Opens a new line and loses its connection without closing it properly. With no patience
    // left, the socket gives up by itself, and the server keeps the line for a return.
    const auto lose_line = [&] {
        const std::string name = name_of(visitor.ask_for(token, "new"));
        EXPECT_FALSE(name.empty());
        visitor.socket->set_patience(0);
        until({&visitor.tree}, [&] { return visitor.heard == "0"; });
        return name;
    };

    std::string line = lose_line();
    // The header names the line and the number of messages received so far. The greeting repeats
    // the name if the line was resumed.
    EXPECT_EQ(name_of(visitor.ask_for(token, line + " 0")), line);
    visitor.socket.reset();
    EXPECT_TRUE(is_over()) << "the server drops the line if the player closes it";
    line = lose_line();
    EXPECT_EQ(visitor.ask_for(token, line + " 7"), "410") << "the server has not sent that many messages";
    // Another player's session is told the same as for an unknown line, while a missing session
    // gets 401.
    EXPECT_EQ(visitor.ask_for(other, line + " 0"), "410");
    EXPECT_EQ(visitor.ask_for("", line + " 0"), "401");
    // Takes effect with the restart below. The session survives that, since the answer is 410 and
    // not 401.
    server.settings.seconds_to_come_back = 1;
    server.start();
    EXPECT_EQ(visitor.ask_for(token, line + " 0"), "410") << "a new server doesn't know the line";
    line = lose_line();
    EXPECT_TRUE(is_over()) << "the server drops the line after a while";
    EXPECT_EQ(visitor.ask_for(token, line + " 0"), "410");
    line = lose_line();
    visitor.done(call_back_end(visitor.network, server.endpoint(), "sign_out", {{"device", "none"}}, token));
    // Signing out ends the session, so the request fails before the line matters.
    EXPECT_EQ(visitor.ask_for(token, line + " 0"), "401");
}

namespace {

/// A player whose game reaches a real server through a bad connection.
struct FarPlayer : TablePlayer {
    // The game gets the proxy's address as its server setting, so the port must be known before it
    // goes online.
    FarPlayer(FarServer& server, std::uint64_t seed) : TablePlayer(nullptr, seed)
    {
        tree.start_service<Mailbox>();
        tree.provide_service<Network>(tree.start_service<Internet>());
        service<SettingsManager>().set_server_host("127.0.0.1:" + std::to_string(server.proxy->port));
        done(manager->ensure_online_ready_async()); // must be complete before the next player has a folder
    }
    template <class T> T done(const Task<T>& task)
    {
        EXPECT_TRUE(until({&tree}, [&] { return !task.is_running(); }));
        return task.result();
    }
};

}

TEST(LastingLine, AMatchSurvivesALostConnection)
{
    FarServer server;
    FarPlayer host(server, 1), guest(server, 2);
    // Both players live in one process, so the tree of the one who acts is made current first.
    host.tree.make_current();
    const std::string code = host.done(host.manager->create_private_match_async(2, Json::object(), ""));
    guest.tree.make_current();
    ASSERT_TRUE(guest.done(guest.manager->join_match_by_code_async(code)).ok);
    server.proxy->packets_that_pass = 1; // every second packet is lost
    host.tree.make_current();
    host.manager->send_start_now();
    // Both games are stepped in turn by this one thread, and each gets a chance to move at each
    // check.
    EXPECT_TRUE(until({&host.tree, &guest.tree}, [&] {
        host.act();
        guest.act();
        return host.is_done() && guest.is_done();
    }));
    EXPECT_EQ(host.interruptions + guest.interruptions, "");
    EXPECT_EQ(host.ranking, guest.ranking);
    ASSERT_TRUE(host.match && guest.match);
    // Equal rankings could hide a missed move, so the pawns on both boards are compared too.
    EXPECT_EQ(host.match->board.all_pawns, guest.match->board.all_pawns);
    EXPECT_GT(server.proxy->cuts, 50);
}
