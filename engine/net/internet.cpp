/*
 * Runs HTTP requests and WebSockets on one network thread and posts their results to the main
 * thread through the Mailbox. A request parses its address, reuses an idle connection or looks up
 * the host, tries its addresses and shakes hands, then writes and reads. A WebSocket is split in
 * two: `InternetSocket` on the main thread posts calls to a `NetworkHalf`, which posts signals
 * back. The idle connections and the set of silent servers are touched on the network thread
 * alone, so they have no locks. Pending handlers hold shared pointers that keep their exchange or
 * network half alive.
 */
#include "engine/net/internet.h"
#include "engine/base/flow.h"
#include "engine/net/streams.h"
#include "engine/scene/mailbox.h"
#include "engine/scene/tree.h"
#include <deque>
#include <set>
#include <thread>

namespace {

/// The parts of a URL such as "https://example.com:8080/path?query".
struct Url {
    bool is_secure = false;
    std::string host, port;
    std::string path; ///< with the query
    std::string authority; ///< host and port as they are written in the URL, which the `Host` header repeats

    bool parse(std::string_view address)
    {
        // Removes the prefix if it is there. The comma expression makes the result true in that
        // case, whatever is left of the address.
        const auto take = [&](std::string_view beginning) {
            return address.starts_with(beginning) && (address.remove_prefix(beginning.size()), true);
        };
        is_secure = take("https://");
        if (!is_secure && !take("http://"))
            return false;
        address = address.substr(0, address.find('#')); // the fragment is never sent
        // Without a path `find_first_of` returns npos, which `min` turns into the length.
        // "example.com?x=1" is cut before the "?", and the path becomes "/?x=1".
        const auto host_end = std::min(address.find_first_of("/?"), address.size());
        path = address.substr(host_end);
        if (!path.starts_with('/'))
            path.insert(0, "/");
        host = authority = address.substr(0, host_end);
        port = is_secure ? "443" : "80";
        const auto colon = host.rfind(':');
        // A colon before a "]" belongs to an IPv6 address. "[::1]" therefore keeps the default
        // port, while "[::1]:8080" is split into "[::1]" and "8080".
        if (colon != host.npos && host.find(']', colon) == host.npos) {
            port = host.substr(colon + 1);
            host.resize(colon);
        }
        if (host.starts_with('[') && host.ends_with(']')) // an IPv6 address
            host = host.substr(1, host.size() - 2);
        return !host.empty() && !port.empty() && host.find_first_of("@ \r\n") == host.npos
            && path.find_first_of(" \r\n") == path.npos;
    }
    // The key for idle connections. The scheme isn't part of it, as secure and plain connections
    // are kept in separate lists.
    std::string origin() const { return host + " " + port; }
};

/// True if the server has sent nothing since its last reply, and hasn't closed the connection either.
static bool _is_quiet(Tcp::socket& socket)
{
    char next = 0;
    // Peeking leaves the byte in the socket. A closed connection gives 0 and unexpected data gives
    // 1, so only an error that means "nothing yet" counts as quiet. For TLS this looks at the raw
    // socket, below the encryption.
    return ::recv(socket.native_handle(), &next, 1, MSG_PEEK | MSG_DONTWAIT) < 0 && (errno == EAGAIN || errno == EINTR);
}

/// Idle connections that can be reused.
template <class Stream> class IdleConnections {
public:
    void keep(const std::string& origin, std::unique_ptr<Stream> stream)
    {
        _all.push_back({origin, std::move(stream), Steady::now()});
    }
    std::unique_ptr<Stream> take(const std::string& origin)
    {
        static constexpr auto LONGEST = std::chrono::seconds(10); // servers close them sooner or later
        // Every call clears out old and lost connections of all servers, not just of this one, so
        // no timer is needed for that. Erasing an entry destroys its stream, which closes the
        // socket.
        std::erase_if(_all, [](const Entry& entry) {
            return entry.since < Steady::now() - LONGEST || !_is_quiet(socket_of(*entry.stream));
        });
        for (Entry& entry : _all)
            if (entry.origin == origin) {
                // The order of the entries doesn't matter, so the last one fills the gap and
                // nothing has to be shifted.
                std::swap(entry, _all.back());
                auto stream = std::move(_all.back().stream);
                _all.pop_back();
                return stream;
            }
        return nullptr;
    }
    void forget(const std::string& origin)
    {
        std::erase_if(_all, [&](const Entry& entry) { return entry.origin == origin; });
    }

private:
    struct Entry {
        std::string origin;
        std::unique_ptr<Stream> stream;
        Steady::time_point since;
    };
    std::vector<Entry> _all;
};

}

// Owns the network thread with its context and everything that connections share. `Internet` and
// each `InternetSocket` hold it by shared pointer, so the context outlives all of them.
class Internet::Thread {
public:
    // The thread runs before the certificates are set up, but nobody can post work until the
    // constructor has returned.
    Thread() : _thread([this] { context.run(); })
    {
        Fault ignored;
        // If the system's certificates can't be loaded, nothing is reported here. The handshakes
        // fail later, as no issuer can be verified.
        tls.set_default_verify_paths(ignored);
        tls.set_verify_mode(asio::ssl::verify_peer, ignored);
    }
    ~Thread() { stop(); }
    // May be called twice, by the destructor of `Internet` and by this one. The second post is
    // never run, and `joinable` prevents a second join.
    void stop()
    {
        // Posted, so that sockets that were just destroyed can still send their goodbye.
        asio::post(context, [this] { context.stop(); });
        if (_thread.joinable())
            _thread.join();
    }
    template <class Stream> IdleConnections<Stream>& idle()
    {
        if constexpr (std::is_same_v<Stream, Tls>)
            return _idle_secure;
        else
            return _idle;
    }

    /// Remembers a server that has accepted a connection and then sent nothing, as a hanging program does. Other
    /// addresses are tried before it.
    void note_silent(Tcp::socket& socket)
    {
        // Fails if the socket isn't connected, for example after a timeout during the look-up.
        // Then there is no server to remember.
        Fault fault;
        const auto endpoint = socket.remote_endpoint(fault);
        if (!fault)
            silent.insert(endpoint);
    }

    // Entries stay for the life of the thread. They only change the order in which `_connect`
    // tries addresses; none is left out.
    std::set<Tcp::endpoint> silent;
    asio::io_context context{1};
    asio::ssl::context tls{asio::ssl::context::tls_client};

private:
    IdleConnections<Tcp::socket> _idle;
    IdleConnections<Tls> _idle_secure;
    // Without this, `run` would return as soon as nothing is pending, and requests posted later
    // would never start.
    asio::executor_work_guard<asio::io_context::executor_type> _work{context.get_executor()};
    // Declared last, because the thread starts in the initializer and uses the context and the
    // work guard at once.
    std::thread _thread;
};

template <class Stream, class Context, class Secrets>
static std::unique_ptr<Stream> _stream_in(Context& context, Secrets& secrets)
{
    if constexpr (std::is_same_v<Stream, Tls>)
        return std::make_unique<Tls>(context, secrets);
    else
        return std::make_unique<Tcp::socket>(context);
}

// A plain connection is ready immediately. This overload lets `_connect` treat both kinds of
// stream alike.
template <class Next> static void _handshake(Tcp::socket&, const Url&, Next next)
{
    next(Fault());
}
template <class Next> static void _handshake(Tls& stream, const Url& url, Next next)
{
    Fault fault;
    // Tells the server which host is wanted, so that one with several sites can choose the right
    // certificate. Both this and the verification must be set before the handshake starts.
    SSL_set_tlsext_host_name(stream.native_handle(), url.host.c_str());
    stream.set_verify_callback(asio::ssl::host_name_verification(url.host), fault);
    stream.async_handshake(asio::ssl::stream_base::client, next);
}

/// Returns the code for HttpReply::error.
static int _code_of(Fault fault)
{
    // These two share a category with the errors about malformed replies, but they mean that the
    // connection ended, so they don't become EBADMSG. A reply over the body limit does.
    const bool is_lost = fault == http::error::end_of_stream || fault == http::error::partial_message;
    const bool is_about_reply = fault.category() == Fault(http::error::bad_version).category();
    return is_about_reply && !is_lost ? EBADMSG : fault.value();
}

/// Describes an error, including problems with a certificate, which the server's operator can solve.
static std::string _reason_of(Fault fault, Tcp::socket&)
{
    return fault.message();
}
static std::string _reason_of(Fault fault, Tls& stream)
{
    const long problem = SSL_get_verify_result(stream.native_handle());
    // This is also the result if no certificate has been checked yet, so a refused connection is
    // described by its own message.
    if (problem == X509_V_OK)
        return fault.message();
    const bool has_other_name = problem == X509_V_ERR_UNSPECIFIED; // only the host name is checked here
    return fmt::format("{}: {}", fault.message(),
        has_other_name ? "the certificate is for another host name" : X509_verify_cert_error_string(problem));
}

namespace {

/// Resolves a host name on a thread that nobody waits for: the system can take many seconds and can't be interrupted.
/// That thread owns nothing but this result.
struct LookUp {
    std::string host, port;
    Tcp::resolver::results_type found;
    Fault fault;
    // Set after `found` and `fault` have been written. The network thread uses them once it sees
    // true here, which makes both visible to it.
    std::atomic<bool> is_done = false;

    void run()
    {
        // A context of its own, as the network's may be destroyed while the system is still
        // resolving.
        asio::io_context context;
        found = Tcp::resolver(context).resolve(host, port, fault);
        is_done = true;
    }
};

}

// Polls every 5 milliseconds, so the detached thread needs no access to the network's context.
// `next` is called from a timer handler even if the result is there already, never from within
// this call.
template <class Next>
static void _await_look_up(asio::steady_timer& timer, const std::shared_ptr<LookUp>& look_up, Next next)
{
    timer.expires_after(std::chrono::milliseconds(look_up->is_done ? 0 : 5));
    timer.async_wait([&timer, look_up, next](Fault fault) {
        // If the timer was cancelled, its fault goes to `next` at once. The other thread goes on,
        // and its shared pointer keeps the result alive until it ends.
        if (fault || look_up->is_done)
            next(fault ? fault : look_up->fault, look_up->found);
        else
            _await_look_up(timer, look_up, next);
    });
}

template <class Next> static void _look_up(asio::steady_timer& timer, const Url& url, Next next)
{
    const auto look_up = std::make_shared<LookUp>(url.host, url.port);
    Fault fault;
    // Only a test whether the host is a numeric address; the parsed value isn't used.
    asio::ip::make_address(url.host, fault);
    if (fault)
        std::thread([look_up] { look_up->run(); }).detach();
    else
        look_up->run(); // an IP address takes no time
    _await_look_up(timer, look_up, next);
}

namespace {

/// Connects to the address of a host that answers first. A dead machine doesn't even refuse, so the next address is
/// tried while it keeps silent.
template <class Next> class ConnectionAttempts : public std::enable_shared_from_this<ConnectionAttempts<Next>> {
public:
    ConnectionAttempts(asio::steady_timer& timer, std::vector<Tcp::endpoint> found, Next next)
        : _timer(timer),
          _found(std::move(found)),
          _untried(_found.begin()),
          _next(std::move(next))
    {
    }

    // Starts the next address while the earlier attempts go on. If the first two of three
    // addresses keep silent, attempts start after 0, 300 and 600 milliseconds. A refusal starts
    // the next one without waiting.
    void try_next()
    {
        constexpr auto HEAD_START = std::chrono::milliseconds(300), FOR_LONG = std::chrono::milliseconds(3'600'000);
        if (_untried != _found.end()) {
            Tcp::socket& socket = _sockets.emplace_back(_timer.get_executor());
            socket.async_connect(*_untried++,
                [self = this->shared_from_this(), &socket](Fault fault) { self->_take_result(socket, fault); });
        }
        // After the last address a wait must still be pending, as cancelling the timer is how the
        // caller gives up. If it ever expires, `try_next` finds nothing to try and waits again.
        _timer.expires_after(_untried == _found.end() ? FOR_LONG : HEAD_START);
        // Restarting the timer completes the old wait with a fault. Its turn is outdated by then,
        // so that fault isn't taken for a cancellation by the caller.
        _timer.async_wait([self = this->shared_from_this(), turn = ++_turn](Fault fault) {
            if (turn == self->_turn) // otherwise the timer was restarted
                fault ? self->_end(fault) : self->try_next();
        });
    }

private:
    void _take_result(Tcp::socket& socket, Fault fault)
    {
        // Sockets closed by `_end` still report their results here.
        if (_is_over)
            return;
        // The first success ends the race. A refusal counts as failure only when every address has
        // refused; the last fault is then reported.
        if (!fault || ++_refusals == _found.size())
            _end(fault, &socket);
        else if (_untried != _found.end())
            try_next();
    }
    void _end(Fault fault, Tcp::socket* reached = nullptr)
    {
        _is_over = true;
        // Outdates the pending wait. Otherwise the cancellation below would make its handler call
        // `_end`, and thereby `_next`, a second time.
        _turn++;
        _timer.cancel();
        for (Tcp::socket& socket : _sockets) {
            Fault ignored;
            if (fault || &socket != reached)
                socket.close(ignored);
        }
        // Comes last, as `reached` points into `_sockets` and the callee moves the socket out of
        // there.
        _next(fault, reached);
    }

    asio::steady_timer& _timer;
    const std::vector<Tcp::endpoint> _found;
    // Must be declared after `_found`, as the constructor initializes it from there.
    std::vector<Tcp::endpoint>::const_iterator _untried;
    const Next _next;
    // A deque, because pending attempts hold references to its sockets and `emplace_back` must not
    // move them.
    std::deque<Tcp::socket> _sockets;
    std::size_t _refusals = 0;
    int _turn = 0;
    bool _is_over = false;
};

}

/// Calls `next` with the result. `next` must keep the other arguments alive until then. Cancel `timer` to give up:
/// `next` is then called with a fault, or without one if the connection is made at that moment.
template <class Thread, class Stream, class Next>
static void _connect(Thread& thread, asio::steady_timer& timer, Stream& stream, const Url& url, Next next)
{
    const auto start_stream = [&stream, &url, next](Fault fault, Tcp::socket* reached) {
        if (fault)
            return next(fault);
        socket_of(stream) = std::move(*reached);
        // Small messages are sent without waiting for more data. A fault here is dropped and
        // doesn't stop the connection.
        socket_of(stream).set_option(Tcp::no_delay(true), fault);
        _handshake(stream, url, next);
    };
    _look_up(timer, url, [&thread, &timer, start_stream](Fault fault, const auto& found) {
        if (fault)
            return start_stream(fault, nullptr);
        std::vector<Tcp::endpoint> endpoints;
        // Two passes keep the resolver's order within each group: if B of A, B and C has been
        // silent, the order becomes A, C, B.
        for (const bool are_silent : {false, true})
            for (const Tcp::endpoint endpoint : found)
                if (thread.silent.contains(endpoint) == are_silent)
                    endpoints.push_back(endpoint);
        std::make_shared<ConnectionAttempts<decltype(start_stream)>>(timer, std::move(endpoints), start_stream)
            ->try_next();
    });
}

static http::request<http::string_body> _written(HttpRequest& request, const Url& url)
{
    http::request<http::string_body> written(http::string_to_verb(request.method), url.path, 11);
    written.set(http::field::host, url.authority);
    // `set` replaces a field, so a caller's Host header wins over the one above, and the last of
    // several equal names counts.
    for (const auto& [name, value] : request.headers)
        written.set(name, value);
    // Takes only the body out of the request. The caller still reads its file, patience and size
    // limit afterwards.
    written.body() = std::move(request.body);
    // Derives the content length from the body, so the body must be in place.
    written.prepare_payload();
    return written;
}

// ---------------------------------------------------------------------------------------------------------------------
// HTTP requests

namespace {

/// A request whose reply the main thread waits for.
struct PendingRequest : Object {
    // Settled by `_deliver` on the main thread, where `fetch` awaits it.
    Latch<HttpReply> reply;
};

/// Sends a request and reads the reply. `Body` is the type that receives the reply's body: a text or a file.
template <class Stream, class Thread, class Body>
class ExchangeFor : public std::enable_shared_from_this<ExchangeFor<Stream, Thread, Body>> {
public:
    // Runs on the thread that calls `fetch`; the network thread takes over with `begin`.
    ExchangeFor(Thread& thread, Url url, HttpRequest request, Mailbox::Address<PendingRequest> home)
        : _thread(thread),
          _home(home),
          _url(std::move(url)),
          _request(_written(request, _url))
    {
        // A file that can't be opened is noted here and reported by `begin` before anything is
        // sent.
        if constexpr (IS_DOWNLOAD)
            _parser.get().body().open(request.file.c_str(), boost::beast::file_mode::write, _file_fault);
        _parser.body_limit(request.most_bytes);
        // One deadline for everything: look-up, connection, handshake, sending and the whole
        // reply, however steadily it arrives.
        _timeout.expires_after(span_of(request.patience));
    }

    void begin()
    {
        _timeout.async_wait([self = this->shared_from_this()](Fault fault) {
            if (!fault)
                self->_fail("no reply in time", ETIMEDOUT);
        });
        if (_file_fault)
            return _fail(_file_fault);
        // A reused connection skips the look-up, the connection attempts and the handshake.
        _stream = _idle().take(_url.origin());
        if (_stream)
            return _send();
        // Stored before connecting, so that `_fail` can close it if the time runs out halfway.
        _stream = _stream_in<Stream>(_thread.context, _thread.tls);
        _connect(_thread, _connect_timer, *_stream, _url,
            [self = this->shared_from_this()](Fault fault) { fault ? self->_fail(fault) : self->_send(); });
    }

private:
    static constexpr bool IS_DOWNLOAD = std::is_same_v<Body, http::file_body>;

    IdleConnections<Stream>& _idle() { return _thread.template idle<Stream>(); }

    void _send()
    {
        if (_is_over) // the timeout came just before the connection
            return;
        // The write refers to `_request` and the read to `_parser` and `_bytes`. The handlers hold
        // `self` so that these members last until both are done.
        http::async_write(*_stream, _request, [self = this->shared_from_this()](Fault fault, std::size_t) {
            if (fault)
                return self->_fail(fault);
            http::async_read(*self->_stream, self->_bytes, self->_parser,
                [self](Fault fault, std::size_t) { fault ? self->_fail(fault) : self->_finish(); });
        });
    }

    void _finish()
    {
        // A reply and the timeout can be due at the same moment. Whichever handler runs first sets
        // the flag, so a single result is delivered.
        if (std::exchange(_is_over, true))
            return;
        _timeout.cancel();
        auto& reply = _parser.get();
        // Kept only if the reply allows it; otherwise the connection closes when this object is
        // destroyed.
        if (reply.keep_alive())
            _idle().keep(_url.origin(), std::move(_stream));
        if constexpr (IS_DOWNLOAD) {
            reply.body().close(); // the file is read as soon as the reply is there
            // Any status counts as a reply, so the body of a 404 ends up in the file, too.
            _deliver({int(reply.result_int()), "", ""});
        } else
            _deliver({int(reply.result_int()), std::move(reply.body()), ""});
    }

    // Asks the stream for the reason before the overload below closes it, as a TLS stream knows
    // what was wrong with the certificate.
    void _fail(Fault fault) { _fail(_stream ? _reason_of(fault, *_stream) : fault.message(), _code_of(fault)); }
    void _fail(std::string fault, int error)
    {
        if (std::exchange(_is_over, true))
            return;
        _timeout.cancel();
        // Gives up a look-up or connection attempts that are still running. Their handlers call
        // `_fail` again, which then returns at once.
        _connect_timer.cancel();
        _idle().forget(_url.origin()); // the other connections to this server are probably lost, too
        if (_stream) {
            // Must come before the socket is closed, since the server's address is read from it.
            if (error == ETIMEDOUT)
                _thread.note_silent(socket_of(*_stream));
            Fault ignored;
            socket_of(*_stream).close(ignored);
        }
        _deliver({0, "", std::move(fault), error});
    }

    void _deliver(HttpReply reply)
    {
        // The reply is settled on the main thread, so the coroutine in `fetch` doesn't continue on
        // the network thread.
        _home.post(
            [reply = std::move(reply)](PendingRequest& pending) mutable { pending.reply.settle(std::move(reply)); });
    }

    Thread& _thread;
    const Mailbox::Address<PendingRequest> _home;
    const Url _url;
    // Must be declared after `_url`, from which the constructor builds it.
    const http::request<http::string_body> _request;
    http::response_parser<Body> _parser;
    Fault _file_fault;
    asio::steady_timer _connect_timer{_thread.context};
    asio::steady_timer _timeout{_thread.context};
    // Null before `begin` has chosen a connection, and again once `_finish` has handed it to the
    // idle ones.
    std::unique_ptr<Stream> _stream;
    Bytes _bytes;
    bool _is_over = false;
};
template <class Stream, class Thread> using Exchange = ExchangeFor<Stream, Thread, http::string_body>;
template <class Stream, class Thread> using Download = ExchangeFor<Stream, Thread, http::file_body>;

}

template <template <class, class> class Work, class Thread, class... Arguments>
static void _begin(Thread& thread, const Url& url, Arguments&&... arguments)
{
    // The work is built on the caller's thread, but `begin` is posted to the network thread. The
    // handler holds the first shared pointer to it.
    const auto begin = [&](auto work) { asio::post(thread.context, [work] { work->begin(); }); };
    if (url.is_secure)
        begin(std::make_shared<Work<Tls, Thread>>(thread, url, std::forward<Arguments>(arguments)...));
    else
        begin(std::make_shared<Work<Tcp::socket, Thread>>(thread, url, std::forward<Arguments>(arguments)...));
}

Task<HttpReply> Internet::fetch(HttpRequest request)
{
    // Lives in the coroutine's frame, which lasts while the reply is awaited.
    PendingRequest pending;
    Url url;
    if (!url.parse(request.address))
        co_return HttpReply{.fault = "invalid address", .error = EINVAL};
    const auto home = service<Mailbox>().address_of(pending);
    if (request.file.empty())
        _begin<Exchange>(_started_thread(), url, std::move(request), home);
    else
        _begin<Download>(_started_thread(), url, std::move(request), home);
    co_return co_await pending.reply;
}

// ---------------------------------------------------------------------------------------------------------------------
// WebSockets

namespace {

class InternetSocket;

/// The half of a WebSocket that runs on the network's thread.
class NetworkHalf {
public:
    virtual ~NetworkHalf() = default;
    // The main thread doesn't call these functions directly; it posts them to the network's
    // context.
    virtual void begin() = 0;
    virtual void send(std::string text) = 0;
    virtual void set_patience(Steady::duration patience) = 0;
    virtual void ping() = 0;
    /// Called when the main thread has handled that many received bytes.
    virtual void note_handled(std::size_t bytes) = 0;
    virtual void end() = 0;
};

/// The half of a WebSocket that lives on the main thread.
class InternetSocket final : public WebSocket {
public:
    explicit InternetSocket(std::shared_ptr<void> thread, asio::io_context& context)
        : _thread(std::move(thread)),
          _context(context)
    {
    }
    ~InternetSocket() override
    {
        // The handler keeps the half alive until `end` has run. If `Internet` was destroyed
        // before, its context has stopped and the call is never run.
        if (_network_half)
            asio::post(_context, [half = std::move(_network_half)] { half->end(); });
    }

    // Separate from the constructor, as the half needs the Mailbox address of the finished socket.
    void begin(std::shared_ptr<NetworkHalf> half)
    {
        _network_half = std::move(half);
        _post([](NetworkHalf& half) { half.begin(); });
    }
    void send(std::string text) override
    {
        _post([text = std::move(text)](NetworkHalf& half) mutable { half.send(std::move(text)); });
    }
    void set_patience(double seconds) override
    {
        _post([seconds](NetworkHalf& half) { half.set_patience(span_of(seconds)); });
    }
    void ping() override
    {
        _post([](NetworkHalf& half) { half.ping(); });
    }
    void refuse(int status) { _refusal = status; }
    void take(const std::string& text)
    {
        const auto half = _network_half; // a handler may destroy this object
        const auto thread = _thread;
        auto& context = _context;
        received.emit(text);
        // Reported after the handlers of `received` have run, so a slow game holds back further
        // reading. Uses the copies above, not the members.
        asio::post(context, [half, bytes = text.size()] { half->note_handled(bytes); });
    }

private:
    template <class Work> void _post(Work work)
    {
        // With an invalid address there is no half, and calls do nothing.
        if (_network_half)
            asio::post(_context, [half = _network_half, work = std::move(work)]() mutable { work(*half); });
    }

    std::shared_ptr<void> _thread; ///< kept alive until it has received the call from the destructor
    asio::io_context& _context;
    std::shared_ptr<NetworkHalf> _network_half; ///< null if the address is invalid
};

template <class Stream, class Thread>
class NetworkHalfFor final : public NetworkHalf, public std::enable_shared_from_this<NetworkHalfFor<Stream, Thread>> {
public:
    NetworkHalfFor(Thread& thread, Url url, HttpRequest request, Mailbox::Address<InternetSocket> home)
        : _thread(thread),
          _home(home),
          _url(std::move(url)),
          _headers(std::move(request.headers)),
          _patience(span_of(request.patience)),
          _connect_timer(thread.context),
          _watch_timer(thread.context),
          _stream(std::move(*_stream_in<Stream>(thread.context, thread.tls)))
    {
        _stream.read_message_max(request.most_bytes);
        // Captures plain `this`: the stream is a member, and a shared pointer to its own owner
        // would keep both alive for ever. Any control frame, also a ping from the server, counts
        // as a sign of life.
        _stream.control_callback([this](websocket::frame_type kind, auto) {
            _note_received();
            if (kind == websocket::frame_type::pong)
                _home.post([](InternetSocket& socket) { socket.ponged.emit(); });
        });
        _stream.set_option(websocket::stream_base::decorator([this](websocket::request_type& upgrade) {
            for (const auto& [name, value] : _headers)
                upgrade.set(name, value);
        }));
    }

    void begin() override
    {
        // The patience starts here, so look-up, connection and handshake count as silence, too.
        _last_received = Steady::now();
        _watch();
        _connect(_thread, _connect_timer, _stream.next_layer(), _url, [self = this->shared_from_this()](Fault fault) {
            if (fault || self->_is_over)
                return self->_end(fault.message());
            self->_stream.async_handshake(self->_response, self->_url.authority, self->_url.path, [self](Fault fault) {
                if (fault)
                    return self->_end(fault.message(), int(self->_response.result_int()));
                self->_is_open = true;
                self->_home.post([](InternetSocket& socket) { socket.opened.emit(); });
                self->_read_next();
                // Texts that were sent before the connection opened have been waiting in the
                // queue.
                if (!self->_queued.empty())
                    self->_write_next();
            });
        });
    }

    void send(std::string text) override
    {
        _queued.push_back(std::move(text));
        // The text being written stays in the queue, so a size of 1 means that no write is
        // running. With 2 or more, the handler in `_write_next` goes on with the next one.
        if (_is_open && _queued.size() == 1)
            _write_next();
    }

    void set_patience(Steady::duration patience) override
    {
        // `_watch` replaces the pending wait, so a shorter patience takes effect at once.
        _patience = patience;
        _watch();
    }

    void ping() override
    {
        // One ping at a time: requests are dropped until the previous ping has been written. The
        // flag is tested last, so it isn't set when no ping starts.
        if (_is_open && !_is_over && !std::exchange(_is_pinging, true))
            _stream.async_ping({}, [self = this->shared_from_this()](Fault) { self->_is_pinging = false; });
    }

    void note_handled(std::size_t bytes) override
    {
        _unhandled_bytes -= bytes;
        // With 300,000 unhandled bytes reading has stopped. Once 40,000 are handled, 260,000 are
        // left, which is below 262,144, and it resumes. `_is_full` ensures that no other read is
        // running then.
        if (_is_full && _unhandled_bytes < MOST_UNHANDLED_BYTES) {
            _is_full = false;
            _read_next();
        }
    }

    void end() override
    {
        const bool is_given_up = _patience == Steady::duration::zero(); // no closing handshake
        if (!_is_open || _is_over || is_given_up)
            return _end("");
        // Queued texts still go out first; the handler of the last write then closes the stream.
        _is_ending = true;
        if (_queued.empty())
            _close_stream();
    }

private:
    /// A game that runs no frames for a while still receives messages, but only up to this size.
    static constexpr std::size_t MOST_UNHANDLED_BYTES = 256 * 1024;

    void _note_received()
    {
        _last_received = Steady::now();
        _set_silent(false);
    }
    void _set_silent(bool is_silent)
    {
        // Emits the signal on a change only, not with every message.
        if (std::exchange(_is_silent, is_silent) != is_silent)
            _home.post([is_silent](InternetSocket& socket) { socket.silence_changed.emit(is_silent); });
    }

    /// Ends the connection if nothing has been received for too long.
    void _watch()
    {
        // With a patience of 15 seconds the timer first expires after 10 and reports silence, then
        // after 15 and ends the connection. Received data doesn't restart it: with a message at
        // second 8, it expires at 10, finds 2 seconds of silence and waits until 18.
        _watch_timer.expires_at(_last_received + (_is_silent ? _patience : _patience * 2 / 3));
        _watch_timer.async_wait([self = this->shared_from_this()](Fault fault) {
            if (fault || self->_is_over)
                return;
            // While ending, the main thread's half is gone and will handle nothing more, so the
            // patience must be allowed to run out.
            if (self->_is_full && !self->_is_ending) // nothing is read at the moment, so the silence isn't the server's
                self->_last_received = Steady::now();
            const auto silence = Steady::now() - self->_last_received;
            if (silence >= self->_patience)
                return self->_end("connection timed out");
            self->_set_silent(silence >= self->_patience * 2 / 3);
            self->_watch();
        });
    }

    void _read_next()
    {
        if (_is_over)
            return;
        _stream.async_read(_bytes, [self = this->shared_from_this()](Fault fault, std::size_t) {
            if (fault) {
                // The reason given by the server in its closing frame is preferred to the general
                // message.
                const std::string reason(self->_stream.reason().reason.c_str());
                return self->_end(reason.empty() ? fault.message() : reason);
            }
            self->_note_received();
            const auto data = self->_bytes.cdata();
            std::string text(static_cast<const char*>(data.data()), data.size());
            // Only after the text has been copied, as `data` points into this buffer.
            self->_bytes.consume(data.size());
            self->_unhandled_bytes += text.size();
            self->_is_full = self->_unhandled_bytes >= MOST_UNHANDLED_BYTES;
            self->_home.post([text = std::move(text)](InternetSocket& socket) { socket.take(text); });
            // Otherwise `note_handled` starts the next read when enough has been handled.
            if (!self->_is_full)
                self->_read_next();
        });
    }

    void _write_next()
    {
        // The buffer only refers to the text, so it stays at the front until the write is done.
        // Adding to the deque meanwhile doesn't move it.
        _stream.async_write(asio::buffer(_queued.front()), [self = this->shared_from_this()](Fault fault, std::size_t) {
            if (fault)
                return self->_end(fault.message());
            self->_queued.pop_front();
            if (!self->_queued.empty())
                self->_write_next();
            else if (self->_is_ending)
                self->_close_stream();
        });
    }

    /// Ends with a closing handshake.
    void _close_stream()
    {
        // From here on, faults of the pending read no longer reach the main thread, as `_end`
        // returns at once.
        if (std::exchange(_is_over, true))
            return;
        const auto close = [self = this->shared_from_this()] {
            Fault ignored;
            socket_of(self->_stream.next_layer()).close(ignored);
        };
        _stream.async_close(websocket::close_code::normal, [this, close](Fault) {
            _watch_timer.cancel();
            close();
        });
        // Replaces the wait of `_watch`, whose handler then does nothing. If the server doesn't
        // answer in time, the socket is closed without it.
        _watch_timer.expires_after(_patience); // a server that hangs never answers
        _watch_timer.async_wait([close](Fault fault) {
            if (!fault)
                close();
        });
    }

    // Ends without a closing handshake. Many handlers can fail for the same cause; the first one
    // gives the reason, and `closed` is emitted once.
    void _end(std::string reason, int refusal = 0)
    {
        if (std::exchange(_is_over, true))
            return;
        _watch_timer.cancel();
        _connect_timer.cancel();
        // Must come before the socket is closed, which would lose the server's address.
        if (_last_received + _patience <= Steady::now())
            _thread.note_silent(socket_of(_stream.next_layer()));
        Fault ignored;
        socket_of(_stream.next_layer()).close(ignored);
        _thread.template idle<Stream>().forget(_url.origin()); // they were probably lost for the same reason
        _home.post([reason = std::move(reason), refusal](InternetSocket& socket) {
            // Set before the signal, so that its handlers can already read `refusal`.
            socket.refuse(refusal);
            socket.closed.emit(reason);
        });
    }

    Thread& _thread;
    const Mailbox::Address<InternetSocket> _home;
    const Url _url;
    const std::vector<std::pair<std::string, std::string>> _headers;
    Steady::duration _patience;
    Steady::time_point _last_received;
    asio::steady_timer _connect_timer;
    // Used by `_watch`, and after that by `_close_stream` to limit the closing handshake.
    asio::steady_timer _watch_timer;
    websocket::stream<Stream, false> _stream;
    websocket::response_type _response;
    Bytes _bytes;
    // The front is being written while the connection is open.
    std::deque<std::string> _queued;
    std::size_t _unhandled_bytes = 0; ///< received bytes that the main thread hasn't handled yet
    // True while reading is paused; `note_handled` resumes it.
    bool _is_full = false;
    bool _is_silent = false;
    bool _is_pinging = false;
    bool _is_open = false;
    bool _is_ending = false; ///< closes once everything in `_queued` has been sent
    bool _is_over = false;
};

}

std::unique_ptr<WebSocket> Internet::open_socket(HttpRequest request)
{
    Thread& thread = _started_thread();
    auto socket = std::make_unique<InternetSocket>(_thread, thread.context);
    const auto home = service<Mailbox>().address_of(*socket);
    Url url;
    if (!url.parse(request.address))
        home.post([](InternetSocket& socket) { socket.closed.emit("invalid address"); });
    else if (url.is_secure)
        socket->begin(std::make_shared<NetworkHalfFor<Tls, Thread>>(thread, url, std::move(request), home));
    else
        socket->begin(std::make_shared<NetworkHalfFor<Tcp::socket, Thread>>(thread, url, std::move(request), home));
    return socket;
}

Internet::Internet() = default;

Internet::~Internet()
{
    // Stops the thread even if sockets still share it. Their later posts find the context alive
    // but are not run.
    if (_thread)
        _thread->stop();
}

Internet::Thread& Internet::_started_thread()
{
    // There is no lock, so `fetch` and `open_socket` must be called on the same thread.
    if (!_thread)
        _thread = std::make_shared<Thread>();
    return *_thread;
}
