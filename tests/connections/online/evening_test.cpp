/*
 * Starts a real server and two games as child processes and lets them play two matches, while the
 * test's own process runs the proxy between them. The children get the proxy's port, the room code
 * and the progress of the evening through pipes, which therefore exist before the games are
 * forked. The proxy comes last, because its thread and sockets belong to the test's process alone.
 * The test waits for a stage, then silences or delays the traffic. A game passes if its process
 * exits with 0.
 */
#include "engine/net/internet.h"
#include "engine/scene/mailbox.h"
#include "server/host/folder_lock.h"
#include "server/host/host.h"
#include "tests/connections/online/match_table.h"
#include <arpa/inet.h>
#include <csignal>
#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// Two games and a server play a whole evening. Each is a process of its own, and the network between them changes. With
// LUDO_EVENING=600, the players stay in their room for ten minutes of real time.

static const char* const LENGTH = std::getenv("LUDO_EVENING");
/// How fast the games' clocks run. The server and the network use real time.
static const double SPEED = LENGTH ? 1 : 4;

// Makes a loopback address in network byte order. With port 0, a bind lets the system choose a
// free port.
static sockaddr_in _port(int port)
{
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(std::uint16_t(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
}

namespace {

/// A proxy between the games and their server.
class Road {
public:
    // Binds to port 0 and then asks the socket which port it got. The thread starts last, because
    // `_carry` uses the listening socket and the other members.
    explicit Road(int to) : _to(to), _gate(::socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address = _port(0);
        socklen_t size = sizeof address;
        ::bind(_gate, reinterpret_cast<sockaddr*>(&address), size);
        ::listen(_gate, 20);
        ::getsockname(_gate, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        _thread = std::thread([this] {
            while (!_is_over)
                _carry();
        });
    }
    // Joins the thread before closing anything, since `_carry` uses these sockets until its last
    // round ends.
    ~Road()
    {
        _is_over = true;
        _thread.join();
        for (const Way& way : _ways)
            ::close(way.from), ::close(way.to);
        ::close(_gate);
    }

    int port = 0;
    /// Imitates a phone that changes its network: existing connections fall silent without being closed, and new ones
    /// work.
    void change() { _has_changed = true; }
    std::atomic<bool> is_held_up = false; ///< data is delivered once it is false again

private:
    // One connection of a game, `from` its side and `to` the server. A silent way stays so: it is
    // no longer polled, and both sockets stay open until the proxy is destroyed.
    struct Way {
        int from, to;
        bool is_silent = false;
    };

    // Does one round of forwarding. Only the proxy's thread touches `_ways` while it runs; the
    // test's thread reaches it through the atomic flags.
    void _carry()
    {
        // The exchange takes each request once, so connections accepted from here on are not
        // silenced by it.
        if (_has_changed.exchange(false))
            for (Way& way : _ways)
                way.is_silent = true;
        // Both lists share their index: what arrives at `ready[i]` goes to `partners[i]`. Entry 0
        // is the listening socket, which has no partner. The poll below ends after 2 ms even
        // without traffic, so that the flags are noticed soon.
        std::vector<pollfd> ready{{_gate, POLLIN, 0}};
        std::vector<int> partners{-1};
        // While the data is held up, it waits unread in the sockets and is not lost. New
        // connections are still accepted.
        for (const Way& way : _ways)
            if (!way.is_silent && !is_held_up) {
                ready.insert(ready.end(), {{way.from, POLLIN, 0}, {way.to, POLLIN, 0}});
                partners.insert(partners.end(), {way.to, way.from});
            }
        ::poll(ready.data(), ready.size(), 2);
        if (ready[0].revents) {
            const int from = ::accept(_gate, nullptr, nullptr), to = ::socket(AF_INET, SOCK_STREAM, 0);
            const sockaddr_in address = _port(_to);
            ::connect(to, reinterpret_cast<const sockaddr*>(&address), sizeof address);
            // The new way isn't in `ready` yet, so its first bytes are forwarded in the next
            // round.
            _ways.push_back({from, to});
        }
        for (std::size_t i = 1; i < ready.size(); i++) {
            char bytes[16'384];
            // A size of 0 means that the sender has closed its side. Without an event the size is
            // -1, and nothing is done.
            const auto size = ready[i].revents ? ::recv(ready[i].fd, bytes, sizeof bytes, 0) : -1;
            if (size > 0)
                ::send(partners[i], bytes, std::size_t(size), MSG_NOSIGNAL);
            else if (size == 0)
                _end(ready[i].fd);
        }
    }
    // Closes both sides, so that the end of one connection reaches the partner too.
    void _end(int socket)
    {
        const auto way =
            std::ranges::find_if(_ways, [&](const Way& way) { return way.from == socket || way.to == socket; });
        if (way == _ways.end())
            return;
        ::close(way->from);
        ::close(way->to);
        _ways.erase(way);
    }

    const int _to, _gate;
    std::vector<Way> _ways;
    std::atomic<bool> _has_changed = false, _is_over = false;
    std::thread _thread;
};

/// Finds the server behind the proxy.
class FarServer final : public HomeServer {
public:
    explicit FarServer(int port) : _port(port) { }
    Task<std::optional<Endpoint>> reach() override { co_return Endpoint{"127.0.0.1", _port, "http", ""}; }

private:
    const int _port;
};

/// One of the two games. A failure is written to stderr and ends the process.
class Guest {
public:
    Guest(int port, std::uint64_t seed) : _player(nullptr, seed)
    {
        Tree& tree = _player.tree;
        tree.start_service<Mailbox>();
        tree.provide_service<Network>(tree.start_service<Internet>());
        tree.provide_service<HomeServer>(tree.start_service<FarServer>(port));
        // Joins the room again after each reconnection, as long as `_room` is set. `open_room` and
        // `enter` set it, and `play` clears it.
        _player.manager->socket_connected.connect([this] { // the room's screen does the same
            if (!_room.empty())
                _player.manager->join_match_by_id_async(_room, OnlineMatchType::PRIVATE);
        });
    }

    // Runs the game until the condition holds, and fails after that many seconds of real time. The
    // condition is checked before each step, so nothing is stepped if it holds already.
    void wait_for(const char* step, double seconds, const std::function<bool()>& is_so)
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        for (auto last = std::chrono::steady_clock::now(); !is_so();) {
            const auto now = std::chrono::steady_clock::now();
            if (now > end)
                fail(step);
            _player.tree.make_current();
            // The game advances by the real time since the last step, times the speed. At speed 4,
            // a pause of 2 ms becomes 8 ms of game time.
            _player.tree.step(SPEED * std::chrono::duration<double>(now - std::exchange(last, now)).count());
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    template <class T> T done(const char* step, const Task<T>& task)
    {
        wait_for(step, 60, [&] { return task.is_done(); });
        return task.result();
    }
    // Leaves with `_exit`, so that the child doesn't run the exit handlers it inherited from the
    // test process. The status 1 shows up in `Process::result`.
    [[noreturn]] static void fail(const char* step)
    {
        std::fprintf(stderr, "an evening ended early: %s\n", step);
        ::_exit(1);
    }

    void get_online()
    {
        if (!done("getting online", _player.manager->ensure_online_ready_async()))
            fail("nobody is there");
    }
    std::string open_room()
    {
        const std::string code = done("opening a room", _player.manager->create_private_match_async(4, Json::object()));
        _room = _player.manager->match_id;
        return code;
    }
    void enter(const std::string& code)
    {
        if (!done("entering the room", _player.manager->join_match_by_code_async(code)).ok)
            fail("the room is closed");
        _room = _player.manager->match_id;
    }
    // Needs the lobby state of the room that was entered, with two seats in it.
    bool sees_both() const
    {
        return _player.manager->match_id == _room
            && dictionary_in(_player.manager->last_lobby_state, "seats").size() == 2;
    }
    /// Checks that both players are in the room for that time, except for short gaps after a change of network.
    void sit(double seconds)
    {
        constexpr double LONGEST_GAP = 25;
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        while (std::chrono::steady_clock::now() < end) {
            wait_for("both in the room", LONGEST_GAP, [&] { return sees_both(); });
            // The counter starts anew for each moment. It lets the values 0 to 100 pass, so the
            // game takes 101 steps before the seats are checked again.
            wait_for("a moment", 10, [&, i = 0]() mutable { return i++ > 100; });
        }
        // The time may run out during a gap, and the match should begin with both players present.
        wait_for("both in the room", LONGEST_GAP, [&] { return sees_both(); });
    }
    void begin() { _player.manager->send_start_now(); }
    // `longest_wait` covers the time until the host starts the match, so the other player needs a
    // longer one. `has_begun` is called once, before the first move.
    void play(double longest_wait = 60, const std::function<void()>& has_begun = [] { })
    {
        wait_for("the match begins", longest_wait, [&] { return _player.match != nullptr; });
        // From now on, a reconnection must not join the room again.
        _room.clear();
        _player.interruptions.clear(); // drops messages about connections that were lost before
        has_begun();
        wait_for("the match ends", 240, [&] {
            _player.act();
            return _player.is_done();
        });
        // Without a ranking the match did not end properly, so the collected interruptions are
        // reported as the reason.
        if (_player.ranking.empty())
            fail(_player.interruptions.c_str());
    }
    // Clears what the last match left behind. Otherwise the next `play` would take the old match
    // for the new one, and its ranking for a result.
    void get_up()
    {
        _player.match->queue_free();
        _player.match = nullptr;
        _player.ranking.clear();
        const auto leaving = _player.manager->leave_match_async();
        wait_for("leaving", 10, [&] { return !leaving.is_running(); });
    }

private:
    TablePlayer _player;
    std::string _room;
};

/// Runs `work` in a process of its own.
class Process {
public:
    // The child never returns from this constructor: it runs the work and exits with 1 if an
    // expectation failed in it. Only the parent goes on with the test.
    explicit Process(const std::function<void()>& work) : _id(::fork())
    {
        if (_id == 0) {
            work();
            ::_exit(testing::Test::HasFailure());
        }
    }
    // Ends the process if nobody has asked for its result, for example after a failed assertion.
    // The server, which never ends by itself, is stopped here as well.
    ~Process()
    {
        if (!_is_over)
            ::kill(_id, SIGKILL), ::waitpid(_id, nullptr, 0);
    }
    // Returns the raw wait status. It is 0 only after an exit with 0, so a crash counts as a
    // failure too.
    int result()
    {
        int status = 0;
        ::waitpid(_id, &status, 0);
        _is_over = true;
        return status;
    }

private:
    const pid_t _id;
    bool _is_over = false;
};

}

TEST(Evening, NoPlayerLosesTheirSeatWithoutLeaving)
{
    const double length = LENGTH ? std::atof(LENGTH) : 9;
    const FreshUserFolder folder;
    const std::filesystem::path place = user_folder().path_of("server");
    const Process server([&] {
        std::string fault;
        const auto host =
            Host::start({.folder = place, .calls = {1e6, 1e6}, .frames = {1e6, 1e6}}, {}, open_modules, fault);
        while (host)
            ::pause();
    });
    // The server writes its port into the folder once it can be reached.
    while (FolderLock::read(place).port == 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    int codes[2], ports[2], stages[2];
    for (int* pipe : {codes, ports, stages})
        ASSERT_EQ(::pipe(pipe), 0);
    // Blocks until the test has written the proxy's port. Each game takes one number out of the
    // pipe.
    const auto port = [&] {
        int port = 0;
        return ::read(ports[0], &port, sizeof port) == sizeof port ? port : 0;
    };
    // Codes travel in blocks of this fixed size, filled up with zeros. A code of 6 characters is
    // followed by 10 zeros, and the reader's string ends at the first.
    constexpr std::size_t CODE = 16;
    // The host announces when both players are in the room, and when the match begins.
    const auto announce_stage = [&] { EXPECT_EQ(::write(stages[1], "!", 1), 1); };
    // Gives up after four minutes, so a game that died early fails the test instead of blocking
    // it.
    const auto wait_for_stage = [&] {
        pollfd ready{stages[0], POLLIN};
        char stage = 0;
        return ::poll(&ready, 1, 240'000) == 1 && ::read(stages[0], &stage, 1) == 1;
    };
    Process host([&] {
        Guest guest(port(), 1);
        guest.get_online();
        for (int match = 0; match < 2; match++) {
            std::string code = guest.open_room();
            code.resize(CODE);
            if (::write(codes[1], code.data(), CODE) != CODE)
                Guest::fail("no pipe");
            guest.wait_for("the other comes", 60, [&] { return guest.sees_both(); });
            // The host writes three stages in all: the full room, then the beginning of each
            // match. The test reads the first two.
            if (match == 0)
                announce_stage();
            guest.sit(match == 0 ? length : 1);
            guest.begin();
            guest.play(60, announce_stage);
            guest.get_up();
        }
    });
    Process other([&] {
        Guest guest(port(), 2);
        guest.get_online();
        for (int match = 0; match < 2; match++) {
            char code[CODE + 1] = {};
            if (::read(codes[0], code, CODE) != CODE)
                Guest::fail("no code");
            guest.enter(code);
            // The host sits in the room for `length` seconds before it starts the match, so this
            // player waits that much longer.
            guest.play(length + 60);
            guest.get_up();
        }
    });
    Road road(FolderLock::read(place).port);
    for (int i = 0; i < 2; i++)
        ASSERT_EQ(::write(ports[1], &road.port, sizeof road.port), sizeof road.port);
    ASSERT_TRUE(wait_for_stage());
    // With the usual 9 seconds, the network changes after 3, which leaves about 6 for the players
    // to come back while the host checks the seats.
    std::this_thread::sleep_for(std::chrono::duration<double>(length / 3));
    road.change();
    ASSERT_TRUE(wait_for_stage());
    road.is_held_up = true; // the player is in a tunnel
    std::this_thread::sleep_for(std::chrono::seconds(1));
    road.is_held_up = false;
    EXPECT_EQ(host.result(), 0);
    EXPECT_EQ(other.result(), 0);
}
