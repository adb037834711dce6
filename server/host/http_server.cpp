#include "server/host/http_server.h"
#include "engine/net/streams.h"
#include "server/base/pages.h"
#include "server/host/host.h"
#include "server/host/lasting_wire.h"

namespace {

class Connection;

/// A network thread and its connections. Everything that concerns them happens on this thread.
class EventLoop {
public:
    // Called on the back end's thread: `send_all` hands the work to the network thread.
    void later(std::function<void()> work) { _outgoing.push_back({.work = std::move(work)}); }
    void later(std::shared_ptr<Connection> connection, SharedText text)
    {
        _outgoing.push_back({std::move(connection), std::move(text)});
    }
    void send_all();

    /// Called on the network thread. Closes one connection at a time, and lets other work run in between, as many may
    /// end at once.
    void close_later(std::shared_ptr<Connection> connection)
    {
        _closing.push_back(std::move(connection));
        if (_closing.size() == 1)
            _close_next();
    }

    asio::io_context context{1};

private:
    /// Some work, or a text to send. Most are texts, which don't need a function object each.
    struct Outgoing {
        std::shared_ptr<Connection> connection = {};
        SharedText text = {};
        std::function<void()> work = {};
    };

    void _close_next();

    const asio::executor_work_guard<asio::io_context::executor_type> _stays_open{context.get_executor()};
    std::vector<Outgoing> _outgoing;
    std::deque<std::shared_ptr<Connection>> _closing;
};

/// State that all connections share.
class SharedState {
public:
    SharedState(Host& host, const ServerSettings& settings)
        : host(host),
          settings(settings),
          buffered(settings),
          lasting_lines(std::make_shared<LastingLines>(settings))
    {
    }

    Host& host;
    const ServerSettings& settings;
    BufferedBytes buffered;
    const std::shared_ptr<LastingLines> lasting_lines;
    std::unique_ptr<asio::ssl::context> tls; ///< null if clients connect without TLS

    /// Returns false if there are too many connections, in total or from this address.
    bool admit(const std::string& address)
    {
        const std::lock_guard lock(_mutex);
        if (_count >= settings.most_connections || _of_address[address] >= settings.most_connections_of_one)
            return false;
        _count++;
        _of_address[address]++;
        return true;
    }
    void release(const std::string& address)
    {
        const std::lock_guard lock(_mutex);
        _count--;
        if (--_of_address[address] == 0)
            _of_address.erase(address);
    }

private:
    std::mutex _mutex;
    int _count = 0;
    std::unordered_map<std::string, int> _of_address;
};

/// A client's connection: it makes HTTP requests, one after the other, or carries a line.
class Connection : public Carrier {
public:
    Connection(SharedState& shared, EventLoop& loop, std::string address)
        : _shared(shared),
          _loop(loop),
          _address(std::move(address))
    {
    }
    ~Connection() override
    {
        _shared.buffered.add(-_reserved);
        _shared.release(_address);
    }

    virtual void begin() = 0;
    virtual void queue(const std::string& text) = 0;
    virtual void disconnect() = 0;

protected:
    /// Returns false if that is more than may be buffered for this client.
    bool _reserve(std::size_t bytes)
    {
        const auto more = std::int64_t(bytes);
        if (_reserved + more > _shared.buffered.limit_for_one())
            return false;
        _reserved += more;
        _shared.buffered.add(more);
        return true;
    }
    void _release(std::size_t bytes)
    {
        _reserved -= std::int64_t(bytes);
        _shared.buffered.add(-std::int64_t(bytes));
    }

    SharedState& _shared;
    EventLoop& _loop;
    const std::string _address;

private:
    std::int64_t _reserved = 0;
};

}

void EventLoop::send_all()
{
    if (!_outgoing.empty())
        asio::post(context, [all = std::exchange(_outgoing, {})] {
            for (const Outgoing& item : all)
                item.text ? item.connection->queue(*item.text) : item.work();
        });
}

void EventLoop::_close_next()
{
    asio::post(context, [this] {
        _closing.front()->disconnect();
        _closing.pop_front();
        if (!_closing.empty())
            _close_next();
    });
}

namespace {

template <class Stream> class StreamConnection final : public Connection {
public:
    template <class... Arguments>
    StreamConnection(SharedState& shared, EventLoop& loop, std::string address, Arguments&&... stream)
        : Connection(shared, loop, std::move(address)),
          _stream(std::forward<Arguments>(stream)...)
    {
    }

    void begin() override
    {
        _set_deadline(REQUEST_SECONDS);
        if constexpr (std::is_same_v<Stream, Tls>)
            _http().async_handshake(asio::ssl::stream_base::server,
                [self = _self()](Fault fault) { fault ? self->_end() : self->_read_request(); });
        else
            _read_request();
    }

    void queue(const std::string& text) override
    {
        if (_is_closing || _is_over)
            return;
        if (!_reserve(text.size() + 1))
            return _end(); // the client doesn't read, and its texts can't be buffered for ever
        if (!_queued.empty())
            _queued += '\n';
        _queued += text;
        if (!std::exchange(_is_writing, true))
            // Later, together with everything else that the client is sent now.
            asio::post(_loop.context, [self = _self()] { self->_write(); });
    }

    void disconnect() override
    {
        Fault ignored;
        socket_of(_http()).close(ignored);
        if (_is_line)
            _shared.host.post([self = _self(), has_left = _has_left](BackEnd& back_end) mutable {
                self->end_line(back_end, has_left);
                EventLoop& loop = self->_loop;
                // Destroys the connection on its thread: many may end at once, and the back end has other work.
                loop.later([self = std::move(self)] { });
            });
    }

    // The wire of a line, called on the back end's thread
    void send(SharedText text) override { _loop.later(_self(), std::move(text)); }
    void close(std::string reason) override
    {
        _loop.later([self = _self(), reason = std::move(reason)] { self->_close(reason); });
    }
    void set_patience(double seconds) override
    {
        _loop.later([self = _self(), seconds] {
            if (self->_is_over)
                return;
            self->_patience = span_of(seconds);
            self->_note_activity();
            self->_start_timer();
        });
    }

private:
    static constexpr int REQUEST_SECONDS = 30; ///< for a whole request, and between two
    static constexpr int HEADER_BYTES = 8 * 1024;

    std::shared_ptr<StreamConnection> _self() { return std::static_pointer_cast<StreamConnection>(shared_from_this()); }
    Stream& _http() { return _stream.next_layer(); }

    // -----------------------------------------------------------------------------------------------------------------
    // Timeouts

    void _set_deadline(int seconds)
    {
        _deadline = Steady::now() + std::chrono::seconds(seconds);
        _start_timer();
    }

    /// If the client's absence has to be noticed soon, it is pinged again before it has answered: a slow connection is
    /// not a dead one. Clients expect a sign of life as well, so the pause between two pings is limited however long
    /// the patience is.
    Steady::time_point _next_ping() const
    {
        constexpr Steady::duration LONGEST_SILENCE = std::chrono::seconds(20);
        const bool is_urgent = _patience < std::chrono::seconds(10);
        return std::max(_heard, _pinged) + std::min(_patience / (is_urgent ? 3 : 2), LONGEST_SILENCE);
    }

    /// Waits until the client has been silent for too long. Times are rounded up to 20 ms, so that a few clients share
    /// a timer event, which costs more than a ping. Pinging all silent clients at once would hold up the others.
    void _start_timer()
    {
        using Moments = std::chrono::duration<std::int64_t, std::ratio<1, 50>>;
        const auto due = _is_line ? std::min(_deadline, _next_ping()) : _deadline;
        _timer.expires_at(std::chrono::ceil<Moments>(due));
        _timer.async_wait([self = _self()](Fault fault) {
            if (!fault)
                self->_check_timeouts();
        });
    }

    void _check_timeouts()
    {
        const auto now = Steady::now();
        if (now >= _deadline)
            return _end();
        if (_is_line && now >= _next_ping()) {
            _pinged = now;
            if (!std::exchange(_is_pinging, true))
                _stream.async_ping({}, [self = _self()](Fault) { self->_is_pinging = false; });
        }
        _start_timer();
    }

    void _note_activity()
    {
        if (_is_closing)
            return;
        _heard = Steady::now();
        _deadline = _heard + _patience;
    }

    /// Ends the connection. Handlers that still wait for the stream keep this object alive a little longer.
    void _end()
    {
        if (std::exchange(_is_over, true))
            return;
        _timer.cancel();
        _loop.close_later(_self());
    }

    // -----------------------------------------------------------------------------------------------------------------
    // Requests

    void _read_request()
    {
        _set_deadline(REQUEST_SECONDS);
        _parser.emplace();
        _parser->body_limit(std::numeric_limits<std::uint64_t>::max()); // the limit depends on the call
        _parser->header_limit(HEADER_BYTES);
        http::async_read_header(_http(), _bytes, *_parser,
            [self = _self()](Fault fault, std::size_t) { fault ? self->_refuse_request(fault) : self->_read_body(); });
    }

    void _read_body()
    {
        const auto limit = std::uint64_t(_shared.host.most_bytes(_call_name()));
        const auto length = _parser->content_length();
        if (length && *length > limit)
            return _refuse_request(http::error::body_limit);
        if (limit > std::uint64_t(_shared.settings.most_bytes)) {
            if (!_reserve(limit)) {
                _keeps_alive = false;
                return _answer(503, R"({"message":"busy"})");
            }
            _reserved_for_body = limit;
        }
        _parser->body_limit(limit);
        http::async_read(_http(), _bytes, *_parser, [self = _self()](Fault fault, std::size_t) {
            fault ? self->_refuse_request(fault) : self->_take_request();
        });
    }

    /// The name of the requested call, or "" if the request is no call.
    std::string_view _call_name() const
    {
        constexpr std::string_view CALL = "/call/";
        const std::string_view target = view_of(_parser->get().target());
        return target.starts_with(CALL) ? target.substr(CALL.size()) : "";
    }

    void _refuse_request(Fault fault)
    {
        _keeps_alive = false;
        if (fault == http::error::body_limit)
            _answer(413, R"({"message":"too_large"})");
        else if (fault == http::error::header_limit)
            _answer(431, R"({"message":"too_large"})");
        else if (fault.category() == http::make_error_code(http::error::bad_method).category()
            && fault != http::error::end_of_stream)
            _answer(400, R"({"message":"malformed"})");
        else
            _end();
    }

    void _take_request()
    {
        constexpr std::string_view BEARER = "Bearer ";
        auto& request = _parser->get();
        _keeps_alive = request.keep_alive();
        _timer.cancel(); // there is no time limit for the back end
        const std::string_view name = _call_name(), pass = view_of(request[http::field::authorization]);
        std::string token(pass.starts_with(BEARER) ? pass.substr(BEARER.size()) : "");
        if (request.target() == "/socket" && websocket::is_upgrade(request)) {
            _wish = LineWish(view_of(request["Line"]), _shared.settings);
            return _ask_for_line(std::move(token));
        }
        if (name.empty())
            return _show_page();
        if (request.method() != http::verb::post)
            return _answer(404, R"({"message":"not_found"})");
        const auto call = std::make_shared<const Calls::Request>(
            std::string(name), request.body(), std::move(token), std::string(view_of(request["Server-Key"])), _address);
        _shared.host.post([self = _self(), call](BackEnd& back_end) {
            back_end.calls.take(*call, [self](int status, std::string text) {
                self->_loop.later([self, status, text = std::move(text)] { self->_answer(status, text); });
            });
        });
    }

    void _show_page()
    {
        const auto& request = _parser->get();
        const PageRequest page_request{std::string(view_of(request.method_string())),
            std::string(view_of(request.target())), request.body(), _address,
            fmt::format("{}://{}", _shared.tls ? "https" : "http", view_of(request[http::field::host])),
            std::string(view_of(request[http::field::accept_language]))};
        _shared.host.post([self = _self(), page_request](BackEnd& back_end) {
            const Page page = page_of(back_end, page_request);
            self->_loop.later([self, page] {
                if (!page.file.empty())
                    return self->_send_file(page);
                const std::string location = page.moved_to.empty() ? "" : "Location: " + page.moved_to + "\r\n";
                self->_answer(page.status, page.text, page.type, location);
            });
        });
    }

    /// Sends the file piece by piece, as fast as the client reads it. Nothing of it is buffered.
    void _send_file(const Page& page)
    {
        http::file_body::value_type body;
        Fault fault;
        body.open(page.file.c_str(), boost::beast::file_mode::scan, fault);
        if (fault)
            return _answer(404, R"({"message":"not_found"})");
        const auto file = std::make_shared<http::response<http::file_body>>(http::status::ok, 11);
        file->body() = std::move(body);
        file->set(http::field::content_type, page.type);
        if (page.seconds_kept > 0)
            file->set(http::field::cache_control, fmt::format("max-age={}", page.seconds_kept));
        file->keep_alive(_keeps_alive);
        file->prepare_payload();
        _send_on(file, std::make_shared<http::response_serializer<http::file_body>>(*file));
    }
    void _send_on(const std::shared_ptr<http::response<http::file_body>>& file,
        const std::shared_ptr<http::response_serializer<http::file_body>>& rest)
    {
        _set_deadline(REQUEST_SECONDS);
        http::async_write_some(_http(), *rest, [self = _self(), file, rest](Fault fault, std::size_t) {
            if (fault)
                self->_end();
            else if (!rest->is_done())
                self->_send_on(file, rest);
            else
                self->_keeps_alive ? self->_read_request() : self->_linger();
        });
    }

    /// `more` are additional headers, each with its line break.
    void _answer(
        int status, std::string_view text, std::string_view type = "application/json", std::string_view more = "")
    {
        _set_deadline(REQUEST_SECONDS);
        _release(std::exchange(_reserved_for_body, 0));
        if (text.size() > std::size_t(_shared.settings.most_bytes)) {
            if (!_reserve(text.size())) {
                _keeps_alive = false;
                return _answer(503, R"({"message":"busy"})");
            }
            _reserved_for_answer = text.size();
        }
        const std::string_view reason = view_of(http::obsolete_reason(http::status(status)));
        _outgoing = fmt::format("HTTP/1.1 {} {}\r\nContent-Type: {}\r\nCache-Control: no-store\r\n"
                                "Content-Length: {}\r\n{}{}\r\n{}",
            status, reason, type, text.size(), more, _keeps_alive ? "" : "Connection: close\r\n", text);
        asio::async_write(_http(), asio::buffer(_outgoing), [self = _self()](Fault fault, std::size_t) {
            if (const std::size_t buffered = std::exchange(self->_reserved_for_answer, 0)) {
                self->_release(buffered);
                self->_outgoing = std::string();
            }
            if (fault)
                self->_end();
            else if (self->_keeps_alive)
                self->_read_request();
            else
                self->_linger();
        });
    }

    /// Reads what the client still sends before closing the connection. Otherwise the client might never read the
    /// answer.
    void _linger()
    {
        constexpr int LINGER_SECONDS = 2;
        if (!_is_lingering) {
            _is_lingering = true;
            _set_deadline(LINGER_SECONDS);
            Fault ignored;
            socket_of(_http()).shutdown(Tcp::socket::shutdown_send, ignored);
        }
        _bytes.clear();
        socket_of(_http()).async_read_some(_bytes.prepare(HEADER_BYTES),
            [self = _self()](Fault fault, std::size_t) { fault ? self->_end() : self->_linger(); });
    }

    // -----------------------------------------------------------------------------------------------------------------
    // A line

    void _ask_for_line(std::string token)
    {
        _shared.host.post([self = _self(), token = std::move(token)](BackEnd& back_end) {
            const int status = admit(back_end, token, self->_wish);
            self->_loop.later([self, status, token] {
                if (status == 200)
                    return self->_open_line(token);
                self->_keeps_alive = false;
                self->_answer(status,
                    status == 401       ? R"({"message":"not_signed_in"})"
                        : status == 410 ? R"({"message":"line_over"})"
                                        : R"({"message":"busy"})");
            });
        });
    }

    void _open_line(const std::string& token)
    {
        _set_deadline(REQUEST_SECONDS);
        _stream.auto_fragment(false);
        _stream.read_message_max(std::size_t(_shared.settings.most_bytes));
        _stream.control_callback([this](auto, auto) { _note_activity(); });
        _stream.async_accept(_parser->get(), [self = _self(), token](Fault fault) {
            if (fault)
                return self->_end();
            self->_parser.reset();
            self->_is_line = true;
            self->_note_activity();
            self->_shared.host.post([self, token](BackEnd& back_end) {
                self->begin_line(back_end, token, self->_wish, self->_address, self->_shared.lasting_lines);
            });
            self->_listen();
        });
    }

    void _listen()
    {
        if (_is_closing)
            return; // closing the stream also reads from it
        _stream.async_read(_bytes, [self = _self()](Fault fault, std::size_t) {
            // The client has closed the line, or sent something invalid, which it would send again over a new
            // connection.
            self->_has_left = fault.category() == Fault(websocket::error::closed).category();
            if (fault)
                return self->_end();
            self->_note_activity();
            const auto data = self->_bytes.cdata();
            const auto text = std::make_shared<const Calls::Text>(
                std::string_view(static_cast<const char*>(data.data()), data.size()));
            self->_bytes.consume(data.size());
            self->_shared.host.post([self, text](BackEnd& back_end) {
                self->take_frame(back_end, *text);
                // The next frame is read only now, else frames would pile up here. This also frees `text` on the
                // network thread.
                self->_loop.later([self, text] { self->_listen(); });
            });
        });
    }

    /// Sends all queued texts as one frame, as a frame costs more than its contents.
    void _write()
    {
        _sending.swap(_queued);
        _stream.async_write(asio::buffer(_sending), [self = _self()](Fault fault, std::size_t) {
            if (fault)
                return self->_end();
            self->_release(self->_sending.size() + 1);
            self->_sending.clear();
            if (!self->_queued.empty())
                return self->_write();
            self->_is_writing = false;
            if (self->_is_closing)
                self->_send_close();
        });
    }

    void _close(const std::string& reason)
    {
        if (std::exchange(_is_closing, true) || _is_over)
            return;
        _reason = reason;
        if (!_is_writing)
            _send_close();
    }

    void _send_close()
    {
        constexpr int CLOSE_SECONDS = 5;
        _set_deadline(CLOSE_SECONDS);
        _stream.async_close({websocket::close_code::policy_error, _reason}, [self = _self()](Fault) { self->_end(); });
    }

    websocket::stream<Stream, false> _stream;
    Bytes _bytes;
    Steady::time_point _deadline;
    asio::steady_timer _timer{_loop.context};
    bool _is_over = false;

    std::optional<http::request_parser<http::string_body>> _parser;
    std::string _outgoing;
    std::size_t _reserved_for_body = 0; ///< 0 unless the body is longer than `most_bytes`
    std::size_t _reserved_for_answer = 0; ///< 0 unless the answer is longer than `most_bytes`
    bool _keeps_alive = true;
    bool _is_lingering = false;

    bool _is_line = false;
    LineWish _wish;
    bool _has_left = false; ///< the client won't come back to the line
    Steady::duration _patience = std::chrono::seconds(int(Line::PATIENCE));
    Steady::time_point _heard, _pinged; ///< when the client last sent something, and was last pinged
    bool _is_pinging = false;
    std::string _queued, _sending; ///< texts for the client, one per line
    bool _is_writing = false;
    bool _is_closing = false;
    std::string _reason;
};

/// Opens the port and distributes the connections among the network threads.
class AsioHttpServer final : public HttpServer {
public:
    AsioHttpServer(Host& host, const ServerSettings& settings, int threads)
        : _shared(host, settings),
          _loops(std::size_t(std::max(1, threads)))
    {
    }
    ~AsioHttpServer() override { stop(); }

    std::string listen(const Address& address)
    {
        Fault fault;
        // If one of the two is missing, that is a mistake and reported below.
        if (!address.certificate.empty() || !address.private_key.empty()) {
            _shared.tls = std::make_unique<asio::ssl::context>(asio::ssl::context::tls_server);
            _shared.tls->set_options(asio::ssl::context::no_tlsv1 | asio::ssl::context::no_tlsv1_1, fault);
            _shared.tls->use_certificate_chain_file(address.certificate.string(), fault);
            if (fault)
                return fmt::format(
                    "cannot use the certificate \"{}\": {}.", address.certificate.string(), fault.message());
            _shared.tls->use_private_key_file(address.private_key.string(), asio::ssl::context::pem, fault);
            if (fault)
                return fmt::format(
                    "cannot use the private key \"{}\": {}.", address.private_key.string(), fault.message());
        }
        const auto ip_address = asio::ip::make_address(address.host, fault);
        if (fault)
            return fmt::format("\"{}\" is not an IP address.", address.host);
        const Tcp::endpoint endpoint(ip_address, std::uint16_t(address.port));
        _acceptor.open(endpoint.protocol(), fault);
        _acceptor.set_option(Tcp::acceptor::reuse_address(true), fault);
        _acceptor.bind(endpoint, fault);
        if (!fault)
            _acceptor.listen(asio::socket_base::max_listen_connections, fault);
        if (fault)
            return fmt::format("cannot listen on port {} of {}: {}.", address.port, address.host, fault.message());
        _port = _acceptor.local_endpoint(fault).port();
        _accept();
        for (EventLoop& loop : _loops)
            _threads.emplace_back([&loop] { loop.context.run(); });
        return "";
    }

    int port() const override { return _port; }
    void send_all() override
    {
        for (EventLoop& loop : _loops)
            loop.send_all();
    }
    void stop() override
    {
        for (EventLoop& loop : _loops)
            loop.context.stop();
        for (std::thread& thread : _threads)
            thread.join();
        _threads.clear();
    }

private:
    void _accept()
    {
        EventLoop& loop = _loops[_next++ % _loops.size()];
        _acceptor.async_accept(loop.context, [this, &loop](Fault fault, Tcp::socket socket) {
            if (!fault)
                return _begin_connection(loop, std::move(socket));
            // The system allows no more connections: new clients wait until others have left.
            _pause.expires_after(std::chrono::milliseconds(100));
            _pause.async_wait([this](Fault fault) {
                if (!fault)
                    _accept();
            });
        });
    }

    /// Accepts the next connection once the network thread has begun this one, so that many new clients don't hold up
    /// the others.
    void _begin_connection(EventLoop& loop, Tcp::socket socket)
    {
        Fault fault;
        const std::string address = _counted_address(socket.remote_endpoint(fault).address());
        socket.set_option(Tcp::no_delay(true), fault);
        if (fault || !_shared.admit(address))
            return _accept();
        asio::post(loop.context, [this, &loop, address, socket = std::move(socket)]() mutable {
            std::shared_ptr<Connection> connection;
            if (_shared.tls)
                connection =
                    std::make_shared<StreamConnection<Tls>>(_shared, loop, address, std::move(socket), *_shared.tls);
            else
                connection = std::make_shared<StreamConnection<Tcp::socket>>(_shared, loop, address, std::move(socket));
            connection->begin();
            _accept();
        });
    }

    /// The address for which connections are counted. An IPv6 address loses its last 64 bits, as each household has a
    /// whole range.
    static std::string _counted_address(const asio::ip::address& address)
    {
        if (address.is_v6() && address.to_v6().is_v4_mapped())
            return _counted_address(asio::ip::make_address_v4(asio::ip::v4_mapped, address.to_v6()));
        if (address.is_loopback())
            return "127.0.0.1";
        if (address.is_v4())
            return address.to_string();
        auto bytes = address.to_v6().to_bytes();
        std::fill(bytes.begin() + 8, bytes.end(), 0);
        return asio::ip::make_address_v6(bytes).to_string();
    }

    SharedState _shared;
    std::vector<EventLoop> _loops;
    Tcp::acceptor _acceptor{_loops.front().context};
    asio::steady_timer _pause{_loops.front().context};
    std::size_t _next = 0;
    int _port = 0;
    std::vector<std::thread> _threads;
};

}

std::unique_ptr<HttpServer> HttpServer::open(
    Host& host, const ServerSettings& settings, const Address& address, std::string& fault)
{
    auto server = std::make_unique<AsioHttpServer>(host, settings, address.threads);
    fault = server->listen(address);
    return fault.empty() ? std::move(server) : nullptr;
}
