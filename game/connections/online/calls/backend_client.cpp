#include "game/connections/online/calls/backend_client.h"
#include "engine/base/random.h"
#include "engine/base/text.h"

using Headers = std::vector<std::pair<std::string, std::string>>;

static Headers _headers(const std::string& token)
{
    return token.empty() ? Headers() : Headers{{"Authorization", "Bearer " + token}};
}

static BackendAnswer _answer(int status, Json body)
{
    std::string message = text_in(body, "message");
    return {status, status == 200 ? "" : std::move(message), std::move(body)};
}

Task<BackendAnswer> call_back_end(Network& network, Endpoint endpoint, std::string name, Json with, std::string token)
{
    Headers headers = _headers(token);
    headers.emplace_back("Content-Type", "application/json");
    if (!endpoint.server_key.empty())
        headers.emplace_back("Server-Key", endpoint.server_key);
    HttpReply reply = co_await network.fetch({.address = endpoint.address() + "/call/" + name,
        .method = "POST",
        .headers = std::move(headers),
        .body = to_text(with)});
    if (reply.status == 0)
        co_return BackendAnswer{0, reply.fault, nullptr};
    co_return _answer(reply.status, parse_json(reply.body).value_or(nullptr));
}

// ---------------------------------------------------------------------------------------------------------------------

BackendSocket::BackendSocket(Network& network, const Endpoint& endpoint, std::string token)
    : _network(network),
      _address(endpoint.address() + "/socket"),
      _token(std::move(token))
{
    _next_try.timeout.connect(this, &BackendSocket::_connect);
    _until_waiting.timeout.connect(this, [this] { _set_waiting(true); });
    _connect();
}

void BackendSocket::_connect()
{
    constexpr double TIME_TO_OPEN = 15, TIME_TO_OPEN_AGAIN = 5; // shorter, since the next try may find a new network
    Headers headers = _headers(_token);
    headers.emplace_back("Line", _name.empty() ? "new" : fmt::format("{} {}", _name, _received));
    _socket = _network.open_socket({.address = _address,
        .headers = std::move(headers),
        .patience = _is_broken ? TIME_TO_OPEN_AGAIN : TIME_TO_OPEN});
    _socket->opened.connect(this, &BackendSocket::_open);
    _socket->received.connect(this, &BackendSocket::_receive);
    _socket->ponged.connect(this, [this] {
        const Weak<BackendSocket> self(this); // a listener may destroy this object
        _end_waiting();
        if (self)
            _answered.emit();
    });
    _socket->silence_changed.connect(this, [this](bool is_silent) {
        if (!_is_broken)
            is_silent ? _set_waiting(_is_open) : _end_waiting();
    });
    _socket->closed.connect(this, &BackendSocket::_close);
}

void BackendSocket::_open()
{
    if (std::exchange(_is_open, true))
        return; // a resumed line waits for the back end's greeting
    _socket->set_patience(_patience);
    _opening.settle({200, "", nullptr});
}

void BackendSocket::set_patience(double seconds)
{
    _patience = seconds;
    if (!_is_broken)
        _socket->set_patience(seconds);
}

const Signal<>& BackendSocket::ping()
{
    _start_waiting();
    _socket->ping();
    return _answered;
}

void BackendSocket::_start_waiting()
{
    if (_is_open && !_is_waiting && !_until_waiting.is_running())
        _until_waiting.start(TIME_TO_WORRY, false, Pace::REAL);
}

void BackendSocket::_end_waiting()
{
    _until_waiting.stop();
    _set_waiting(false);
}

void BackendSocket::_set_waiting(bool is_waiting)
{
    if (std::exchange(_is_waiting, is_waiting) != is_waiting)
        waiting_changed.emit(is_waiting);
}

/// Drops the connection without closing it properly, or the back end would believe that the player has left.
void BackendSocket::drop_connection()
{
    if (!_is_broken)
        _socket->set_patience(0);
}

Task<BackendAnswer> BackendSocket::connected()
{
    co_return co_await _opening;
}

Task<BackendAnswer> BackendSocket::call(std::string name, Json with)
{
    const std::int64_t id = ++_last_id;
    auto& awaited = _awaited[id];
    _send_text(to_text({{"id", id}, {"call", name}, {"with", std::move(with)}}));
    BackendAnswer answer = co_await awaited;
    _awaited.erase(id);
    co_return answer;
}

void BackendSocket::send(std::string_view name, const Json& with)
{
    _send_text(to_text({{"call", std::string(name)}, {"with", with}}));
}

void BackendSocket::_send_text(std::string text)
{
    if (!_is_broken)
        _socket->send(text);
    _unconfirmed.push_back(std::move(text));
    _sent++;
}

/// Called when the back end has received `count` texts since the line was opened.
void BackendSocket::_remove_confirmed(std::int64_t count)
{
    while (!_unconfirmed.empty() && _sent - std::int64_t(_unconfirmed.size()) < count)
        _unconfirmed.pop_front();
}

void BackendSocket::_resume(const Json& greeting)
{
    _name = text_in(greeting, "line");
    _remove_confirmed(int_in(greeting, "heard"));
    if (!std::exchange(_is_broken, false))
        return;
    _time_left.stop();
    _socket->set_patience(_patience);
    for (const std::string& text : _unconfirmed)
        _socket->send(text);
    const Weak<BackendSocket> self(this);
    _end_waiting(); // only now, because listeners may send more at once
    if (self)
        _answered.emit(); // the ping is lost with the old connection, but the back end is there
}

/// Texts that were sent together arrive as one frame, with one line for each.
void BackendSocket::_receive(const std::string& text)
{
    const Weak<BackendSocket> self(this); // a listener may destroy this object
    if (!_is_broken)
        _end_waiting();
    for (const std::string& line : split(text, "\n"))
        if (self)
            _handle_text(line);
}

void BackendSocket::_handle_text(const std::string& line)
{
    constexpr int CONFIRMED_AT_ONCE = 16; // texts confirmed by one message
    const auto frame = parse_json(line);
    if (!frame)
        return;
    if (frame->contains("line"))
        return _resume(*frame);
    if (_name.empty())
        _unconfirmed.clear(); // a back end that doesn't greet can't resume the line
    else if (++_received % CONFIRMED_AT_ONCE == 0)
        _send_text(to_text({{"heard", _received}}));
    if (frame->contains("heard"))
        return _remove_confirmed(int_in(*frame, "heard"));
    if (frame->contains("event")) {
        event.emit(text_in(*frame, "event"), dictionary_in(*frame, "body"));
        return;
    }
    const auto awaited = _awaited.find(int_in(*frame, "id"));
    if (awaited != _awaited.end())
        awaited->second.settle(_answer(int32_in(*frame, "status"), dictionary_in(*frame, "body")));
}

void BackendSocket::_close(const std::string& reason)
{
    const bool is_refused = _socket->refusal() >= 400 && _socket->refusal() < 500;
    if (_is_open && !_name.empty() && !is_refused) {
        if (!std::exchange(_is_broken, true)) {
            _time_left.start(TIME_TO_COME_BACK, false, Pace::REAL);
            _start_waiting();
            // If the last connection broke before anything was transferred, don't reconnect at once: the next may
            // break, too.
            const std::int64_t transferred = _received + _sent - std::int64_t(_unconfirmed.size());
            if (std::exchange(_transferred, transferred) != transferred)
                return _connect();
        }
        if (_time_left.is_running())
            return _next_try.start(0.5 + chance().unit(), false, Pace::REAL);
    }
    const Weak<BackendSocket> self(this); // a listener may destroy this object
    const int refusal = _is_open ? 0 : _socket->refusal(); // a refused reconnection doesn't answer the pending calls
    _end_waiting();
    if (self)
        _give_up({refusal, refusal == 401 ? "not_signed_in" : reason, nullptr});
    if (!self || !std::exchange(_is_open, false))
        return;
    _answered.emit();
    if (self)
        closed.emit();
}

void BackendSocket::_give_up(const BackendAnswer& answer)
{
    const Weak<BackendSocket> self(this);
    _opening.settle(answer);
    while (self && !_awaited.empty()) {
        const auto awaited = _awaited.begin();
        if (!awaited->second.settle(answer)) // already answered, but its task hasn't ended yet
            _awaited.erase(awaited);
    }
}
