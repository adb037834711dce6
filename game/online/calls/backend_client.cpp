/*
 * Speaks with the back end in two ways: one HTTP POST for a single call, or a socket that carries
 * calls, answers and events as lines of JSON. A call on the socket waits in _awaited under its id
 * until _take finds the answer with the same id. When the connection closes, the opening and the
 * calls still waiting are settled with the reason, so that their tasks don't wait for an answer
 * that can't come.
 */
#include "game/online/calls/backend_client.h"
#include "engine/base/text.h"

using Headers = std::vector<std::pair<std::string, std::string>>;

static Headers _headers(const std::string& token)
{
    return token.empty() ? Headers() : Headers{{"Authorization", "Bearer " + token}};
}

static BackendAnswer _answer(int status, Json body)
{
    // Read before `body` is moved into the answer; it is kept only when the status is not 200.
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
    // With status 0 the network's own fault becomes the message. Any other status goes through
    // _answer, with null for a body that is no JSON.
    if (reply.status == 0)
        co_return BackendAnswer{0, reply.fault, nullptr};
    co_return _answer(reply.status, parse_json(reply.body).value_or(nullptr));
}

// ---------------------------------------------------------------------------------------------------------------------

BackendSocket::BackendSocket(Network& network, const Endpoint& endpoint, const std::string& token)
    : _socket(network.open_socket({.address = endpoint.address() + "/socket", .headers = _headers(token)}))
{
    _socket->opened.connect(this, [this] {
        // Set before the opening is settled, so that whoever waits in connected() goes on with a
        // socket already marked as open.
        _is_open = true;
        set_patience();
        _opening.settle({200, "", nullptr});
    });
    _socket->received.connect(this, &BackendSocket::_receive);
    _socket->closed.connect(this, &BackendSocket::_close);
}

Task<BackendAnswer> BackendSocket::connected()
{
    co_return co_await _opening;
}

Task<BackendAnswer> BackendSocket::call(std::string name, Json with)
{
    const std::int64_t id = ++_last_id;
    // The entry has to exist before the call is sent, since _take ignores an id that it doesn't
    // find.
    auto& awaited = _awaited[id];
    _socket->send(to_text({{"id", id}, {"call", name}, {"with", std::move(with)}}));
    BackendAnswer answer = co_await awaited;
    _awaited.erase(id);
    co_return answer;
}

void BackendSocket::send(std::string_view name, const Json& with)
{
    // Without an id no answer can be matched to it, so nothing is awaited.
    _socket->send(to_text({{"call", std::string(name)}, {"with", with}}));
}

/// What is told at one time comes as one frame, a line each.
void BackendSocket::_receive(const std::string& text)
{
    const Weak<BackendSocket> self(this); // who hears of it may end this
    for (const std::string& line : split(text, "\n"))
        if (self)
            _take(line);
}

void BackendSocket::_take(const std::string& line)
{
    const auto frame = parse_json(line);
    // Only this line is dropped; the others of the same frame are still taken.
    if (!frame)
        return;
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
    const Weak<BackendSocket> self(this); // who hears of it may end this
    _give_up({_socket->refusal(), _socket->refusal() == 401 ? "not_signed_in" : reason, nullptr});
    // The exchange lets `closed` go out once, and only after the socket had been open. A
    // connection that never opened is told of through the answer to connected() alone.
    if (self && std::exchange(_is_open, false))
        closed.emit();
}

void BackendSocket::_give_up(const BackendAnswer& answer)
{
    const Weak<BackendSocket> self(this);
    _opening.settle(answer);
    // Settling may let a task go on that erases its entry or ends this object, so each round
    // checks `self` and starts again from the first entry. Where settle returns false the entry is
    // erased here, or the loop would meet it forever.
    while (self && !_awaited.empty()) {
        const auto awaited = _awaited.begin();
        if (!awaited->second.settle(answer)) // whose task ends only now
            _awaited.erase(awaited);
    }
}
