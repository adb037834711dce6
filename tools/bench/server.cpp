/*
 * Puts load on a separate server process over real sockets, and measures calls, purchases, its
 * start and its idle cost. A Crowd holds many Customers on one io_context. Each signs in, then
 * either sends one call after another or opens a websocket and listens. Replies are handled only
 * while the context runs, on the calling thread, so the shared list of times needs no lock.
 */
#include "engine/base/json.h"
#include "game/shared/goods/good.h"
#include "tools/bench/bench.h"
#include "tools/bench/bench_server.h"
#include <algorithm>
#include <cmath>

using Request = http::request<http::string_body>;

namespace {

/// The next call of a client. Only the time of calls with `is_timed` is recorded.
struct Wish {
    // The defaults are the call that a Crowd sends if it gets no `wish` function.
    std::string call = "read_account", body = "{}";
    bool is_timed = true;
};

/// A client that signs in. Then it either sends the next call after each reply, or only listens.
class Customer {
public:
    explicit Customer(asio::io_context& context) : _socket(context) { }

    /// `wish` returns the next call for a client's number and the count of replies so far.
    void begin(int number, std::vector<double>* times, Wish (*wish)(int number, int step))
    {
        // A null `times` makes this a customer that only listens, and `wish` is then not used.
        _times = times;
        _wish = wish;
        _number = number;
        Fault fault;
        _socket.next_layer().connect(BenchServer::place(), fault);
        // Otherwise TCP could hold back small packets to join them, which would add to the
        // measured times.
        _socket.next_layer().set_option(Tcp::no_delay(true), fault);
        // Doubled braces stand for single ones: customer 7 sends {"device":"device number
        // 000007"}.
        _prepare("sign_in_device", fmt::format(R"({{"device":"device number {:06}"}})", number));
        _ask([this] {
            _token = text_in(parse_json(_reply.body()).value_or(Json()), "token");
            _times ? _keep_asking() : _listen();
        });
    }
    bool is_listening = false;

private:
    void _prepare(const std::string& call, std::string body)
    {
        // 11 means HTTP 1.1, which keeps the connection open, so one socket serves all calls of a
        // customer.
        _request = Request(http::verb::post, "/call/" + call, 11, std::move(body));
        _request.set(http::field::host, "localhost");
        _request.set(http::field::authorization, "Bearer " + _token);
        // Sets the content length from the body, so it has to come after the body is in place.
        _request.prepare_payload();
    }
    // Sends `_request`, reads the answer into `_reply`, then calls `then`. Both members are in use
    // until that moment, so a customer may have only one call under way. After a fault `then` is
    // not called, and the customer falls silent.
    template <class Then> void _ask(Then then)
    {
        http::async_write(_socket.next_layer(), _request, [this, then](Fault fault, std::size_t) {
            _reply = {};
            if (!fault)
                http::async_read(_socket.next_layer(), _bytes, _reply, [then](Fault fault, std::size_t) {
                    if (!fault)
                        then();
                });
        });
    }
    // Goes round through the handler of `_ask`. The context calls that handler later, not from
    // within this method, so the stack does not grow with the number of calls.
    void _keep_asking()
    {
        const Wish wish = _wish(_number, _step++);
        _prepare(wish.call, wish.body);
        // Taken after the request has been built, so that its making is not counted.
        _asked = Steady::now();
        // Copies what it needs, since `wish` is gone when the reply arrives.
        _ask([this, is_timed = wish.is_timed, signs_in = wish.call == "sign_in_device"] {
            // A new sign-in replaces the token, so the calls after it belong to the new player.
            if (signs_in)
                _token = text_in(parse_json(_reply.body()).value_or(Json()), "token");
            if (is_timed && !_reply.body().starts_with(R"({"ok":false)")) // refused calls are not recorded
                _times->push_back(std::chrono::duration<double, std::milli>(Steady::now() - _asked).count());
            _keep_asking();
        });
    }
    // Turns the connection that was used to sign in into a websocket. The decorator adds the token
    // to the upgrade request.
    void _listen()
    {
        _socket.set_option(websocket::stream_base::decorator(
            [this](auto& upgrade) { upgrade.set(http::field::authorization, "Bearer " + _token); }));
        _socket.async_handshake("localhost", "/socket", [this](Fault fault) {
            is_listening = !fault;
            if (!fault)
                _socket.async_read(_bytes, [](Fault, std::size_t) { }); // reading also answers pings
        });
    }

    // `false` leaves out support for compressed messages.
    websocket::stream<Tcp::socket, false> _socket;
    std::string _token;
    Request _request;
    http::response<http::string_body> _reply;
    Bytes _bytes;
    Steady::time_point _asked;
    std::vector<double>* _times = nullptr;
    Wish (*_wish)(int number, int step) = nullptr;
    int _number = 0, _step = 0;
};

/// Many customers on one thread.
struct Crowd {
    Crowd(int count, std::vector<double>* times, Wish (*wish)(int, int) = [](int, int) { return Wish(); })
    {
        for (int i = 0; i < count; i++)
            customers.push_back(std::make_unique<Customer>(context));
        for (int i = 0; i < count; i++)
            customers[std::size_t(i)]->begin(i, times, wish);
    }
    // Declared before the customers and so destroyed after them, because their sockets use it.
    asio::io_context context{1};
    std::vector<std::unique_ptr<Customer>> customers;
};

}

constexpr int SECONDS = 3;

/// Records the replies that arrive within SECONDS, after a warm-up.
static void _record(Crowd& crowd, std::vector<double>& times)
{
    // Connections and sign-ins settle in this second. Its times are thrown away.
    crowd.context.run_for(std::chrono::seconds(1));
    times.clear();
    crowd.context.run_for(std::chrono::seconds(SECONDS));
}

/// Returns how many calls 100 clients can make per second, and the time in milliseconds that 99% of the calls stay
/// below.
static std::pair<double, double> _measure_calls()
{
    // Two measurements share one run, and the second takes the kept result. A run without replies
    // is not kept, so the next call tries again.
    static std::optional<std::pair<double, double>> result;
    if (result)
        return *result;
    const BenchServer server;
    // Has to outlive the crowd, whose customers hold a pointer to it.
    std::vector<double> times;
    Crowd crowd(100, &times);
    _record(crowd, times);
    if (times.empty())
        return {NAN, NAN};
    std::ranges::sort(times);
    // With 30,000 replies this gives 10,000 calls a second and the time at index 29,700. The index
    // stays below the size for any list that is not empty.
    result.emplace(double(times.size()) / SECONDS, times[times.size() * 99 / 100]);
    return *result;
}

MEASURE(rpc_per_second, "calls of 100 clients to the back end, over real sockets")
{
    return _measure_calls().first;
}

MEASURE(rpc_p99_ms, "time within which 99 of 100 calls are answered, with 100 clients")
{
    return _measure_calls().second;
}

/// Buys everything there is, then starts again as another player.
static Wish _next_purchase(int number, int step)
{
    // Collected once, on the first call. Goods without a price and those whose id starts with
    // "offer_" are left out.
    static const auto sold = [] {
        std::vector<std::string> ids;
        for (const Good* good : all_goods())
            if (good->has_price() && !good->id.starts_with("offer_"))
                ids.push_back(good->id);
        return ids;
    }();
    // A round is one sign-in, two calls that set the coins and gems, then one purchase of each
    // good. With 10 goods it has 13 steps, so step 27 is place 1 of round 2.
    const int round = step / int(sold.size() + 3), place = step % int(sold.size() + 3);
    // The round is part of the device name, so each round signs in under a new one. This call and
    // the next two are not timed and do not count as purchases.
    if (place == 0)
        return {"sign_in_device", fmt::format(R"({{"device":"shopper number {:06} {:06}"}})", number, round), false};
    if (place < 3)
        return {"rpc_economy_debug", fmt::format(R"({{"currency":"{}","set":1000000}})", place == 1 ? "coins" : "gems"),
            false};
    return {"rpc_economy_purchase", fmt::format(R"({{"item_id":"{}"}})", sold[std::size_t(place - 3)])};
}

MEASURE(purchases_per_second, "purchases of 100 clients, each on disk before the reply")
{
    const BenchServer server({"--development"});
    std::vector<double> times;
    Crowd crowd(100, &times, _next_purchase);
    _record(crowd, times);
    return times.empty() ? NAN : double(times.size()) / SECONDS;
}

MEASURE(server_start_ms, "start of a server with no data, until it accepts connections")
{
    return BenchServer().start_ms;
}

/// Returns the CPU use in percent of one core, and the memory, with 1,000 clients that only listen.
static std::pair<double, double> _measure_listeners()
{
    static std::optional<std::pair<double, double>> result;
    if (result)
        return *result;
    const BenchServer server;
    Crowd crowd(1000, nullptr);
    const auto is_listening = [](const auto& customer) { return customer->is_listening; };
    // Waits until all clients listen, for at most 100 × 0.1 = 10 seconds.
    for (int tries = 0; tries < 100 && !std::ranges::all_of(crowd.customers, is_listening); tries++)
        crowd.context.run_for(std::chrono::milliseconds(100));
    // Hides the file's SECONDS of 3 within this function.
    constexpr int SECONDS = 10;
    const double before = server.process->processor_seconds();
    crowd.context.run_for(std::chrono::seconds(SECONDS));
    // Leaves out the cost of starting and signing in. For example, 0.5 seconds used in 10 are 5
    // percent.
    const double used = server.process->processor_seconds() - before;
    const bool are_all_there = std::ranges::all_of(crowd.customers, is_listening);
    result.emplace(are_all_there ? used / SECONDS * 100 : NAN, server.process->megabytes());
    return *result;
}

MEASURE(server_idle_percent, "percent of one core used by a server with 1,000 clients that only listen")
{
    return _measure_listeners().first;
}

MEASURE(server_idle_mb, "memory used by a server with 1,000 clients that only listen")
{
    return _measure_listeners().second;
}
