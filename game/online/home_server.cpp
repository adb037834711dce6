/*
 * Runs a game server on this device and tells where to reach it. reach goes through _starting to
 * _start, which returns the endpoint of the host it already has, or else starts one with a new
 * key. If that fails, it looks for another server's port and key in the folder's lock, and gives
 * nothing when there is none.
 */
#include "game/online/home_server.h"
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "server/accounts/secrets.h"
#include "server/host/folder_lock.h"
#include "server/host/host.h"

/// Hidden, so that a logout leaves it: what players have stands there, not what this device remembers of them.
static constexpr char FOLDER[] = ".server";

static Endpoint _here(int port, std::string key)
{
    return {"127.0.0.1", port, "http", std::move(key)};
}

HostedServer::HostedServer() = default;
HostedServer::~HostedServer() = default;

Task<std::optional<Endpoint>> HostedServer::reach()
{
    co_return co_await _starting.join([this] { return _start(); });
}

Task<std::optional<Endpoint>> HostedServer::_start()
{
    if (_host)
        co_return _here(_host->port(), _key);
    const std::filesystem::path folder = user_folder().path_of(FOLDER);
    _key = secrets::make();
    // The start runs on the worker, not on the caller's thread, and therefore gets its own copies
    // of folder and key.
    auto [host, fault] = co_await service<Worker>().run([folder, key = _key] {
        std::string fault;
        auto host = Host::start({.folder = folder, .key = key, .begins_anew = true}, {.threads = 1}, open_rooms, fault);
        return std::pair(std::move(host), std::move(fault));
    });
    _host = std::move(host);
    if (_host)
        co_return _here(_host->port(), _key);
    // The other server knows only its own key, so the one from the lock is returned, not the one
    // made above.
    if (const auto other = FolderLock::read(folder); other.port > 0)
        co_return _here(other.port, other.key);
    log_warning("HomeServer: {}", fault);
    co_return std::nullopt;
}
