/*
 * Runs a back end inside the game, or finds the one that another game already runs on the same
 * folder, and hands out its local address and key. Overlapping calls of reach() share one run of
 * _start(), which repeats _open() until there is a host, a note from another owner, or no hope
 * left. A host that fails is dropped through the mailbox, so that the next reach() starts a new
 * one.
 */
#include "game/connections/online/session/home_server.h"
#include "engine/base/log.h"
#include "engine/base/secrets.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "server/host/folder_lock.h"
#include "server/host/host.h"

/// Hidden, so that signing out doesn't delete it: it contains what players own, not only what this device remembers.
static constexpr char FOLDER[] = ".server";

static Endpoint _local_endpoint(int port, std::string key)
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
    constexpr int MOST_TRIES = 40; // another game may own the folder, but not be ready yet
    constexpr double PAUSE_SEC = 0.25;
    const std::filesystem::path folder = user_folder().path_of(FOLDER);
    std::string fault;
    for (int tries = 0; !_host && tries < MOST_TRIES; tries++) {
        // At most 39 pauses of 0.25 s, so a folder that is taken but has no port noted yet holds
        // the caller up for nearly 10 s.
        if (tries > 0)
            co_await seconds(PAUSE_SEC, Pace::REAL);
        fault = co_await _open(folder);
        const auto other = _host ? FolderLock::Note() : FolderLock::read(folder);
        if (other.port > 0)
            co_return _local_endpoint(other.port, other.key);
        // A folder that nobody holds gets one second try, as its owner may have quit between
        // _open() and this look at the note.
        if (!other.is_taken && tries > 0)
            break;
    }
    if (_host)
        co_return _local_endpoint(_host->port(), _key);
    log_warning("HomeServer: {}", fault);
    co_return std::nullopt;
}

/// Starts the back end. Returns the reason if that fails.
Task<std::string> HostedServer::_open(std::filesystem::path folder)
{
    _key = secrets::make();
    // The callback only posts a message, so _host is reset by the mailbox and not in the middle of
    // the host's own code.
    const auto has_failed = [home = service<Mailbox>().address_of(*this)] {
        home.post([](HostedServer& server) { server._host.reset(); });
    };
    auto [host, fault] = co_await service<Worker>().run([folder, key = _key, has_failed] {
        std::string fault;
        auto host = Host::start({.folder = folder, .key = key, .begins_anew = true, .seconds_to_come_back = 0},
            {.threads = 1}, open_modules, fault, has_failed);
        return std::pair(std::move(host), std::move(fault));
    });
    _host = std::move(host);
    co_return fault;
}
