/*
 * Carries requests and socket texts between the game and a back end in the same process, by
 * queueing closures in place of real traffic. fetch(), open_socket() and both ends of a Connection
 * hand their work to _send(), which gives it a time of arrival. _deliver() then steps the back
 * end, runs what is due and lets connections time out. A Socket owns its Connection, which refers
 * back to it weakly, so that either end can go first. A cut holds the queue back, whereas a dead
 * connection drops what arrives for it.
 */
#include "game/connections/online/session/inside_network.h"
#include "engine/base/flow.h"
#include "engine/files/folder.h"
#include "engine/scene/within.h"
#include "server/base/pages.h"
#include "server/host/host.h"
#include "server/host/lasting_wire.h"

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

/// Answers requests that aren't calls, such as those for pages.
static HttpReply _read_page(BackEnd& back_end, const HttpRequest& request)
{
    const auto path = std::min(request.address.find('/', request.address.find("://") + 3), request.address.size());
    Page page = page_of(back_end, {request.method, request.address.substr(path), request.body, "127.0.0.1"});
    if (!page.file.empty())
        page.text = Folder(page.file.parent_path()).read(page.file.filename().string()).value_or("");
    // Checked before anything is written, so a page that is too long leaves no file behind.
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
    Socket(std::shared_ptr<Connection> connection, double patience)
        : _connection(std::move(connection)),
          _patience(patience)
    {
    }
    ~Socket() override;

    void send(std::string text) override;
    void set_patience(double seconds) override;
    void ping() override;
    /// Returns false if the client gives up after this many seconds without data.
    bool accept_silence(double silence)
    {
        // With a patience of 15, the socket reports silence from 10 s on and gives up at 15 s.
        // With a patience of 0, even a silence of 0 is too long, so the next check closes the
        // socket, but without reporting silence.
        const bool is_silent = silence > 0 && silence >= _patience * 2 / 3;
        if (std::exchange(_is_silent, is_silent) != is_silent)
            silence_changed.emit(is_silent);
        return silence < _patience;
    }
    void end(const std::string& reason, int refusal)
    {
        _refusal = refusal;
        closed.emit(reason);
    }

private:
    const std::shared_ptr<Connection> _connection;
    double _patience;
    bool _is_silent = false;
};

/// The connection itself, and the back end's end of it.
class InsideNetwork::Connection final : public Carrier {
public:
    explicit Connection(InsideNetwork& network) : _network(network), _since(network._now()) { }

    void send(SharedText text) override
    {
        // Only texts that begin with an id count as answers here. With lost_answers at 1, the
        // first of them arrives as "{}", and the next one arrives whole.
        if (_network && _network->lost_answers > 0 && text->starts_with(R"({"id")")) {
            _network->lost_answers--;
            text = std::make_shared<const std::string>("{}"); // the client still has to count a text
        }
        pass([text = std::move(text)](Connection& here) {
            if (here.socket)
                here.socket->received.emit(*text);
        });
    }
    void close(std::string reason) override
    {
        pass([reason = std::move(reason)](Connection& here) { here.close_client_end(reason); });
    }
    void set_patience(double seconds) override { _patience = seconds; }

    /// Calls `arrive` at the other end, unless the connection breaks before.
    void pass(std::function<void(Connection&)> arrive)
    {
        // The closure holds the connection, because its socket may be destroyed before the text
        // arrives. Whether the connection is dead is asked on arrival, so what was on its way when
        // it died is lost too.
        if (_network)
            _network->_send([self = shared_from_this(), this, arrive = std::move(arrive)] {
                if (_network && !_is_dead)
                    arrive(*this);
            });
    }
    void open(const HttpRequest& request);
    void receive(const std::string& text)
    {
        if (_is_served)
            take_frame(_network->back_end(), text);
    }
    void close_client_end(const std::string& reason, int refusal = 0)
    {
        // The reference is cleared before the signal goes out. A handler that closes or destroys
        // the socket therefore finds nothing left to close, and the client hears of the end once.
        if (const auto ended = std::exchange(socket, {}))
            ended->end(reason, refusal);
    }
    void close_server_end(bool has_left)
    {
        if (std::exchange(_is_served, false) && _network && _network->_back_end)
            end_line(*_network->_back_end, has_left);
    }
    bool is_over() const { return !socket && !_is_served; }
    bool is_dead() const { return _is_dead; }
    void go_silent()
    {
        _is_dead = true;
        _since = _network->_now();
    }
    /// Lets each side give up if it has received nothing for too long.
    void check_silence()
    {
        const std::int64_t cut_since = _network->_cut_since;
        // Silence counts from the later of the two times: a connection opened at second 10, during
        // a cut that began at second 4, has been silent for 15 s at second 25. If it is neither
        // cut nor dead, silence is 0.
        const double silence =
            _is_dead || cut_since >= 0 ? double(_network->_now() - std::max(_since, cut_since)) / 1e6 : 0;
        if (socket && !socket->accept_silence(silence)) {
            // The other end learns of this only if the message gets through. After a cut it
            // arrives late; on a dead connection it is dropped, and the back end has to run out of
            // its own patience below.
            pass([](Connection& there) { there.close_server_end(false); });
            close_client_end("connection timed out");
        }
        if (_is_served && silence >= _patience) {
            pass([](Connection& here) { here.close_client_end("connection reset"); });
            close_server_end(false);
        }
    }

    Weak<Socket> socket;

private:
    const Weak<InsideNetwork> _network;
    std::int64_t _since; ///< when it was opened, or died
    double _patience = Line::PATIENCE; ///< the back end's
    bool _is_served = false; ///< the back end's end is open
    bool _is_dead = false; ///< nothing passes any more
};

InsideNetwork::Socket::~Socket()
{
    // If the connection has already closed this end, the reference is empty and the back end isn't
    // told again. A patience of 0 means that the client gave the connection up, so it doesn't
    // count as leaving.
    if (_connection->socket == this)
        _connection->pass([has_left = _patience > 0](Connection& there) { there.close_server_end(has_left); });
}

void InsideNetwork::Socket::send(std::string text)
{
    _connection->pass([text = std::move(text)](Connection& there) { there.receive(text); });
}

void InsideNetwork::Socket::set_patience(double seconds)
{
    _patience = seconds;
    _connection->pass([](Connection&) { }); // the silence is only checked when something arrives
}

void InsideNetwork::Socket::ping()
{
    _connection->pass([](Connection& there) {
        there.pass([](Connection& here) {
            if (here.socket)
                here.socket->ponged.emit();
        });
    });
}

void InsideNetwork::Connection::open(const HttpRequest& request)
{
    // The client may have dropped the socket while the request was on its way. Then no line
    // begins.
    if (!socket)
        return;
    BackEnd& back_end = _network->back_end();
    const std::string token = _as_call(request).token;
    LineWish wish;
    for (const auto& [name, value] : request.headers)
        if (name == "Line")
            wish = LineWish(value, back_end.settings);
    const bool is_refused = _network->refused_sockets > 0;
    _network->refused_sockets -= is_refused;
    const int status = is_refused ? 503 : admit(back_end, token, wish);
    if (status != 200)
        return pass([status](Connection& here) { here.close_client_end("refused", status); });
    // Queued before begin_line(), so that the client sees the socket open before the first text of
    // the line arrives.
    pass([](Connection& here) {
        if (here.socket)
            here.socket->opened.emit();
    });
    _is_served = true;
    begin_line(back_end, token, wish, "", std::make_shared<LastingLines>(back_end.settings));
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
    tree().collecting_replies.connect(this, &InsideNetwork::_deliver);
}

void InsideNetwork::restart()
{
    use(nullptr); // its folder must be free
    auto back_end = std::make_shared<BackEnd>(_settings);
    open_modules(*back_end);
    use(std::move(back_end));
}

void InsideNetwork::use(std::shared_ptr<BackEnd> back_end)
{
    _back_end = std::move(back_end);
    // The constructor gets here before there is a tree whose clock could be read. ready() then
    // takes the difference between the clocks.
    if (!is_in_tree())
        return;
    if (_back_end)
        _back_end_ahead = _back_end->clock.microseconds() - tree().clock().microseconds();
    end_sockets();
}

void InsideNetwork::_send(std::function<void()> arrive)
{
    // Only the front of the queue is ever looked at, so the order of sending is kept even if
    // `delay` shrinks: a text sent with no delay waits behind one that still needs 2 s.
    _under_way.emplace_back(_now() + std::int64_t(delay * 1e6), std::move(arrive));
    if (_under_way.size() == 1 && &Tree::current() == &tree())
        _alarm.start(delay, false, Pace::REAL);
}

void InsideNetwork::_deliver()
{
    const std::int64_t now = _now();
    _back_end->clock.set_unix_milliseconds(tree().clock().unix_milliseconds());
    // Steps the back end by what it lags behind. With the tree at 5 s, a lead of 2 s and the back
    // end at 6.9 s, that is 0.1 s. If another game's tree has already stepped a shared back end
    // this far, the step is 0.
    _back_end->step(double(now + _back_end_ahead - _back_end->clock.microseconds()) / 1e6);
    // Counts the entries beforehand, so that answers queued by an arrival wait for the next call
    // instead of keeping the loop busy for ever.
    for (std::size_t left = _under_way.size(); left > 0 && _cut_since < 0 && _under_way.front().first <= now; left--) {
        arriving.emit();
        // A listener of `arriving` may have cut the connection just now. The entry then stays in
        // the queue.
        if (_cut_since >= 0)
            break;
        const auto arrive = std::move(_under_way.front().second);
        _under_way.pop_front();
        arrive();
    }
    // Works on a copy, because a handler of a closed socket may open a new one, which changes
    // _connections.
    for (const auto& connection : std::vector(_connections))
        connection->check_silence();
    const bool is_silent = _cut_since >= 0 || std::ranges::any_of(_connections, &Connection::is_dead);
    constexpr double SECONDS_BETWEEN_CHECKS = 0.25;
    const double next_arrival = is_silent ? SECONDS_BETWEEN_CHECKS
        : _under_way.empty()              ? 1e9
                                          : double(_under_way.front().first - now) / 1e6;
    // Wakes for whichever comes first, the next arrival or the back end's own work. During a cut
    // the queue doesn't matter, but silence has to be measured, so the wait is at most 0.25 s.
    _alarm.start(std::max(0.0, std::min(next_arrival, _back_end->idle_time())), false, Pace::REAL);
}

std::int64_t InsideNetwork::_now() const
{
    return tree().clock().microseconds();
}

void InsideNetwork::set_cut(bool is_cut)
{
    // Once the cut ends, overdue entries arrive in the next _deliver(), in their old order.
    _cut_since = is_cut ? _now() : -1;
}

void InsideNetwork::break_sockets()
{
    for (const auto& connection : std::vector(_connections)) {
        // Tells the back end that the client hasn't left, unlike end_sockets(), which says that it
        // has and refuses the client with 410.
        connection->close_server_end(false);
        connection->close_client_end("connection reset");
    }
}

void InsideNetwork::silence_sockets()
{
    for (const auto& connection : _connections)
        connection->go_silent();
}

void InsideNetwork::end_sockets()
{
    constexpr int GONE = 410; // the answer to attempts to resume such a line
    for (const auto& connection : std::vector(_connections)) {
        connection->close_server_end(true);
        connection->close_client_end("connection reset", GONE);
    }
}

Task<HttpReply> InsideNetwork::fetch(HttpRequest request)
{
    requested.emit(request);
    const auto reply = std::make_shared<Latch<HttpReply>>();
    const auto send_back = [this, reply](HttpReply answer) {
        // The latch is never settled for a lost answer, so the caller waits until its patience
        // runs out, though the back end has carried out the call.
        if (lost_answers > 0)
            lost_answers--;
        else
            _send([reply, answer = std::move(answer)] { reply->settle(answer); });
    };
    const double patience = request.patience;
    _send([this, request = std::move(request), reply, send_back] {
        if (answers.empty() && request.address.find("/call/") == std::string::npos)
            return send_back(_read_page(*_back_end, request));
        if (answers.empty())
            return _back_end->calls.take(
                _as_call(request), [send_back](int status, std::string text) { send_back({status, std::move(text)}); });
        // Taken when the request arrives, not when it is sent. Scripted replies don't reach the
        // back end and don't use up lost_answers.
        const HttpReply scripted = std::move(answers.front());
        answers.pop_front();
        _send([reply, scripted] { reply->settle(scripted); });
    });
    const auto arrived = co_await within(patience, *reply, Pace::REAL);
    co_return arrived.value_or(HttpReply{.fault = "no reply in time", .error = ETIMEDOUT});
}

std::unique_ptr<WebSocket> InsideNetwork::open_socket(HttpRequest request)
{
    requested.emit(request);
    std::erase_if(_connections, [](const auto& one) { return one->is_over(); });
    const auto connection = _connections.emplace_back(std::make_shared<Connection>(*this));
    auto socket = std::make_unique<Socket>(connection, request.patience);
    // Must be set before the request arrives, since open() does nothing for a connection without a
    // socket.
    connection->socket = *socket;
    connection->pass([request = std::move(request)](Connection& there) { there.open(request); });
    return socket;
}
