/*
 * Lets 10,000 players lose their connections to a server process at nearly the same moment, and
 * measures how long four others wait for replies meanwhile. Four threads first bring the players
 * in, each with its own share and its own context. Then the neighbours start to ask, and four new
 * threads break and resume the connections of the same players. The neighbours are stopped only
 * after these threads have ended. The result counts only if every group arrived completely in both
 * rounds.
 */
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "tools/bench/bench.h"
#include "tools/bench/bench_server.h"
#include <algorithm>
#include <atomic>
#include <cmath>
#include <thread>

namespace {

constexpr int GROUPS = 4;

/// Signs in over an open connection, and returns the token.
std::string sign_in(Tcp::socket& socket, const std::string& device)
{
    http::request<http::string_body> request(
        http::verb::post, "/call/sign_in_device", 11, fmt::format(R"({{"device":"{}"}})", device));
    request.set(http::field::host, "localhost");
    request.prepare_payload();
    Fault fault;
    http::write(socket, request, fault);
    Bytes bytes;
    http::response<http::string_body> reply;
    http::read(socket, bytes, reply, fault);
    return text_in(parse_json(reply.body()).value_or(Json()), "token");
}

/// A player whose connection breaks, and who resumes the same line at once.
class Passenger {
public:
    explicit Passenger(asio::io_context& context) : _context(context) { }

    // Connecting and signing in block the thread. Only the upgrade to a socket is asynchronous, so
    // it completes later, in Passengers::arrive().
    void begin(int number)
    {
        const auto connection = std::make_shared<Connection>(_context);
        Fault fault;
        connection->socket.next_layer().connect(BenchServer::place(), fault);
        _token = sign_in(connection->socket.next_layer(), fmt::format("device number {:06}", number));
        _open(connection, "new");
    }
    void lose_connection()
    {
        Fault ignored;
        Tcp::socket& lost = _connection->socket.next_layer();
        lost.set_option(asio::socket_base::linger(true, 0), ignored); // frees the port at once
        lost.close(ignored);
        // Stays false until a "line" message comes in again, so that arrive() waits for the new
        // connection instead of counting the old one.
        _is_here = false;
        const auto connection = std::make_shared<Connection>(_context);
        connection->socket.next_layer().async_connect(BenchServer::place(), [this, connection](Fault fault) {
            // Asks to go on where the lost connection ended: with the line "a7" and three other
            // messages heard, this sends "a7 3".
            if (!fault)
                _open(connection, fmt::format("{} {}", _line, _heard));
        });
    }
    bool is_here() const { return _is_here; }

private:
    // Owned by the handlers that wait on it as well as by the passenger, so a replaced connection
    // lives until its last handler has ended.
    struct Connection {
        explicit Connection(asio::io_context& context) : socket(context) { }
        websocket::stream<Tcp::socket, false> socket;
        Bytes bytes;
    };

    // The upgrade carries the token from the first sign-in, so a passenger who comes back doesn't
    // sign in again.
    void _open(const std::shared_ptr<Connection>& connection, const std::string& line)
    {
        _connection = connection;
        connection->socket.set_option(websocket::stream_base::decorator([this, line](auto& upgrade) {
            upgrade.set(http::field::authorization, "Bearer " + _token);
            upgrade.set("Line", line);
        }));
        connection->socket.async_handshake("localhost", "/socket", [this, connection](Fault fault) {
            if (!fault)
                _listen(connection);
        });
    }
    void _listen(const std::shared_ptr<Connection>& connection)
    {
        connection->socket.async_read(connection->bytes, [this, connection](Fault fault, std::size_t) {
            // Closing the socket makes its pending read fail, which ends this chain of reads. The
            // comparison also ends it for a connection that has been replaced.
            if (fault || connection != _connection)
                return;
            const auto data = connection->bytes.cdata();
            // One frame can hold several messages, one on each line, and each counts by itself. A
            // message that names the line isn't counted.
            for (const std::string& text : split({static_cast<const char*>(data.data()), data.size()}, "\n"))
                if (!text.starts_with(R"({"line")"))
                    _heard++;
                else {
                    _line = text_in(parse_json(text).value_or(Json()), "line");
                    _is_here = true;
                }
            connection->bytes.consume(data.size());
            _listen(connection);
        });
    }

    asio::io_context& _context;
    std::shared_ptr<Connection> _connection;
    std::string _token, _line;
    // Goes on counting across connections, as the number sent on resuming covers the whole line.
    int _heard = 0;
    bool _is_here = false;
};

/// The passengers that one thread handles.
struct Passengers {
    Passengers(int first, int count)
    {
        for (int i = first; i < first + count; i++)
            all.emplace_back(std::make_unique<Passenger>(context))->begin(i);
    }
    // Runs the handlers until everyone is connected, for at most 1000 rounds of 20 ms, which is 20
    // seconds. Returns false if someone is still missing then.
    bool arrive()
    {
        const auto is_here = [](const auto& passenger) { return passenger->is_here(); };
        for (int tries = 0; tries < 1000 && !std::ranges::all_of(all, is_here); tries++)
            context.run_for(std::chrono::milliseconds(20));
        return std::ranges::all_of(all, is_here);
    }

    // Declared before the passengers so that it is destroyed after them, as their sockets refer to
    // it. Only one thread at a time runs it, hence the 1.
    asio::io_context context{1};
    std::vector<std::unique_ptr<Passenger>> all;
};

/// A player who stays connected. Sends one call after another until it is stopped, and notes the longest time until a
/// reply, in milliseconds. A reply's time is limited to the CPU time that the back end has used meanwhile, as this
/// program's own load would distort it otherwise.
class Neighbour {
public:
    Neighbour(int number, const Process& back_end)
        : _back_end(back_end),
          _thread([this, number](const std::stop_token& end) { _ask(number, end); })
    {
    }
    double longest_wait()
    {
        // `_longest` isn't atomic, so it may be read only after the join. This also means that the
        // method can be called just once: joining a second time would throw.
        _thread.request_stop();
        _thread.join();
        return _longest;
    }

private:
    void _ask(int number, const std::stop_token& end)
    {
        asio::io_context context;
        websocket::stream<Tcp::socket, false> socket(context);
        Fault fault;
        socket.next_layer().connect(BenchServer::place(), fault);
        socket.next_layer().set_option(Tcp::no_delay(true), fault);
        const std::string token = sign_in(socket.next_layer(), fmt::format("neighbour {:06}", number));
        socket.set_option(websocket::stream_base::decorator(
            [&token](auto& upgrade) { upgrade.set(http::field::authorization, "Bearer " + token); }));
        socket.handshake("localhost", "/socket", fault);
        const std::string question = R"({"id":1,"call":"read_account"})";
        while (!fault && !end.stop_requested()) {
            const double worked_before = _back_end.processor_seconds();
            const auto asked_at = Steady::now();
            socket.write(asio::buffer(question), fault);
            // The back end may send other messages first, so frames are appended until the reply
            // is among them. `heard` starts empty for each question, which is why all of them can
            // use the same id.
            for (std::string heard; !fault && heard.find(R"({"id":1,"status":200)") == std::string::npos;) {
                auto bytes = asio::dynamic_buffer(heard);
                socket.read(bytes, fault);
            }
            const double waited = std::chrono::duration<double>(Steady::now() - asked_at).count();
            // If the reply took 30 ms but the back end worked for only 12 ms in that time, 12 ms
            // count.
            _longest = std::max(_longest, std::min(waited, _back_end.processor_seconds() - worked_before) * 1e3);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        if (fault)
            _longest = NAN;
    }

    const Process& _back_end;
    double _longest = 0;
    // Must stay the last member: the thread uses the others as soon as it starts.
    std::jthread _thread;
};

}

MEASURE(comeback_wait_ms, "longest wait of other players while 10,000 players lose their connections and reconnect")
{
    constexpr int COUNT = 10'000;
    const BenchServer server;
    std::vector<std::unique_ptr<Passengers>> groups(GROUPS);
    std::atomic<int> arrived = 0;
    // Returns only when all groups are done, because the vector of threads joins them as it is
    // destroyed. Each thread needs its own copy of `i`, which the loop goes on changing.
    const auto with_all = [&](const std::function<void(int)>& work) {
        std::vector<std::jthread> threads;
        for (int i = 0; i < GROUPS; i++)
            threads.emplace_back([&, i] {
                work(i);
                arrived += groups[std::size_t(i)]->arrive();
            });
    };
    // Group 1, for example, gets the players 2500 to 4999.
    with_all([&](int i) { groups[std::size_t(i)] = std::make_unique<Passengers>(i * COUNT / GROUPS, COUNT / GROUPS); });
    std::vector<std::unique_ptr<Neighbour>> neighbours;
    for (int i = 0; i < GROUPS; i++)
        neighbours.push_back(std::make_unique<Neighbour>(i, *server.process));
    with_all([&](int i) {
        // This only begins the new connections. Their handlers run in the arrive() that follows in
        // the same thread.
        for (const auto& passenger : groups[std::size_t(i)]->all)
            passenger->lose_connection();
    });
    double longest = 0;
    for (const auto& neighbour : neighbours)
        longest = std::max(longest, neighbour->longest_wait());
    // Each complete group adds 1 in each round, so 8 means that nobody was left behind.
    return arrived == 2 * GROUPS ? longest : NAN;
}
