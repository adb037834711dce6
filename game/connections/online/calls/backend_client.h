#pragma once
#include "engine/base/flow.h"
#include "engine/base/json.h"
#include "engine/net/network.h"
#include "engine/scene/timer.h"
#include <deque>

/// Where a back end is reached.
struct Endpoint {
    std::string host;
    int port = 0;
    std::string scheme;
    std::string server_key; ///< shows that the game itself asks
    bool operator==(const Endpoint&) const = default;

    std::string address() const { return fmt::format("{}://{}:{}", scheme, host, port); }
};

/// What the back end answers to a call, or why it does not.
struct BackendAnswer {
    int status = 0; ///< as in HTTP: 200 when all went well, 0 when there was no answer
    std::string message; ///< of a refusal
    Json body;

    bool is_ok() const { return status == 200; }
    /// The token that was shown is not known any more.
    bool is_signed_out() const { return status == 401 && message == "not_signed_in"; }
    /// For the log: never holds what was sent.
    std::string fault() const { return status == 0 ? message : fmt::format("{} {}", status, message); }
};

/// An open line to the back end: it answers calls and tells what happens.
///
/// It outlives its connection. When that breaks, as in a tunnel or on the way from one network to another, a new one
/// takes its place, and both sides say again what the other has not heard. Nobody above notices more than a pause.
class BackendSocket : public Object {
public:
    /// The back end says something at least every 20 seconds.
    static constexpr double PATIENCE = 50;
    /// For so long it tries to get a new connection. By then the back end has given up, too.
    static constexpr double TIME_TO_COME_BACK = 45;

    BackendSocket(Network& network, const Endpoint& endpoint, std::string token);
    /// Whoever still awaits an answer hears that there will be none.
    ~BackendSocket() override
    {
        _note_life();
        _give_up({0, "closed", nullptr});
    }

    /// Waits until it is open; the answer tells why it is not.
    Task<BackendAnswer> connected();
    bool is_open() const { return _is_open; }
    Task<BackendAnswer> call(std::string name, Json with);
    /// Wants no answer.
    void send(std::string_view name, const Json& with);
    /// A match wants to know sooner that the connection is dead.
    void set_patience(double seconds = PATIENCE);
    /// Asks whether somebody is still there; the signal tells that he is.
    const Signal<>& ask();
    /// Nobody is: the connection is given up.
    void drop_connection();
    /// The session has another one by now.
    void set_token(std::string token) { _token = std::move(token); }

    /// True when it has been open without a connection for so long, counted from what was heard last where that is
    /// known; false when it is back, or over.
    static constexpr double TIME_TO_WORRY = 3;
    Signal<bool> waiting_changed;

    Signal<std::string, Json> event; ///< its name, and what it says
    Signal<> closed; ///< it was open, and the other side has ended it or can't be reached any more

private:
    void _connect();
    void _open();
    void _go_on(const Json& greeting);
    void _say(std::string text);
    void _forget(std::int64_t heard);
    void _receive(const std::string& text);
    void _take(const std::string& line);
    void _close(const std::string& reason);
    void _set_waiting(bool is_waiting);
    void _note_life();
    void _await_life();
    void _give_up(const BackendAnswer& answer);

    Network& _network;
    const std::string _address;
    std::string _token;
    std::unique_ptr<WebSocket> _socket;
    Latch<BackendAnswer> _opening;
    std::map<std::int64_t, Latch<BackendAnswer>> _awaited;
    std::int64_t _last_id = 0;
    bool _is_open = false;
    double _patience = PATIENCE;
    Signal<> _answered;

    // What outlives a connection
    std::string _name; ///< by which the back end knows the line; "" when it can't come back
    std::int64_t _heard = 0, _said = 0; ///< texts
    std::deque<std::string> _unheard; ///< the last of those that were said
    std::int64_t _passed = -1; ///< texts either way, as far as known when the connection broke last
    bool _is_broken = false;
    Timer _next_try, _time_left;
    Timer _worry;
    bool _is_waiting = false;
};

/// Asks a back end, in the words of docs/backend.md. `token`: of the session; empty before there is one.
Task<BackendAnswer> call_back_end(
    Network& network, Endpoint endpoint, std::string name, Json with, std::string token = "");
