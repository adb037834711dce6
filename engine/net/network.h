#pragma once
#include "engine/scene/node.h"
#include <filesystem>

/// A request to a server by HTTP or HTTPS.
struct HttpRequest {
    std::string address; ///< "https://example.com/call/read_account"
    std::string method = "GET";
    std::vector<std::pair<std::string, std::string>> headers = {};
    std::string body = "";
    double patience = 15; ///< timeout in seconds
    std::size_t most_bytes = 8 * 1024 * 1024; ///< a longer reply is an error
    std::filesystem::path file = {}; ///< if set, the reply's body is written to this file as it arrives
};

struct HttpReply {
    int status = 0; ///< 0: there was no reply
    std::string body;
    std::string fault; ///< why there was no reply
    /// The system's code for that: ETIMEDOUT after a timeout, EINVAL for an invalid address, EBADMSG for a reply that
    /// is too long or isn't HTTP.
    int error = 0;
};

/// A lasting connection on which both sides can send at any time. Destroying this object closes the connection; no
/// signal is emitted after that.
class WebSocket : public Object {
public:
    Signal<> opened;
    Signal<std::string> received;
    /// The last signal, with a short reason. Also emitted if the connection could not be opened.
    Signal<std::string> closed;

    virtual void send(std::string text) = 0;
    /// Sets after how many seconds without any data the connection counts as lost. 0 ends it without a closing
    /// handshake.
    virtual void set_patience(double seconds) = 0;
    /// True when two thirds of that time have passed in silence, false when something is received again.
    Signal<bool> silence_changed;
    /// Asks the other side whether it is still there. If so, `ponged` is emitted.
    virtual void ping() = 0;
    Signal<> ponged;
    /// The HTTP status with which the server refused the connection, or 0 if it did not.
    int refusal() const { return _refusal; }

protected:
    int _refusal = 0;
};

/// The way to other machines: a service. `Internet` is the real one; tests provide their own.
class Network : public Node {
public:
    virtual Task<HttpReply> fetch(HttpRequest request) = 0;
    /// Starts to open a WebSocket. Its address begins with "http" or "https" instead of "ws" or "wss".
    virtual std::unique_ptr<WebSocket> open_socket(HttpRequest request) = 0;
};
