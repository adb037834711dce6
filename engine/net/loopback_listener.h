#pragma once
#include <memory>
#include <string>

/// Hears one visitor from this machine: a browser that comes back to the game. Nothing here waits; ask again later.
class LoopbackListener {
public:
    LoopbackListener();
    ~LoopbackListener();

    /// Opens any port that is free; gives 0, or the system's number for why there is none.
    int open();
    int port() const;
    /// True once there is a visitor. Only the first one is let in.
    bool accept();
    /// Adds what he has said meanwhile. False when he has no more to say.
    bool hear(std::string& said);
    /// Says it, and that nothing follows. He should be heard out before this ends, else he may never read it.
    void answer(const std::string& text);

private:
    struct Sockets;
    const std::unique_ptr<Sockets> _sockets;
};
