#include "engine/base/json.h"
#include "tools/bench/bench.h"
#include "tools/bench/bench_server.h"
#include <algorithm>
#include <cmath>

using Request = http::request<http::string_body>;

namespace {

/// Somebody who signs in, and then asks again as soon as he is answered, or just listens.
class Customer {
public:
    explicit Customer(asio::io_context& context) : _socket(context) { }

    void begin(int number, std::vector<double>* times)
    {
        _times = times;
        Fault fault;
        _socket.next_layer().connect(BenchServer::place(), fault);
        _socket.next_layer().set_option(Tcp::no_delay(true), fault);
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
        _request = Request(http::verb::post, "/call/" + call, 11, std::move(body));
        _request.set(http::field::host, "localhost");
        _request.set(http::field::authorization, "Bearer " + _token);
        _request.prepare_payload();
    }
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
    void _keep_asking()
    {
        _prepare("read_account", "{}");
        _asked = Steady::now();
        _ask([this] {
            _times->push_back(std::chrono::duration<double, std::milli>(Steady::now() - _asked).count());
            _keep_asking();
        });
    }
    void _listen()
    {
        _socket.set_option(websocket::stream_base::decorator(
            [this](auto& asking) { asking.set(http::field::authorization, "Bearer " + _token); }));
        _socket.async_handshake("localhost", "/socket", [this](Fault fault) {
            is_listening = !fault;
            if (!fault)
                _socket.async_read(_bytes, [](Fault, std::size_t) { }); // which also answers pings
        });
    }

    websocket::stream<Tcp::socket, false> _socket;
    std::string _token;
    Request _request;
    http::response<http::string_body> _reply;
    Bytes _bytes;
    Steady::time_point _asked;
    std::vector<double>* _times = nullptr;
};

/// Many of them, on one thread.
struct Crowd {
    Crowd(int count, std::vector<double>* times)
    {
        for (int i = 0; i < count; i++)
            customers.push_back(std::make_unique<Customer>(context));
        for (int i = 0; i < count; i++)
            customers[std::size_t(i)]->begin(i, times);
    }
    asio::io_context context{1};
    std::vector<std::unique_ptr<Customer>> customers;
};

}

/// What 100 clients experience: how many calls a second, and the milliseconds that 99 of 100 calls took at most.
static std::pair<double, double> _ask_away()
{
    constexpr double SECONDS = 3;
    static std::optional<std::pair<double, double>> known;
    if (known)
        return *known;
    const BenchServer server;
    std::vector<double> times;
    Crowd crowd(100, &times);
    crowd.context.run_for(std::chrono::seconds(1));
    times.clear();
    crowd.context.run_for(std::chrono::duration_cast<Steady::duration>(std::chrono::duration<double>(SECONDS)));
    if (times.empty())
        return {NAN, NAN};
    std::ranges::sort(times);
    known.emplace(double(times.size()) / SECONDS, times[times.size() * 99 / 100]);
    return *known;
}

MEASURE(rpc_per_second, "calls of 100 clients to the back end, over real sockets")
{
    return _ask_away().first;
}

MEASURE(rpc_p99_ms, "that 99 of 100 of these calls take at most")
{
    return _ask_away().second;
}

MEASURE(server_start_ms, "until a back end with nothing yet lets in its first client")
{
    return BenchServer().start_ms;
}

/// Processor in percent of a core, and memory, with 1,000 clients who only listen.
static std::pair<double, double> _let_them_listen()
{
    static std::optional<std::pair<double, double>> known;
    if (known)
        return *known;
    const BenchServer server;
    Crowd crowd(1000, nullptr);
    const auto is_listening = [](const auto& customer) { return customer->is_listening; };
    for (int tries = 0; tries < 100 && !std::ranges::all_of(crowd.customers, is_listening); tries++)
        crowd.context.run_for(std::chrono::milliseconds(100));
    constexpr int SECONDS = 10;
    const double before = server.process->processor_seconds();
    crowd.context.run_for(std::chrono::seconds(SECONDS));
    const double used = server.process->processor_seconds() - before;
    const bool are_all_there = std::ranges::all_of(crowd.customers, is_listening);
    known.emplace(are_all_there ? used / SECONDS * 100 : NAN, server.process->megabytes());
    return *known;
}

MEASURE(server_idle_percent, "of one core, with 1,000 clients who listen")
{
    return _let_them_listen().first;
}

MEASURE(server_idle_mb, "of memory with them")
{
    return _let_them_listen().second;
}
