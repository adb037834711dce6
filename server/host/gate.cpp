#include "server/host/gate.h"
#include "engine/net/streams.h"
#include "server/base/pages.h"
#include "server/host/host.h"
#include "server/host/lasting_wire.h"

namespace {

class Visit;

/// A thread of the network and the visitors it looks after. All else that concerns them happens on it.
class Desk {
public:
    // From the back end's thread: leaves with all else at the end of its turn.
    void later(std::function<void()> work) { _outgoing.push_back({.work = std::move(work)}); }
    void later(std::shared_ptr<Visit> visit, SharedText letter)
    {
        _outgoing.push_back({std::move(visit), std::move(letter)});
    }
    void send_all();

    /// On its own thread: sees off one at a time, and has all others take their turn in between. Many may go at once.
    void see_off(std::shared_ptr<Visit> visit)
    {
        _going.push_back(std::move(visit));
        if (_going.size() == 1)
            _see_off_next();
    }

    asio::io_context context{1};

private:
    /// Something to do, or a letter to deliver: most are letters, and need not be made a function each.
    struct Errand {
        std::shared_ptr<Visit> visit = {};
        SharedText letter = {};
        std::function<void()> work = {};
    };

    void _see_off_next();

    const asio::executor_work_guard<asio::io_context::executor_type> _stays_open{context.get_executor()};
    std::vector<Errand> _outgoing;
    std::deque<std::shared_ptr<Visit>> _going;
};

/// What all visits share.
class Premises {
public:
    Premises(Host& host, const ServerSettings& settings)
        : host(host),
          settings(settings),
          kept(settings),
          lasting_lines(std::make_shared<LastingLines>(settings))
    {
    }

    Host& host;
    const ServerSettings& settings;
    KeptBytes kept;
    const std::shared_ptr<LastingLines> lasting_lines;
    std::unique_ptr<asio::ssl::context> tls; ///< nothing: everybody speaks in clear

    /// Lets in only so many, and fewer from one address.
    bool admit(const std::string& address)
    {
        const std::lock_guard lock(_mutex);
        if (_count >= settings.most_connections || _of_address[address] >= settings.most_connections_of_one)
            return false;
        _count++;
        _of_address[address]++;
        return true;
    }
    void let_go(const std::string& address)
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

/// Somebody who is connected: he asks by HTTP, one call after the other, or opens a line.
class Visit : public Carrier {
public:
    Visit(Premises& premises, Desk& desk, std::string address)
        : _premises(premises),
          _desk(desk),
          _address(std::move(address))
    {
    }
    ~Visit() override
    {
        _premises.kept.add(-_kept);
        _premises.let_go(_address);
    }

    virtual void begin() = 0;
    virtual void take_letter(const std::string& text) = 0;
    virtual void hang_up() = 0;

protected:
    /// False when there is no room for it.
    bool _keep(std::size_t bytes)
    {
        const auto more = std::int64_t(bytes);
        if (_kept + more > _premises.kept.room_for_one())
            return false;
        _kept += more;
        _premises.kept.add(more);
        return true;
    }
    void _forget(std::size_t bytes)
    {
        _kept -= std::int64_t(bytes);
        _premises.kept.add(-std::int64_t(bytes));
    }

    Premises& _premises;
    Desk& _desk;
    const std::string _address;

private:
    std::int64_t _kept = 0;
};

}

void Desk::send_all()
{
    if (!_outgoing.empty())
        asio::post(context, [all = std::exchange(_outgoing, {})] {
            for (const Errand& errand : all)
                errand.letter ? errand.visit->take_letter(*errand.letter) : errand.work();
        });
}

void Desk::_see_off_next()
{
    asio::post(context, [this] {
        _going.front()->hang_up();
        _going.pop_front();
        if (!_going.empty())
            _see_off_next();
    });
}

namespace {

template <class Stream> class VisitOver final : public Visit {
public:
    template <class... Arguments>
    VisitOver(Premises& premises, Desk& desk, std::string address, Arguments&&... stream)
        : Visit(premises, desk, std::move(address)),
          _stream(std::forward<Arguments>(stream)...)
    {
    }

    void begin() override
    {
        _expect_within(REQUEST_SECONDS);
        if constexpr (std::is_same_v<Stream, Tls>)
            _http().async_handshake(asio::ssl::stream_base::server,
                [self = _self()](Fault fault) { fault ? self->_end() : self->_read_request(); });
        else
            _read_request();
    }

    void take_letter(const std::string& text) override
    {
        if (_is_closing || _is_over)
            return;
        if (!_keep(text.size() + 1))
            return _end(); // he does not read, and nobody keeps his letters for ever
        if (!_waiting.empty())
            _waiting += '\n';
        _waiting += text;
        if (!std::exchange(_is_writing, true))
            asio::post(_desk.context, [self = _self()] { self->_write(); }); // with all else that he is told now
    }

    void hang_up() override
    {
        Fault ignored;
        socket_of(_http()).close(ignored);
        if (_is_line)
            _premises.host.post([self = _self(), has_left = _has_left](BackEnd& back_end) mutable {
                self->end_line(back_end, has_left);
                Desk& desk = self->_desk;
                desk.later([self = std::move(self)] { }); // where he ends: many may go at once, and others wait
            });
    }

    // The line, as the back end's thread uses it
    void send(SharedText text) override { _desk.later(_self(), std::move(text)); }
    void close(std::string reason) override
    {
        _desk.later([self = _self(), reason = std::move(reason)] { self->_close(reason); });
    }
    void set_patience(double seconds) override
    {
        _desk.later([self = _self(), seconds] {
            if (self->_is_over)
                return;
            self->_patience = span_of(seconds);
            self->_note_life();
            self->_watch();
        });
    }

private:
    static constexpr int REQUEST_SECONDS = 30; ///< for a whole request, and between two
    static constexpr int HEADER_BYTES = 8 * 1024;

    std::shared_ptr<VisitOver> _self() { return std::static_pointer_cast<VisitOver>(shared_from_this()); }
    Stream& _http() { return _stream.next_layer(); }

    // -----------------------------------------------------------------------------------------------------------------
    // Whether he is still there

    void _expect_within(int seconds)
    {
        _deadline = Steady::now() + std::chrono::seconds(seconds);
        _watch();
    }

    /// Whoever shall be missed soon is asked again before his answer is there: a slow line is not a dead one. However
    /// patient this is, the other side wants to hear something, too.
    Steady::time_point _next_question() const
    {
        constexpr Steady::duration LONGEST_SILENCE = std::chrono::seconds(20);
        const bool is_urgent = _patience < std::chrono::seconds(10);
        return std::max(_heard, _asked) + std::min(_patience / (is_urgent ? 3 : 2), LONGEST_SILENCE);
    }

    /// Comes back when he has been silent for too long. Few share a moment: to ask all who are silent in one go would
    /// hold up the others, and to wake up for each costs more than to ask him.
    void _watch()
    {
        using Moments = std::chrono::duration<std::int64_t, std::ratio<1, 50>>;
        const auto due = _is_line ? std::min(_deadline, _next_question()) : _deadline;
        _silence.expires_at(std::chrono::ceil<Moments>(due));
        _silence.async_wait([self = _self()](Fault fault) {
            if (!fault)
                self->_look_after();
        });
    }

    void _look_after()
    {
        const auto now = Steady::now();
        if (now >= _deadline)
            return _end();
        if (_is_line && now >= _next_question()) {
            _asked = now;
            if (!std::exchange(_is_asking, true))
                _stream.async_ping({}, [self = _self()](Fault) { self->_is_asking = false; });
        }
        _watch();
    }

    void _note_life()
    {
        if (_is_closing)
            return;
        _heard = Steady::now();
        _deadline = _heard + _patience;
    }

    /// Nothing will come any more; whoever still waits on the stream holds this a little longer.
    void _end()
    {
        if (std::exchange(_is_over, true))
            return;
        _silence.cancel();
        _desk.see_off(_self());
    }

    // -----------------------------------------------------------------------------------------------------------------
    // Requests

    void _read_request()
    {
        _expect_within(REQUEST_SECONDS);
        _parser.emplace();
        _parser->body_limit(std::numeric_limits<std::uint64_t>::max()); // it depends on the call
        _parser->header_limit(HEADER_BYTES);
        http::async_read_header(_http(), _bytes, *_parser,
            [self = _self()](Fault fault, std::size_t) { fault ? self->_refuse_request(fault) : self->_read_body(); });
    }

    void _read_body()
    {
        const auto limit = std::uint64_t(_premises.host.most_bytes(_called()));
        const auto length = _parser->content_length();
        if (length && *length > limit)
            return _refuse_request(http::error::body_limit);
        if (limit > std::uint64_t(_premises.settings.most_bytes)) {
            if (!_keep(limit)) {
                _keeps_alive = false;
                return _answer(503, R"({"message":"busy"})");
            }
            _kept_body = limit;
        }
        _parser->body_limit(limit);
        http::async_read(_http(), _bytes, *_parser, [self = _self()](Fault fault, std::size_t) {
            fault ? self->_refuse_request(fault) : self->_take_request();
        });
    }

    /// The name of the call that he asks for; "" when it is none.
    std::string_view _called() const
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
        _silence.cancel(); // it is up to the back end now
        const std::string_view name = _called(), pass = view_of(request[http::field::authorization]);
        std::string token(pass.starts_with(BEARER) ? pass.substr(BEARER.size()) : "");
        if (request.target() == "/socket" && websocket::is_upgrade(request)) {
            _wish = LineWish(view_of(request["Line"]), _premises.settings);
            return _ask_for_line(std::move(token));
        }
        if (name.empty())
            return _show_page();
        if (request.method() != http::verb::post)
            return _answer(404, R"({"message":"not_found"})");
        const auto call = std::make_shared<const Calls::Request>(
            std::string(name), request.body(), std::move(token), std::string(view_of(request["Server-Key"])), _address);
        _premises.host.post([self = _self(), call](BackEnd& back_end) {
            back_end.calls.take(*call, [self](int status, std::string text) {
                self->_desk.later([self, status, text = std::move(text)] { self->_answer(status, text); });
            });
        });
    }

    void _show_page()
    {
        const auto& request = _parser->get();
        const PageRequest wanted{std::string(view_of(request.method_string())), std::string(view_of(request.target())),
            request.body(), _address,
            fmt::format("{}://{}", _premises.tls ? "https" : "http", view_of(request[http::field::host])),
            std::string(view_of(request[http::field::accept_language]))};
        _premises.host.post([self = _self(), wanted](BackEnd& back_end) {
            const Page page = page_of(back_end, wanted);
            self->_desk.later([self, page] {
                if (!page.file.empty())
                    return self->_send_file(page);
                const std::string way = page.moved_to.empty() ? "" : "Location: " + page.moved_to + "\r\n";
                self->_answer(page.status, page.text, page.type, way);
            });
        });
    }

    /// Piece by piece, as he takes it: nothing of it is kept.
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
        _expect_within(REQUEST_SECONDS);
        http::async_write_some(_http(), *rest, [self = _self(), file, rest](Fault fault, std::size_t) {
            if (fault)
                self->_end();
            else if (!rest->is_done())
                self->_send_on(file, rest);
            else
                self->_keeps_alive ? self->_read_request() : self->_see_off();
        });
    }

    /// `more`: further headers, each with its line's end.
    void _answer(
        int status, std::string_view text, std::string_view type = "application/json", std::string_view more = "")
    {
        _expect_within(REQUEST_SECONDS);
        _forget(std::exchange(_kept_body, 0));
        if (text.size() > std::size_t(_premises.settings.most_bytes)) {
            if (!_keep(text.size())) {
                _keeps_alive = false;
                return _answer(503, R"({"message":"busy"})");
            }
            _kept_answer = text.size();
        }
        const std::string_view words = view_of(http::obsolete_reason(http::status(status)));
        _outgoing = fmt::format("HTTP/1.1 {} {}\r\nContent-Type: {}\r\nCache-Control: no-store\r\n"
                                "Content-Length: {}\r\n{}{}\r\n{}",
            status, words, type, text.size(), more, _keeps_alive ? "" : "Connection: close\r\n", text);
        asio::async_write(_http(), asio::buffer(_outgoing), [self = _self()](Fault fault, std::size_t) {
            if (const std::size_t kept = std::exchange(self->_kept_answer, 0)) {
                self->_forget(kept);
                self->_outgoing = std::string();
            }
            if (fault)
                self->_end();
            else if (self->_keeps_alive)
                self->_read_request();
            else
                self->_see_off();
        });
    }

    /// Hears him out before hanging up, else he might never read the answer.
    void _see_off()
    {
        constexpr int FAREWELL_SECONDS = 2;
        if (!_is_leaving) {
            _is_leaving = true;
            _expect_within(FAREWELL_SECONDS);
            Fault ignored;
            socket_of(_http()).shutdown(Tcp::socket::shutdown_send, ignored);
        }
        _bytes.clear();
        socket_of(_http()).async_read_some(_bytes.prepare(HEADER_BYTES),
            [self = _self()](Fault fault, std::size_t) { fault ? self->_end() : self->_see_off(); });
    }

    // -----------------------------------------------------------------------------------------------------------------
    // A line

    void _ask_for_line(std::string token)
    {
        _premises.host.post([self = _self(), token = std::move(token)](BackEnd& back_end) {
            const int status = admit(back_end, token, self->_wish);
            self->_desk.later([self, status, token] {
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
        _expect_within(REQUEST_SECONDS);
        _stream.auto_fragment(false);
        _stream.read_message_max(std::size_t(_premises.settings.most_bytes));
        _stream.control_callback([this](auto, auto) { _note_life(); });
        _stream.async_accept(_parser->get(), [self = _self(), token](Fault fault) {
            if (fault)
                return self->_end();
            self->_parser.reset();
            self->_is_line = true;
            self->_note_life();
            self->_premises.host.post([self, token](BackEnd& back_end) {
                self->begin_line(back_end, token, self->_wish, self->_address, self->_premises.lasting_lines);
            });
            self->_listen();
        });
    }

    void _listen()
    {
        if (_is_closing)
            return; // which reads by itself
        _stream.async_read(_bytes, [self = _self()](Fault fault, std::size_t) {
            // He has said so, or something that nobody can take, and would say it again.
            self->_has_left = fault.category() == Fault(websocket::error::closed).category();
            if (fault)
                return self->_end();
            self->_note_life();
            const auto data = self->_bytes.cdata();
            const auto text = std::make_shared<const Calls::Text>(
                std::string_view(static_cast<const char*>(data.data()), data.size()));
            self->_bytes.consume(data.size());
            self->_premises.host.post([self, text](BackEnd& back_end) {
                self->take_frame(back_end, *text);
                // Only now the next one, else they would pile up here. What was read also ends on that thread.
                self->_desk.later([self, text] { self->_listen(); });
            });
        });
    }

    /// All that waits leaves as one frame: a frame costs more than what stands in it.
    void _write()
    {
        _leaving.swap(_waiting);
        _stream.async_write(asio::buffer(_leaving), [self = _self()](Fault fault, std::size_t) {
            if (fault)
                return self->_end();
            self->_forget(self->_leaving.size() + 1);
            self->_leaving.clear();
            if (!self->_waiting.empty())
                return self->_write();
            self->_is_writing = false;
            if (self->_is_closing)
                self->_say_goodbye();
        });
    }

    void _close(const std::string& reason)
    {
        if (std::exchange(_is_closing, true) || _is_over)
            return;
        _reason = reason;
        if (!_is_writing)
            _say_goodbye();
    }

    void _say_goodbye()
    {
        constexpr int GOODBYE_SECONDS = 5;
        _expect_within(GOODBYE_SECONDS);
        _stream.async_close({websocket::close_code::policy_error, _reason}, [self = _self()](Fault) { self->_end(); });
    }

    websocket::stream<Stream, false> _stream;
    Bytes _bytes;
    Steady::time_point _deadline;
    asio::steady_timer _silence{_desk.context};
    bool _is_over = false;

    std::optional<http::request_parser<http::string_body>> _parser;
    std::string _outgoing;
    std::size_t _kept_body = 0; ///< more than all may send
    std::size_t _kept_answer = 0; ///< as long as that
    bool _keeps_alive = true;
    bool _is_leaving = false;

    bool _is_line = false;
    LineWish _wish;
    bool _has_left = false; ///< for good
    Steady::duration _patience = std::chrono::seconds(int(Line::PATIENCE));
    Steady::time_point _heard, _asked;
    bool _is_asking = false;
    std::string _waiting, _leaving; ///< what he is told, a line each
    bool _is_writing = false;
    bool _is_closing = false;
    std::string _reason;
};

/// Opens the port and shares the visitors out among the desks.
class OpenGate final : public Gate {
public:
    OpenGate(Host& host, const ServerSettings& settings, int threads)
        : _premises(host, settings),
          _desks(std::size_t(std::max(1, threads)))
    {
    }
    ~OpenGate() override { stop(); }

    std::string listen(const Address& address)
    {
        Fault fault;
        if (!address.certificate.empty() || !address.private_key.empty()) { // one alone is a mistake, not a wish
            _premises.tls = std::make_unique<asio::ssl::context>(asio::ssl::context::tls_server);
            _premises.tls->set_options(asio::ssl::context::no_tlsv1 | asio::ssl::context::no_tlsv1_1, fault);
            _premises.tls->use_certificate_chain_file(address.certificate.string(), fault);
            if (fault)
                return fmt::format(
                    "the certificate \"{}\" cannot be used: {}.", address.certificate.string(), fault.message());
            _premises.tls->use_private_key_file(address.private_key.string(), asio::ssl::context::pem, fault);
            if (fault)
                return fmt::format(
                    "the private key \"{}\" cannot be used: {}.", address.private_key.string(), fault.message());
        }
        const auto place = asio::ip::make_address(address.host, fault);
        if (fault)
            return fmt::format("{} is no address of this machine.", address.host);
        const Tcp::endpoint endpoint(place, std::uint16_t(address.port));
        _acceptor.open(endpoint.protocol(), fault);
        _acceptor.set_option(Tcp::acceptor::reuse_address(true), fault);
        _acceptor.bind(endpoint, fault);
        if (!fault)
            _acceptor.listen(asio::socket_base::max_listen_connections, fault);
        if (fault)
            return fmt::format("port {} of {} cannot be had: {}.", address.port, address.host, fault.message());
        _port = _acceptor.local_endpoint(fault).port();
        _accept();
        for (Desk& desk : _desks)
            _threads.emplace_back([&desk] { desk.context.run(); });
        return "";
    }

    int port() const override { return _port; }
    void send_all() override
    {
        for (Desk& desk : _desks)
            desk.send_all();
    }
    void stop() override
    {
        for (Desk& desk : _desks)
            desk.context.stop();
        for (std::thread& thread : _threads)
            thread.join();
        _threads.clear();
    }

private:
    void _accept()
    {
        Desk& desk = _desks[_next++ % _desks.size()];
        _acceptor.async_accept(desk.context, [this, &desk](Fault fault, Tcp::socket socket) {
            if (!fault)
                return _let_in(desk, std::move(socket));
            // There are too many for this machine: whoever knocks waits until somebody has left.
            _pause.expires_after(std::chrono::milliseconds(100));
            _pause.async_wait([this](Fault fault) {
                if (!fault)
                    _accept();
            });
        });
    }

    /// The next one waits until the desk of this one has got to him: many who come at once hold up nobody who is here.
    void _let_in(Desk& desk, Tcp::socket socket)
    {
        Fault fault;
        const std::string address = _name_of(socket.remote_endpoint(fault).address());
        socket.set_option(Tcp::no_delay(true), fault);
        if (fault || !_premises.admit(address))
            return _accept();
        asio::post(desk.context, [this, &desk, address, socket = std::move(socket)]() mutable {
            std::shared_ptr<Visit> visit;
            if (_premises.tls)
                visit = std::make_shared<VisitOver<Tls>>(_premises, desk, address, std::move(socket), *_premises.tls);
            else
                visit = std::make_shared<VisitOver<Tcp::socket>>(_premises, desk, address, std::move(socket));
            visit->begin();
            _accept();
        });
    }

    /// Of the long addresses, each household has a whole range.
    static std::string _name_of(const asio::ip::address& address)
    {
        if (address.is_v6() && address.to_v6().is_v4_mapped())
            return _name_of(asio::ip::make_address_v4(asio::ip::v4_mapped, address.to_v6()));
        if (address.is_loopback())
            return "127.0.0.1";
        if (address.is_v4())
            return address.to_string();
        auto bytes = address.to_v6().to_bytes();
        std::fill(bytes.begin() + 8, bytes.end(), 0);
        return asio::ip::make_address_v6(bytes).to_string();
    }

    Premises _premises;
    std::vector<Desk> _desks;
    Tcp::acceptor _acceptor{_desks.front().context};
    asio::steady_timer _pause{_desks.front().context};
    std::size_t _next = 0;
    int _port = 0;
    std::vector<std::thread> _threads;
};

}

std::unique_ptr<Gate> Gate::open(Host& host, const ServerSettings& settings, const Address& address, std::string& fault)
{
    auto gate = std::make_unique<OpenGate>(host, settings, address.threads);
    fault = gate->listen(address);
    return fault.empty() ? std::move(gate) : nullptr;
}
