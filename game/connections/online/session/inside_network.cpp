#include "game/connections/online/session/inside_network.h"
#include "engine/base/flow.h"
#include "engine/files/folder.h"
#include "engine/scene/within.h"
#include "server/base/pages.h"
#include "server/host/host.h"

static Calls::Request _as_call(const HttpRequest& request)
{
    constexpr std::string_view CALL = "/call/", BEARER = "Bearer ";
    const auto place = request.address.find(CALL);
    Calls::Request call{place == std::string::npos ? "" : request.address.substr(place + CALL.size()), request.body};
    for (const auto& [name, value] : request.headers)
        if (name == "Authorization")
            call.token = value.substr(BEARER.size());
        else if (name == "Server-Key")
            call.key = value;
    return call;
}

/// What stands at an address that is no call's.
static HttpReply _read_page(BackEnd& back_end, const HttpRequest& request)
{
    const auto path = std::min(request.address.find('/', request.address.find("://") + 3), request.address.size());
    Page page = page_of(back_end, {request.method, request.address.substr(path), request.body, "127.0.0.1"});
    if (!page.file.empty())
        page.text = Folder(page.file.parent_path()).read(page.file.filename().string()).value_or("");
    if (page.text.size() > request.most_bytes)
        return {.fault = "body limit exceeded"};
    if (request.file.empty())
        return {page.status, std::move(page.text)};
    Folder(request.file.parent_path()).write(request.file.filename().string(), page.text);
    return {page.status};
}

Task<std::optional<Endpoint>> InsideServer::reach()
{
    co_return Endpoint{"inside", 1, "http", ""};
}

/// The client's end of a socket.
class InsideNetwork::Socket final : public WebSocket {
public:
    Socket(InsideNetwork& network, std::shared_ptr<Connection> connection)
        : _network(network),
          _connection(std::move(connection))
    {
    }
    ~Socket() override
    {
        if (_network)
            _network->_send([network = _network, line = _connection->line] { network->_close(line); });
    }

    void open(const std::string& token);
    void send(std::string text) override
    {
        if (_network)
            _network->_send([network = _network, connection = _connection, text = std::move(text)] {
                if (connection->line)
                    network->back_end().calls.take_frame(*connection->line, text);
            });
    }
    void set_patience(double seconds) override { patience = seconds; }
    void ask() override
    {
        const auto answer = [connection = _connection] {
            if (connection->socket)
                connection->socket->answered.emit();
        };
        if (_network)
            _network->_send([network = _network, connection = _connection, answer] {
                if (connection->line)
                    network->_send(answer);
            });
    }

    double patience = 15;

private:
    const Weak<InsideNetwork> _network;
    const std::shared_ptr<Connection> _connection;
};

/// The back end's end of it.
class InsideNetwork::FarEnd final : public Wire {
public:
    FarEnd(InsideNetwork& network, std::shared_ptr<Connection> connection)
        : _network(network),
          _connection(std::move(connection))
    {
    }

    void send(SharedText text) override
    {
        if (text->starts_with(R"({"id")") && _network->lost_answers > 0)
            _network->lost_answers--;
        else
            _network->_send([connection = _connection, text = std::move(text)] {
                if (connection->socket)
                    connection->socket->received.emit(*text);
            });
    }
    void close(std::string reason) override
    {
        _network->_send([connection = _connection, reason = std::move(reason)] {
            if (connection->socket)
                connection->socket->closed.emit(reason);
        });
    }
    void set_patience(double seconds) override { _connection->patience = seconds; }

private:
    const Weak<InsideNetwork> _network;
    const std::shared_ptr<Connection> _connection;
};

void InsideNetwork::Socket::open(const std::string& token)
{
    BackEnd& back_end = _network->back_end();
    const bool is_refused = _network->refused_sockets > 0;
    _network->refused_sockets -= is_refused;
    const int status = is_refused ? 503 : back_end.calls.admit(token);
    if (status == 200)
        _connection->line = back_end.lines.open(
            *back_end.part<Doorkeeper>().who_shows(token), std::make_shared<FarEnd>(*_network, _connection));
    _network->_send([self = Weak<Socket>(this), status] {
        if (self && status == 200)
            return self->opened.emit();
        if (!self)
            return;
        self->_refusal = status;
        self->closed.emit("refused");
    });
}

// ---------------------------------------------------------------------------------------------------------------------

InsideNetwork::InsideNetwork(ServerSettings settings) : _settings(std::move(settings))
{
    restart();
}

InsideNetwork::~InsideNetwork() = default;

void InsideNetwork::ready()
{
    _back_end_ahead = _back_end->clock.microseconds() - tree().clock().microseconds();
    tree().collecting_replies.connect(this, &InsideNetwork::_hand_over);
}

void InsideNetwork::restart()
{
    use(nullptr); // its folder must be free
    auto back_end = std::make_shared<BackEnd>(_settings);
    open_rooms(*back_end);
    use(std::move(back_end));
}

void InsideNetwork::use(std::shared_ptr<BackEnd> back_end)
{
    _back_end = std::move(back_end);
    if (!is_in_tree())
        return;
    if (_back_end)
        _back_end_ahead = _back_end->clock.microseconds() - tree().clock().microseconds();
    end_sockets();
}

void InsideNetwork::_send(std::function<void()> arrive)
{
    _under_way.emplace_back(tree().clock().microseconds() + std::int64_t(delay * 1e6), std::move(arrive));
    if (_under_way.size() == 1 && &Tree::current() == &tree())
        _alarm.start(delay, false, Pace::REAL);
}

void InsideNetwork::_hand_over()
{
    const std::int64_t now = tree().clock().microseconds();
    _back_end->clock.set_unix_milliseconds(tree().clock().unix_milliseconds());
    _back_end->step(double(now + _back_end_ahead - _back_end->clock.microseconds()) / 1e6);
    for (std::size_t left = _under_way.size(); left > 0 && _cut_since < 0 && _under_way.front().first <= now; left--) {
        arriving.emit();
        if (_cut_since >= 0)
            break;
        const auto arrive = std::move(_under_way.front().second);
        _under_way.pop_front();
        arrive();
    }
    if (_cut_since >= 0)
        _bear_silence(double(now - _cut_since) / 1e6);
    constexpr double CUT_LOOK = 0.25;
    const double next_arrival = _cut_since >= 0 ? CUT_LOOK
        : _under_way.empty()                    ? 1e9
                                                : double(_under_way.front().first - now) / 1e6;
    _alarm.start(std::max(0.0, std::min(next_arrival, _back_end->idle_time())), false, Pace::REAL);
}

void InsideNetwork::set_cut(bool is_cut)
{
    _cut_since = is_cut ? tree().clock().microseconds() : -1;
}

void InsideNetwork::_close(const Weak<Line>& line)
{
    if (line && _back_end)
        _back_end->lines.close(*line);
}

/// Each side gives up when it has heard nothing for too long.
void InsideNetwork::_bear_silence(double seconds)
{
    for (const auto& connection : std::vector(_connections)) {
        if (seconds >= connection->patience)
            _close(connection->line);
        if (connection->socket && seconds >= connection->socket->patience)
            std::exchange(connection->socket, {})->closed.emit("nothing was heard for too long");
    }
}

void InsideNetwork::end_sockets()
{
    for (const auto& connection : std::vector(_connections)) {
        _close(connection->line);
        if (connection->socket)
            std::exchange(connection->socket, {})->closed.emit("connection reset");
    }
}

Task<HttpReply> InsideNetwork::fetch(HttpRequest request)
{
    requested.emit(request);
    const auto reply = std::make_shared<Latch<HttpReply>>();
    const auto send_back = [this, reply](HttpReply told) {
        if (lost_answers > 0)
            lost_answers--;
        else
            _send([reply, told = std::move(told)] { reply->settle(told); });
    };
    const double patience = request.patience;
    _send([this, request = std::move(request), reply, send_back] {
        if (answers.empty() && request.address.find("/call/") == std::string::npos)
            return send_back(_read_page(*_back_end, request));
        if (answers.empty())
            return _back_end->calls.take(
                _as_call(request), [send_back](int status, std::string text) { send_back({status, std::move(text)}); });
        const HttpReply scripted = std::move(answers.front());
        answers.pop_front();
        _send([reply, scripted] { reply->settle(scripted); });
    });
    const auto arrived = co_await within(patience, *reply, Pace::REAL);
    co_return arrived.value_or(HttpReply{.fault = "no answer in time", .error = ETIMEDOUT});
}

std::unique_ptr<WebSocket> InsideNetwork::open_socket(HttpRequest request)
{
    requested.emit(request);
    std::erase_if(_connections, [](const auto& known) { return !known->socket && !known->line; });
    const auto connection = _connections.emplace_back(std::make_shared<Connection>());
    auto socket = std::make_unique<Socket>(*this, connection);
    connection->socket = *socket;
    _send([self = Weak<Socket>(*socket), token = _as_call(request).token] {
        if (self)
            self->open(token);
    });
    return socket;
}
