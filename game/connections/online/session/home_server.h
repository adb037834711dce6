#pragma once
#include "game/connections/online/calls/backend_client.h"

class Host;

/// The back end that the game brings along, for players who name no other: on this device alone, with its data in the
/// player's folder. It starts when somebody first wants to get online.
class HomeServer : public Node {
public:
    /// Where it is; nothing when it does not start.
    virtual Task<std::optional<Endpoint>> reach() = 0;
};

/// The real one, on threads of its own. Of several games with one folder, the first runs it for all. It ends when the
/// disk refuses something, and begins anew when somebody next wants to get online.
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
    std::string _key; ///< keeps out whoever else uses this machine
};
