#pragma once
#include "game/connections/online/calls/backend_client.h"

class Host;

/// The back end inside the game, for players who haven't chosen another one. It only serves this device, and its data
/// is in the player's folder. It starts when the game first wants to get online.
class HomeServer : public Node {
public:
    /// Returns the back end's address, or nothing if it can't be started.
    virtual Task<std::optional<Endpoint>> reach() = 0;
};

/// The real one, on threads of its own. If several games use the same folder, the first runs the back end for all. It
/// stops if the disk fails, and is started again when the game next wants to get online.
class HostedServer final : public HomeServer {
public:
    HostedServer();
    ~HostedServer() override;

    Task<std::optional<Endpoint>> reach() override;

private:
    Task<std::optional<Endpoint>> _start();
    Task<std::string> _open(std::filesystem::path folder);

    OneFlight<std::optional<Endpoint>> _starting;
    std::unique_ptr<Host> _host;
    std::string _key; ///< keeps out other users of this machine
};
