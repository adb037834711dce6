/*
 * Tests the server under bad conditions: malformed requests, clients that don't read or answer,
 * full memory, failing disks, a killed process and a database shared with moderation commands.
 * Most tests start a Host on a fresh folder and talk to its port through Caller; some add a call
 * of their own while the modules are opened. The others use the back end directly, without a
 * network. The replaced fdatasync() serves the whole program, so a test that makes it fail must
 * switch it back.
 */
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/files/folder.h"
#include "server/base/call.h"
#include "server/host/certificate_watch.h"
#include "server/host/folder_lock.h"
#include "server/host/host.h"
#include "server/host/lasting_wire.h"
#include "server/matches/match_ends.h"
#include "server/matches/matches.h"
#include "tests/engine/net/certificate.h"
#include "tests/server/caller.h"
#include "tests/server/direct.h"
#include <csignal>
#include <future>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

// Atomic, since the test may change it while a thread of the host is about to read it.
static std::atomic<bool> disk_refuses = false;
/// Replaces the system's function.
extern "C" int fdatasync(int file)
{
    // Fails as the system would, with -1 and the reason in errno. Otherwise it uses fsync(), which
    // writes at least as much; calling fdatasync() here would never end.
    return disk_refuses ? (errno = EIO, -1) : ::fsync(file);
}

TEST(Host, SurvivesInvalidRequests)
{
    // Declared before the host, so it is destroyed after it.
    const FreshUserFolder folder;
    std::string fault;
    const auto host =
        Host::start({.folder = user_folder().path_of(""), .sign_ins = {1e6, 1e6}}, {}, open_modules, fault);
    ASSERT_TRUE(host) << fault;
    // Each entry pairs raw bytes with the expected status. The request for 431 never finishes its
    // first line, so the server has to refuse it without waiting for the end.
    for (const auto& [bytes, status] : {std::pair<std::string, const char*>{"GET / HTTP/1.1\r\n\r\n", "404"},
             {"nonsense\r\n\r\n", "400"}, {Caller::request("read_account", ""), "401"},
             {Caller::request("read_account", std::string(3'000'000, ' ')), "413"},
             {"GET /" + std::string(10'000, 'a'), "431"}, {Caller::request("nothing", "[1"), "400"},
             {"GET /socket HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
              "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n",
                 "401"}}) {
        Caller caller(host->port());
        caller.send(bytes);
        // "HTTP/1.1 " has nine characters, and the three after it are the status.
        EXPECT_EQ(caller.receive_reply().substr(9, 3), status) << bytes.substr(0, 50);
    }
    Caller good(host->port());
    const std::string token = text_in(good.call("sign_in_device", DEVICE).second, "token");
    // The fixed seed makes each run send the same bytes.
    Random random(7);
    for (int i = 0; i < 500; i++) {
        std::string bytes = Caller::request("sign_in_device", DEVICE);
        for (int changes = random.between(1, 5); changes > 0; changes--)
            bytes[random.below(std::uint32_t(bytes.size()))] = char(random.below(256));
        // The limit is twice the size, so about half of the requests are cut short and the rest
        // are sent whole: with 200 bytes, the numbers 200 to 399 cut nothing. The connection is
        // closed immediately after sending. In between, the good client checks ten times that the
        // server still replies.
        Caller(host->port()).send(bytes.substr(0, random.below(std::uint32_t(bytes.size()) * 2)));
        if (i % 50 == 0)
            EXPECT_EQ(good.call("read_account", "", token).first, 200);
    }
}

// First bytes of WebSocket frames
static constexpr char TEXT = '\x81', PING = '\x89', PONG = '\x8a';

static std::string frame(char kind, std::string_view text)
{
    // Clients must mask their frames. The high bit of the second byte announces the mask, and four
    // zero bytes leave the text as it is. The length has to be below 126, because higher values
    // announce a longer length field: 16 characters give the byte 0x90.
    const std::string no_mask(4, '\0');
    return kind + (char(0x80 | text.size()) + no_mask) + std::string(text);
}

/// Opens a WebSocket and returns the HTTP status, which is "101" after success. Each of the additional `headers` must
/// end with a line break.
static std::string open_line(Caller& caller, const std::string& token, const std::string& headers = "")
{
    caller.send("GET /socket HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
                "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nAuthorization: Bearer "
        + token + "\r\n" + headers + "\r\n");
    // A connection that was closed without an answer gives "", so the comparison fails instead of
    // substr() throwing an exception.
    const std::string answer = caller.receive_some();
    return answer.empty() ? "" : answer.substr(9, 3);
}

static std::string sign_in(int port, int number)
{
    // Each number stands for a different device and so for a different player; 7 becomes "the
    // telephone number 007". The doubled braces are fmt's way to write single ones.
    const std::string device = fmt::format(R"({{"device":"the telephone number {:03}"}})", number);
    return text_in(Caller(port).call("sign_in_device", device).second, "token");
}

TEST(Host, PingsSilentClientsAndDisconnectsUnresponsiveOnes)
{
    const FreshUserFolder folder;
    const auto open = [](BackEnd& back_end) {
        open_modules(back_end);
        // Lowers the patience of the caller's own line, so that the test needn't wait for the
        // usual intervals. It requires a line because an ordinary HTTP request has none.
        constexpr Reply (*HURRY)(Call&) = [](Call& call) {
            call.line()->set_patience(1);
            return Reply();
        };
        back_end.calls.add("hurry", HURRY, {.needs_line = true});
    };
    std::string fault;
    const auto host = Host::start({.folder = user_folder().path_of("")}, {}, open, fault);
    ASSERT_TRUE(host) << fault;
    const std::string token = text_in(Caller(host->port()).call("sign_in_device", DEVICE).second, "token");
    constexpr int NEVER = 99;
    for (const int first_answered : {1, 2, NEVER}) { // on slow connections, pongs come after the next ping
        Caller caller(host->port());
        ASSERT_EQ(open_line(caller, token), "101");
        // The call has no ID and therefore gets no reply. The loop below would take a reply for
        // something other than a ping and stop.
        caller.send(frame(TEXT, R"({"call":"hurry"})"));
        int pings = 0;
        // Five pings prove that the line was kept. With 1 each ping is answered, with 2 the first
        // is left unanswered, and with NEVER the server has to give up before the fifth.
        while (pings < 5 && caller.receive_some().starts_with(PING)) {
            pings++;
            if (pings >= first_answered)
                caller.send(frame(PONG, ""));
        }
        EXPECT_EQ(pings == 5, first_answered != NEVER) << first_answered;
    }
}

TEST(Host, CallsCanAllowLargerRequestsWithinAMemoryLimit)
{
    const FreshUserFolder folder;
    const auto open = [](BackEnd& back_end) {
        open_modules(back_end);
        constexpr Reply (*DRAW)(Call&) = [](Call& call) { return Reply{{"for", call.user_id()}}; };
        back_end.calls.add("draw", DRAW, {.most_bytes = 200'000});
    };
    std::string fault;
    const auto host =
        Host::start({.folder = user_folder().path_of(""), .most_bytes_of_all = 5'000'000}, {}, open, fault);
    ASSERT_TRUE(host) << fault;
    Caller caller(host->port());
    const std::string token = text_in(caller.call("sign_in_device", DEVICE).second, "token");
    // The picture is larger than an ordinary call may be but below the 200,000 bytes that "draw"
    // allows, so the same body is accepted by one call and refused with 413 by the other.
    const std::string picture = Json{{"picture", std::string(150'000, 'x')}}.dump();
    EXPECT_EQ(caller.call("draw", picture, token).first, 200);
    EXPECT_EQ(Caller(host->port()).call("read_account", picture, token).first, 413);
    // Incomplete requests use all of the available memory, but no more. Other calls still work.
    std::vector<std::unique_ptr<Caller>> slow;
    // Each client sends 100,000 bytes of a request of more than 150,000 and then stalls. The
    // callers are kept in the vector because destroying them would free the memory again.
    for (int i = 0; i < 20; i++)
        slow.emplace_back(std::make_unique<Caller>(host->port()))
            ->send(Caller::request("draw", picture, token).substr(0, 100'000));
    EXPECT_EQ(slow.back()->receive_reply().substr(9, 3), "503");
    EXPECT_EQ(caller.call("read_account", "", token).first, 200);
}

TEST(Host, LimitsLongRepliesToClientsThatDoNotRead)
{
    const FreshUserFolder folder;
    const auto open = [](BackEnd& back_end) {
        open_modules(back_end);
        // The system itself buffers some megabytes per connection.
        constexpr Reply (*SHOW)(Call&) = [](Call&) { return Reply{{"pictures", std::string(10'000'000, 'x')}}; };
        back_end.calls.add("show", SHOW);
    };
    const ServerSettings settings{
        .folder = user_folder().path_of(""), .most_waiting_bytes = 100'000'000, .most_bytes_of_all = 170'000'000};
    std::string fault;
    const auto host = Host::start(settings, {}, open, fault);
    ASSERT_TRUE(host) << fault;
    Caller caller(host->port());
    const std::string token = text_in(caller.call("sign_in_device", DEVICE).second, "token");
    // Has to stay open until the end of the test: while it doesn't read on, most of its reply
    // waits in the server's memory. A second reply of this size then exceeds the total and gets
    // 503, whereas a small one still fits.
    Caller slow(host->port());
    slow.send(Caller::request("show", "", token));
    EXPECT_TRUE(slow.receive_some().starts_with("HTTP/1.1 200")) << "only the beginning of the reply arrives";
    EXPECT_EQ(Caller(host->port()).call("show", "", token).first, 503);
    EXPECT_EQ(caller.call("read_account", "", token).first, 200);
}

namespace {

struct Length {
    int length = 0;
    // The longest text requested below is 1,000,000 / 20 = 50,000 characters, well within this
    // range.
    void read(Given& given) { given.number("length", length, 0, 100'000); }
};

}

TEST(Host, LimitsTheMemoryOfResumableLines)
{
    const FreshUserFolder folder;
    const auto open = [](BackEnd& back_end) {
        open_modules(back_end);
        constexpr Reply (*SHOW)(Call&, const Length&) = [](Call&, const Length& wish) {
            return Reply{{"text", std::string(std::size_t(wish.length), 'x')}};
        };
        back_end.calls.add("show", SHOW);
    };
    constexpr int ROOM = 1'000'000, LINES = 100, LINES_OF_ONE = 10;
    std::string fault;
    const auto host = Host::start({.folder = user_folder().path_of(""), .most_bytes_of_all = ROOM}, {}, open, fault);
    ASSERT_TRUE(host) << fault;
    // Requests a text and reads until at least `length` bytes have arrived or the connection ends.
    // For 5000, pieces of 3000 and 2500 bytes are enough. `more` starts as the first piece, so the
    // loop doesn't begin if that is already empty.
    const auto hears = [](Caller& caller, int length) {
        caller.send(frame(TEXT, fmt::format(R"({{"id":1,"call":"show","with":{{"length":{}}}}})", length)));
        std::string heard = caller.receive_some();
        for (std::string more = heard; int(heard.size()) < length && !more.empty(); heard += more)
            more = caller.receive_some();
        return int(heard.size()) >= length;
    };

    // These clients receive much, but never confirm it. Each uses most of its share of the buffer.
    std::vector<std::unique_ptr<Caller>> greedy;
    std::string token;
    // Each line takes a twentieth of what is left: 50,000, then 47,500, then 45,125, and about 300
    // at the end. Together the hundred lines ask for nearly the whole ROOM without exceeding it.
    for (double left = ROOM; int(greedy.size()) < LINES; left -= left / 20) {
        // Ten lines share a player, who is numbered after the first of them: 0, 10, up to 90. The
        // honest client uses 100 and is therefore somebody else.
        if (greedy.size() % LINES_OF_ONE == 0)
            token = sign_in(host->port(), int(greedy.size()));
        greedy.push_back(std::make_unique<Caller>(host->port()));
        ASSERT_EQ(open_line(*greedy.back(), token, "Line: new\r\n"), "101");
        ASSERT_TRUE(hears(*greedy.back(), int(left / 20)));
    }
    Caller honest(host->port());
    ASSERT_EQ(open_line(honest, sign_in(host->port(), LINES), "Line: new\r\n"), "101");
    EXPECT_TRUE(hears(honest, 5000));
}

namespace {

// Collects in memory what a line sends, so that a test can look at it without a network. Closing
// and patience have no effect here.
struct Ear final : Carrier {
    void send(SharedText text) override { heard.push_back(*text); }
    void close(std::string) override { }
    void set_patience(double) override { }
    std::vector<std::string> heard;
};

}

TEST(Host, ResendsMissedMessagesEvenIfOthersConfirmNothing)
{
    Direct direct({.sign_ins = {1e9, 1e9}, .most_bytes_of_all = 1'000'000});
    BackEnd& back_end = direct.back_end;
    const auto all = std::make_shared<LastingLines>(back_end.settings);
    // `line` is "new" for a new line, or the name of an earlier line and a number to resume it.
    const auto open = [&](const std::string& token, const std::string& line, const std::string& address) {
        const auto ear = std::make_shared<Ear>();
        ear->begin_line(back_end, token, {line, back_end.settings}, address, all);
        return ear;
    };
    std::vector<std::shared_ptr<Ear>> greedy;
    // Twenty players with ten lines each are sent 20,000 characters per line. That makes
    // 4,000,000, four times the memory limit, and nothing is confirmed. They all share one
    // address, while Zoe has another.
    for (int i = 0; i < 200; i++) {
        const std::string token = direct.sign_in(fmt::format("the telephone number {:03}", i / 10));
        greedy.push_back(open(token, "new", "1.1.1.1"));
        const std::string& player = back_end.part<Authenticator>().identify(token)->user_id;
        // The line that was just opened is the player's last one.
        back_end.lines.tell(*back_end.lines.of(player).back(), "told", {{"text", std::string(20'000, 'x')}});
    }
    const std::string token = direct.sign_in("the telephone of Zoe");
    const auto first = open(token, "new", "2.2.2.2");
    const std::string name = text_in(*parse_json(first->heard.front()), "line");
    // The connection ends, but the line can still be resumed. The next text is sent while nobody
    // listens, so it has to be kept for her return.
    first->end_line(back_end, false);
    back_end.lines.tell(back_end.part<Authenticator>().identify(token)->user_id, "told", std::string(20'000, 'y'));
    ASSERT_EQ(Carrier::admit(back_end, token, {name + " 0", back_end.settings}), 200);
    EXPECT_GT(open(token, name + " 0", "2.2.2.2")->heard.back().size(), 20'000u);
}

TEST(Host, LimitsResumableLinesOfOneAddress)
{
    const FreshUserFolder folder;
    constexpr int LINES = 40, LINES_OF_ONE = 10;
    std::string fault;
    const auto host =
        Host::start({.folder = user_folder().path_of(""), .most_lines = LINES, .most_connections_of_one = LINES / 2},
            {}, open_modules, fault);
    ASSERT_TRUE(host) << fault;
    // Five players open ten lines each, 50 in all, though there may be only 40. The dropped ones
    // remain resumable, so older lines have to make room for the new ones, even when they all come
    // from the same address.
    for (int player = 0; player <= LINES / LINES_OF_ONE; player++) {
        const std::string token = sign_in(host->port(), player);
        for (int i = 0; i < LINES_OF_ONE; i++) {
            Caller dropped(host->port()); // without closing the WebSocket
            EXPECT_EQ(open_line(dropped, token, "Line: new\r\n"), "101") << player << " " << i;
        }
    }
}

TEST(Host, ConfirmedChangesSurviveAKill)
{
    const FreshUserFolder folder;
    const std::filesystem::path place = user_folder().path_of("");
    std::string token, name;
    for (int life = 0; life < 4; life++) {
        // The server runs in a process of its own, because SIGKILL must end it without any cleanup
        // while the test goes on.
        const pid_t process = ::fork();
        if (process == 0) {
            std::string fault;
            const auto host = Host::start({.folder = place, .calls = {1e6, 1e6}}, {}, open_modules, fault);
            // pause() returns after a handled signal, hence the loop. The child must not leave
            // this block, or it would carry on with the test as a second copy; _exit() also skips
            // the exit handlers inherited from the parent.
            while (host)
                ::pause();
            std::fprintf(stderr, "%s\n", fault.c_str());
            ::_exit(1);
        }
        // Waits for the server to publish its port. The loop relies on a port of 0 for the server
        // killed in the previous life. waitpid() returns 0 as long as the child is running, so a
        // failed start ends the test instead of blocking it.
        while (FolderLock::read(place).port == 0) {
            ASSERT_EQ(::waitpid(process, nullptr, WNOHANG), 0) << "the server ended instead of starting";
            ::usleep(1000);
        }
        Caller caller(FolderLock::read(place).port);
        if (life == 0)
            token = text_in(caller.call("sign_in_device", DEVICE).second, "token");
        else
            EXPECT_EQ(text_in(caller.call("read_account", "", token).second["user"], "display_name"), name);
        // The kill follows the fifth reply without delay, so status 200 must mean that the change
        // is already stored. The second life, for example, has to find "Zoé 0 4" and still accept
        // the old token.
        for (int i = 0; i < 5; i++) {
            name = fmt::format("Zoé {} {}", life, i);
            EXPECT_EQ(caller.call("update_account", Json{{"display_name", name}}.dump(), token).first, 200);
        }
        ::kill(process, SIGKILL);
        ::waitpid(process, nullptr, 0);
    }
}

TEST(Host, StopsReplyingOnceTheDiskFails)
{
    const FreshUserFolder folder;
    const ServerSettings settings{.folder = user_folder().path_of("")};
    std::string fault;
    // A promise can be fulfilled once, so the host may report the failure just one time.
    std::promise<void> failure;
    auto host = Host::start(settings, {}, open_modules, fault, [&] { failure.set_value(); });
    ASSERT_TRUE(host) << fault;
    EXPECT_EQ(std::filesystem::status(settings.folder / "ludo.db").permissions(), std::filesystem::perms(0600));
    auto caller = std::make_unique<Caller>(host->port());
    const std::string token = text_in(caller->call("sign_in_device", DEVICE).second, "token");
    // The failure is expected, so its log messages are swallowed.
    const LogCapture quiet([](LogLevel, const std::string&) { });
    disk_refuses = true;
    caller->send(Caller::request("update_account", R"({"display_name":"Zo"})", token));
    failure.get_future().wait();
    // The disk works again, but the host must stay silent: after a failed write it can't tell
    // which changes were stored. Ending the host closes the connection, and the empty reply shows
    // that neither request was answered.
    disk_refuses = false;
    caller->send(Caller::request("read_account", "", token));
    host.reset();
    EXPECT_EQ(caller->receive_reply(), "");
    host = Host::start(settings, {}, open_modules, fault);
    EXPECT_EQ(Caller(host->port()).call("read_account", "", token).first, 200);
}

TEST(Host, CreditsAMatchOnceEvenIfTheDiskLosesTheRecord)
{
    const FreshUserFolder folder;
    const ServerSettings settings{.folder = user_folder().path_of("")};
    MatchFacts match{.id = "a match", .mode = "ranked", .size = 2};
    // Lets some time pass first, so that a waiting match is credited before the winner's strength
    // is read.
    const auto rating = [&](Direct& direct) {
        direct.back_end.step(10);
        return direct.back_end.part<Strengths>().strength_of(match.players[0].user_id);
    };
    int won = 0;
    std::string waiting;
    {
        // This back end ends with the block, before the second one opens the same folder.
        Direct direct(settings);
        for (const char* device : {"the telephone of Zoe", "the telephone of Max"}) {
            const std::string token = direct.sign_in(device);
            // Both values use the number of players before the insertion: Zoe gets seat 0 and
            // place 1, Max seat 2 and place 2.
            match.players.push_back({.user_id = direct.back_end.part<Authenticator>().identify(token)->user_id,
                .seat = 2 * int(match.players.size()),
                .place = 1 + int(match.players.size())});
        }
        const int before = rating(direct);
        direct.back_end.database.run("PRAGMA query_only = 1"); // has the same effect as a full disk
        // The database refuses changes at this moment, so the match is kept in the file
        // "match_ends". Its content is saved to be put back later.
        direct.back_end.part<MatchEnds>().take(match);
        waiting = user_folder().read("match_ends").value_or("");
        direct.back_end.database.run("PRAGMA query_only = 0");
        disk_refuses = true;
        won = rating(direct);
        disk_refuses = false;
        EXPECT_GT(won, before);
    }
    // The second back end finds the match waiting although the database already has its result.
    // The rating must be equal to `won`; a higher one would mean that it was credited twice.
    user_folder().write("match_ends", waiting); // has the same effect as a power cut
    Direct again(settings);
    EXPECT_EQ(rating(again), won);
}

TEST(Host, ModerationCommandsWorkUnderLoad)
{
    const FreshUserFolder folder;
    const std::filesystem::path file = user_folder().path_of("ludo.db");
    // Two connections to the same file play the parts of the running server and a moderation
    // command.
    Database serving(file), command(file);
    serving.lay_out("names", {"CREATE TABLE names (name TEXT NOT NULL)", "INSERT INTO names VALUES ('Zoe')"});
    command.take_turns();
    Transaction change(command);
    EXPECT_EQ(command.first<std::string>("SELECT name FROM names"), "Zoe");
    // Runs on another thread, because the insertion may have to wait for the transaction, which
    // this thread still has to finish.
    const auto newcomer =
        std::async(std::launch::async, [&serving] { serving.run("INSERT INTO names VALUES ('Max')"); });
    newcomer.wait_for(std::chrono::milliseconds(100)); // runs immediately or waits
    // The command has read before and writes now. If another connection changed the database in
    // between, SQLite would refuse to turn the reader into a writer, so this must have been
    // prevented. Both changes are in the table at the end.
    command.run("UPDATE names SET name = 'Joueur 1'");
    EXPECT_TRUE(change.keep());
    newcomer.wait();
    EXPECT_EQ(serving.all<std::string>("SELECT name FROM names"), (std::vector<std::string>{"Joueur 1", "Max"}));
}

TEST(Host, ServesPlayersDuringACommand)
{
    const FreshUserFolder folder;
    std::string fault;
    // Declared outside of the posted function, because the future of std::async() waits in its
    // destructor. Inside, it would wait for the command while the calls still hold the database.
    std::future<int> commanded;
    std::promise<std::string> refusal;
    const auto host = Host::start({.folder = user_folder().path_of("")}, {}, open_modules, fault);
    ASSERT_TRUE(host) << fault;
    Database command(user_folder().path_of("ludo.db"));
    constexpr char CHANGE[] = "UPDATE rooms SET steps = steps + 1";
    // The function runs later and uses local variables by reference. Waiting for `refusal` below
    // keeps them alive until it is done.
    host->post([&](BackEnd& back_end) {
        const Reply reply = back_end.calls.together([&] {
            // Without rooms the update would change no rows, and the last check would fail for the
            // wrong reason.
            EXPECT_GT(back_end.database.first<int>("SELECT COUNT(*) FROM rooms"), 0);
            commanded = std::async(std::launch::async, [&] { return command.run(CHANGE); });
            commanded.wait_for(std::chrono::milliseconds(100)); // runs immediately or waits
            back_end.database.run(CHANGE);
            return Reply();
        });
        refusal.set_value(reply.refusal);
    });
    EXPECT_EQ(refusal.get_future().get(), "");
    EXPECT_GT(commanded.get(), 0);
}

TEST(Host, ReportsRefusedSignInsAndTheEndOfTheCertificate)
{
    constexpr std::int64_t DAY = 24 * 3600;
    // Two sign-ins pass at once, so three of the five are refused and counted.
    Direct direct({.sign_ins = {1, 2}});
    for (int i = 0; i < 5; i++)
        direct.sign_in(fmt::format("a text that only device {} knows", i));
    EXPECT_EQ(direct.call("health")["refused_sign_ins"], Json({{"rate_limited", 3}}));

    const FreshUserFolder folder;
    write_certificate(user_folder(), 30);
    BackEnd back_end;
    CertificateWatch watch(back_end, user_folder().path_of("chain.pem"));
    Json health;
    watch.add_to(health);
    // iso_time() takes milliseconds, and the first ten characters of its result are the date.
    EXPECT_EQ(health["certificate_ends"], iso_time((back_end.clock.unix_seconds() + 30 * DAY) * 1000).substr(0, 10));
    int warnings = 0;
    const LogCapture log([&](LogLevel, const std::string&) { warnings++; });
    // Counts all log messages, whatever their level. With 15 days left there must be none yet.
    // Five days later, with ten left, at least four have come, which leaves open on which day
    // exactly they begin.
    back_end.step(15.0 * DAY);
    EXPECT_EQ(warnings, 0);
    back_end.step(5.0 * DAY);
    EXPECT_GE(warnings, 4) << "one warning per day until the certificate is renewed";
}
