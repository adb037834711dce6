#pragma once
#include <memory>
#include <string>

class Host;
struct Address;
struct ServerSettings;

/// The port through which clients reach a back end, and the network threads. They only know HTTP and WebSocket:
/// requests are passed to the host, and what is sent to clients is collected until `send_all`.
class Gate {
public:
    static std::unique_ptr<Gate> open(
        Host& host, const ServerSettings& settings, const Address& address, std::string& fault);
    virtual ~Gate() = default;

    virtual int port() const = 0;
    /// Called on the back end's thread: sends what has been collected.
    virtual void send_all() = 0;
    /// Ends the network threads. The connections exist until this object is destroyed.
    virtual void stop() = 0;
};
