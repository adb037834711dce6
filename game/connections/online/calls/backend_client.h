#pragma once
#include "engine/base/flow.h"
#include "engine/base/json.h"
#include "engine/net/network.h"
#include "engine/scene/timer.h"
#include <deque>

/// The address of a back end.
struct Endpoint {
    std::string host;
    int port = 0;
    std::string scheme;
    std::string server_key; ///< shows that a request comes from the game itself
    bool operator==(const Endpoint&) const = default;

    std::string address() const { return fmt::format("{}://{}:{}", scheme, host, port); }
};

/// The back end's answer to a call, or the reason why there is none.
struct BackendAnswer {
    int status = 0; ///< as in HTTP: 200 for success, 0 if there was no answer
    std::string message; ///< the reason for a refusal
    Json body;

    bool is_ok() const { return status == 200; }
    /// True if the back end doesn't know the token any more.
    bool is_signed_out() const { return status == 401 && message == "not_signed_in"; }
    /// Returns a text for the log, which never contains what was sent.
    std::string fault() const { return status == 0 ? message : fmt::format("{} {}", status, message); }
};

/// A line to the back end, for calls and events.
///
/// The line outlives its connection. If that breaks, as in a tunnel or when changing from one network to another, a new
/// connection replaces it, and both sides repeat what the other hasn't received. The rest of the game only notices a
/// pause.
class BackendSocket : public Object {
public:
    /// Without any data for this many seconds, the connection is considered dead. The back end sends something at least
    /// every 20 seconds.
    static constexpr double PATIENCE = 50;
    /// How many seconds the line tries to get a new connection. By then, the back end has given up, too.
    static constexpr double TIME_TO_COME_BACK = 45;

    BackendSocket(Network& network, const Endpoint& endpoint, std::string token);
    /// Ends all pending calls with an error.
    ~BackendSocket() override
    {
        _end_waiting();
        _give_up({0, "closed", nullptr});
    }

    /// Waits until the line is open. If it can't be opened, the answer contains the reason.
    Task<BackendAnswer> connected();
    bool is_open() const { return _is_open; }
    Task<BackendAnswer> call(std::string name, Json with);
    /// Calls without waiting for an answer.
    void send(std::string_view name, const Json& with);
    /// Sets after how many seconds without any data the connection is considered dead. During a match, this has to be
    /// noticed earlier.
    void set_patience(double seconds = PATIENCE);
    /// Sends a ping. The returned signal is emitted when the back end has answered, or when the open line has ended.
    const Signal<>& ping();
    /// Gives up a connection that doesn't answer.
    void drop_connection();
    /// Call when the session has a new token.
    void set_token(std::string token) { _token = std::move(token); }

    static constexpr double TIME_TO_WORRY = 3;
    /// Emitted with true if the open line has had no connection for `TIME_TO_WORRY` seconds (since the last data, if
    /// that is known), and with false when the connection is back or the line has ended.
    Signal<bool> waiting_changed;

    Signal<std::string, Json> event; ///< name and content
    Signal<> closed; ///< the back end has closed the open line, or can't be reached any more

private:
    void _connect();
    void _open();
    void _resume(const Json& greeting);
    void _send_text(std::string text);
    void _remove_confirmed(std::int64_t count);
    void _receive(const std::string& text);
    void _handle_text(const std::string& line);
    void _close(const std::string& reason);
    void _set_waiting(bool is_waiting);
    void _end_waiting();
    void _start_waiting();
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

    // State that outlives a connection
    std::string _name; ///< the back end's name for the line; "" if it can't be resumed
    std::int64_t _received = 0, _sent = 0; ///< numbers of texts
    std::deque<std::string> _unconfirmed; ///< the latest sent texts, which the back end hasn't confirmed yet
    std::int64_t _transferred = -1; ///< texts in both directions when the connection last broke, as far as known
    bool _is_broken = false;
    Timer _next_try, _time_left;
    Timer _until_waiting;
    bool _is_waiting = false;
};

/// Calls a back end over HTTP, as described in docs/backend.md. `token` is the session's, or "" before there is one.
Task<BackendAnswer> call_back_end(
    Network& network, Endpoint endpoint, std::string name, Json with, std::string token = "");
