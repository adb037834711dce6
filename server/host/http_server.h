#pragma once
#include <memory>
#include <string>

class Host;
struct Address;
struct ServerSettings;

/// The HTTP and WebSocket server through which clients reach a back end, with its network threads. It passes requests
/// to the host, and collects what is sent to clients until `send_all`.
class HttpServer {
public:
    static std::unique_ptr<HttpServer> open(
        Host& host, const ServerSettings& settings, const Address& address, std::string& fault);
    virtual ~HttpServer() = default;

    virtual int port() const = 0;
    /// Called on the back end's thread: sends what has been collected.
    virtual void send_all() = 0;
    /// Ends the network threads. The connections exist until this object is destroyed.
    virtual void stop() = 0;
};
