#pragma once
#include "engine/scene/node.h"
#include <filesystem>

/// A question to a server, by HTTP or HTTPS.
struct HttpRequest {
    std::string address; ///< "https://example.com/call/read_account"
    std::string method = "GET";
    std::vector<std::pair<std::string, std::string>> headers = {};
    std::string body = "";
    double patience = 15; ///< in seconds; then it counts as unanswered
    std::size_t most_bytes = 8 * 1024 * 1024; ///< a longer answer is none
    std::filesystem::path file = {}; ///< where the answer's body is written as it comes, instead of into the reply
};

struct HttpReply {
    int status = 0; ///< 0: there was no answer
    std::string body;
    std::string fault; ///< why there was none
    int error = 0; ///< the system's number for that; ETIMEDOUT when patience was over
};

/// A lasting connection on which both sides speak when they like. It ends with this object, and then tells nothing
/// more.
class WebSocket : public Object {
public:
    Signal<> opened;
    Signal<std::string> received;
    /// Nothing comes after it; why it is over, in a few words. Also when it never opened.
    Signal<std::string> closed;

    virtual void send(std::string text) = 0;
    /// After how many seconds without a word from the other side it counts as gone; 0 ends it without a goodbye.
    virtual void set_patience(double seconds) = 0;
    /// True when two thirds of that are over, false when something is heard again.
    Signal<bool> silence_changed;
    /// Asks the other side whether it is still there; `answered` tells that it is.
    virtual void ask() = 0;
    Signal<> answered;
    /// The HTTP status by which the other side refused to open it; 0 if it did not.
    int refusal() const { return _refusal; }

protected:
    int _refusal = 0;
};

/// What reaches other machines: a service. `Internet` is the real one; tests give one of their own.
class Network : public Node {
public:
    virtual Task<HttpReply> fetch(HttpRequest request) = 0;
    /// Begins to open it; "ws" and "wss" addresses are written as "http" and "https".
    virtual std::unique_ptr<WebSocket> open_socket(HttpRequest request) = 0;
};
