#pragma once
#include <memory>
#include <string>

class Host;
struct Address;
struct ServerSettings;

/// The port through which clients reach a back end, and the threads that talk with them. These know nothing but HTTP
/// and WebSocket: what comes in is handed to the host, what goes out is gathered until `send_all`.
class Gate {
public:
    static std::unique_ptr<Gate> open(
        Host& host, const ServerSettings& settings, const Address& address, std::string& fault);
    virtual ~Gate() = default;

    virtual int port() const = 0;
    /// On the back end's thread, when it has done all there was to do.
    virtual void send_all() = 0;
    /// Ends its threads; whoever is connected stays known until this is destroyed.
    virtual void stop() = 0;
};
