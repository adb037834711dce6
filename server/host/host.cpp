/*
 * Runs a back end on one deciding thread and passes work to and from the threads around it. Posted
 * work gathers in a queue under a mutex; the loop takes the whole queue, steps the back end, runs
 * the work in order and hands the collected answers to the network. Callbacks that need a change
 * to be kept wait with its number until the disk, and the second place if there is one, have it.
 */
#include "server/host/host.h"
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "server/host/certificate_watch.h"
#include "server/host/disk_wait.h"
#include "server/host/folder_lock.h"
#include "server/host/http_server.h"
#include <boost/asio/post.hpp>
#include <boost/asio/thread_pool.hpp>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

class SideThreads {
public:
    boost::asio::thread_pool heavy{2}, remote{4};
};

std::unique_ptr<Host> Host::start(ServerSettings settings, Address address, OpenModules open_modules,
    std::string& fault, std::function<void()> has_failed, std::unique_ptr<SecondPlace> second)
{
    std::unique_ptr<Host> host(new Host);
    host->_has_failed = std::move(has_failed);
    host->_second = std::move(second);
    fault = host->_open(std::move(settings), address, open_modules);
    // On failure the partly opened host is destroyed here, so the destructor must cope with
    // members that are still null.
    return fault.empty() ? std::move(host) : nullptr;
}

Host::Host() = default;

/// The database contains e-mail addresses and password hashes. SQLite gives the files beside it the same permissions.
static void _keep_from_others(const std::filesystem::path& database)
{
    // The mode given to open counts only if it creates the file, which is then private from the
    // start; chmod narrows one that already exists.
    constexpr mode_t MINE = 0600;
    ::close(::open(database.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, MINE));
    ::chmod(database.c_str(), MINE);
}

std::string Host::_open(ServerSettings settings, const Address& address, OpenModules open_modules)
{
    const std::filesystem::path folder = settings.folder;
    std::error_code error;
    // True only if the folder is new; an existing one keeps its permissions.
    if (std::filesystem::create_directories(folder, error))
        std::filesystem::permissions(folder, std::filesystem::perms::owner_all, error);
    _lock = std::make_unique<FolderLock>(folder);
    if (!_lock->is_held())
        return fmt::format("the folder {} is not writable, or another server is using it.", folder.string());
    const Folder files(folder);
    LimitsFile limits(files.read("server.cfg").value_or(""));
    if (files.is_unread("server.cfg")) // it may contain a key, without which anybody could sign in
        return fmt::format("cannot read {}; the user that runs this server needs permission to read it.",
            (folder / "server.cfg").string());
    settings.read(limits);
    for (const std::string& mistake : limits.mistakes())
        log_warning("Host: server.cfg: {}.", mistake);
    if (settings.begins_anew && Database::is_damaged(folder / "ludo.db"))
        Folder(folder).set_aside("ludo.db");
    _keep_from_others(folder / "ludo.db");
    if (::access((folder / "ludo.db").c_str(), R_OK | W_OK) != 0) // for example if root has restored a backup
        return fmt::format("permission denied for {}; it must belong to the user that runs this server.",
            (folder / "ludo.db").string());
    std::string fault = _second ? _second->prepare(folder / "ludo.db") : "";
    if (!fault.empty())
        return fault;
    _back_end = std::make_unique<BackEnd>(std::move(settings), this);
    Database& database = _back_end->database;
    database.take_turns();
    if (_second)
        database.begin_copying();
    else if (database.is_copied())
        database.end_copying();
    open_modules(*_back_end);
    if (!address.certificate.empty())
        _back_end->provide<HealthSign>(_back_end->start<CertificateWatch>(*_back_end, address.certificate));
    if (!database.is_complete())
        return fmt::format("cannot open or update the database in {}.", folder.string());
    // The posted work is empty: it only wakes the loop, which then checks how far the second place
    // has kept changes.
    if (_second)
        fault = _second->begin(database, [this] { post([](BackEnd&) { }); });
    if (!fault.empty())
        return fault;
    _http_server = HttpServer::open(*this, _back_end->settings, address, fault);
    if (!_http_server)
        return fault;
    _lock->write({port(), _back_end->settings.key});
    _side = std::make_unique<SideThreads>();
    // Posted rather than set directly, so that `_on_disk_up_to` changes on the deciding thread and
    // needs no lock.
    const auto note = [this](std::uint64_t change) {
        post([this, change](BackEnd&) {
            _on_disk_up_to = change;
            _confirm_kept_changes();
        });
    };
    _disk = std::make_unique<DiskWait>(database.path(), note, [this] {
        _end();
        _has_failed();
    });
    // Started last, as posted work may use the pools and the disk wait. What clients post before
    // this stays in the queue.
    _thread = std::thread([this] { _serve(); });
    return "";
}

void Host::_end()
{
    {
        // Without the lock the loop could check the flag, miss the change and sleep through the
        // notification.
        const std::lock_guard lock(_mutex);
        _is_ending = true;
    }
    _wake_up.notify_one();
}

// Must not run inside `_has_failed`: the deciding thread may be the caller, and a thread can't
// join itself.
Host::~Host()
{
    _end();
    if (_thread.joinable())
        _thread.join();
    if (_second && _back_end)
        _second->end(_back_end->database);
    // The back end's thread has ended. Now end the threads that would still post work to it.
    _side.reset();
    _disk.reset();
    if (_http_server)
        _http_server->stop();
    // Work that never ran may hold the last references to connections, whose destructors use state
    // of the HTTP server. So it is dropped, and the back end after it, while that server still
    // exists.
    _posted.clear();
    _awaiting_disk.clear();
    _back_end.reset();
}

int Host::port() const
{
    return _http_server->port();
}

void Host::post(std::function<void(BackEnd&)> work)
{
    bool is_first = false;
    {
        const std::lock_guard lock(_mutex);
        // Only the first work in an empty queue needs to wake the loop, which takes everything at
        // once: three posts during one round cause one notification.
        is_first = _posted.empty();
        _posted.push_back(std::move(work));
    }
    if (is_first)
        _wake_up.notify_one();
}

void Host::_serve()
{
    ::pthread_setname_np(::pthread_self(), DECIDING_THREAD);
    using Steady = std::chrono::steady_clock;
    // Checked between works, so a single long one isn't interrupted. With works of 200
    // microseconds each, answers go out after about every third.
    constexpr auto LONG = std::chrono::microseconds(500);
    auto last = Steady::now();
    std::vector<std::function<void(BackEnd&)>> news;
    while (true) {
        {
            std::unique_lock lock(_mutex);
            _wake_up.wait_for(lock, std::chrono::duration<double>(_back_end->idle_time()),
                [this] { return !_posted.empty() || _is_ending; });
            if (_is_ending)
                return;
            news.swap(_posted);
        }
        auto now = Steady::now();
        // Measured before asking the second place. If 2 s have passed and the question takes 3 s,
        // the back end steps by 2 s, and the next round counts from after the answer.
        const double passed = std::chrono::duration<double>(now - last).count();
        if (_second) {
            if (!_second->may_decide())
                return _has_failed();
            now = Steady::now(); // for the back end, no time has passed while that was in doubt
        }
        last = now;
        _back_end->step(passed);
        _back_end->clock.set_unix_milliseconds(
            std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
                .count());
        for (const auto& work : news) {
            BackEnd::attempt([&] { work(*_back_end); });
            if (Steady::now() - now > LONG) { // don't let clients wait for the work of all who came after them
                if (!_send_all())
                    return _has_failed();
                now = Steady::now();
            }
        }
        news.clear();
        if (_second) {
            BackEnd::attempt([&] { _second->take(_back_end->database); });
            _confirm_kept_changes();
        }
        if (!_send_all())
            return _has_failed();
    }
}

/// Returns false if another server decides by now, for example because this process was suspended. What it wanted to
/// send is no longer valid.
bool Host::_send_all()
{
    // Asked again before each sending, as the right to decide may have been lost during the round.
    if (_second && !_second->may_decide())
        return false;
    _http_server->send_all();
    return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// Work on other threads

void Host::run(Kind kind, std::function<void()> work, std::function<void()> then)
{
    boost::asio::post(kind == REMOTE ? _side->remote : _side->heavy,
        [this, work = std::move(work), then = std::move(then)]() mutable {
            work();
            post([then = std::move(then)](BackEnd&) { then(); });
        });
}

std::uint64_t Host::_kept_up_to() const
{
    // A change counts as kept once both have it: with 12 on disk and 9 at the second place, the
    // result is 9.
    return _second ? std::min(_on_disk_up_to, _second->kept_up_to()) : _on_disk_up_to;
}

void Host::when_on_disk(std::function<void()> then)
{
    const Database& database = _back_end->database;
    // With nothing left to keep, `then` runs at once, before this method returns.
    if (database.changes() == _kept_up_to())
        return then();
    _awaiting_disk.emplace_back(database.changes(), std::move(then));
    _disk->want(database.changes(), database.log_pages());
}

void Host::_confirm_kept_changes()
{
    const std::uint64_t change = _kept_up_to();
    // Relies on ascending change numbers, so looking at the front is enough: with 5, 7 and 9
    // waiting and 7 kept, the first two run.
    while (!_awaiting_disk.empty() && _awaiting_disk.front().first <= change) {
        const auto then = std::move(_awaiting_disk.front().second);
        // Removed before the call, because the callback may itself call `when_on_disk` and extend
        // the queue.
        _awaiting_disk.pop_front();
        then();
    }
}
