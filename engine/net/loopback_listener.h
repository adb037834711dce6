#pragma once
#include <memory>
#include <string>

/// Accepts one connection from this machine: a browser that returns to the game. No function blocks; call it again
/// later.
class LoopbackListener {
public:
    LoopbackListener();
    ~LoopbackListener();

    /// Listens on any free port. Returns 0, or the system's error code on failure.
    int open();
    int port() const;
    /// Returns true once there is a connection. Only the first one is accepted.
    bool accept();
    /// Appends what has been received meanwhile. Returns false if nothing more will come.
    bool receive(std::string& text);
    /// Sends the text and ends the output. Read all of the browser's input before destroying this object, as the
    /// browser may not get the text otherwise.
    void send(const std::string& text);

private:
    struct Sockets;
    const std::unique_ptr<Sockets> _sockets;
};
