#include "server/host/host.h"
#include "engine/files/config_file.h"
#include "server/host/disk_wait.h"
#include "server/host/folder_lock.h"
#include "server/host/gate.h"
#include <boost/asio/post.hpp>
#include <boost/asio/thread_pool.hpp>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

class SideThreads {
public:
    boost::asio::thread_pool heavy{2}, far{4};
};

std::unique_ptr<Host> Host::start(
    ServerSettings settings, Address address, Rooms open_rooms, std::string& fault, std::function<void()> has_failed)
{
    std::unique_ptr<Host> host(new Host);
    fault = host->_open(std::move(settings), address, open_rooms, std::move(has_failed));
    return fault.empty() ? std::move(host) : nullptr;
}

Host::Host() = default;

/// Addresses and the prints of passwords stand in it. What SQLite puts beside it gets the same rights.
static void _keep_from_others(const std::filesystem::path& database)
{
    constexpr mode_t MINE = 0600;
    ::close(::open(database.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, MINE));
    ::chmod(database.c_str(), MINE);
}

std::string Host::_open(
    ServerSettings settings, const Address& address, Rooms open_rooms, std::function<void()> has_failed)
{
    const std::filesystem::path folder = settings.folder;
    std::error_code error;
    if (std::filesystem::create_directories(folder, error))
        std::filesystem::permissions(folder, std::filesystem::perms::owner_all, error);
    _lock = std::make_unique<FolderLock>(folder);
    if (!_lock->is_held())
        return fmt::format("nothing can be written in {}, or another back end does.", folder.string());
    const ConfigFile file("server.cfg", Folder(folder));
    Record("server.cfg", file.section("")).read_into(settings);
    if (settings.begins_anew && Database::is_damaged(folder / "ludo.db"))
        Folder(folder).set_aside("ludo.db");
    _keep_from_others(folder / "ludo.db");
    _back_end = std::make_unique<BackEnd>(std::move(settings), this);
    open_rooms(*_back_end);
    if (!_back_end->database.is_complete())
        return fmt::format("the database in {} cannot be used.", folder.string());
    std::string fault;
    _gate = Gate::open(*this, _back_end->settings, address, fault);
    if (!_gate)
        return fault;
    _lock->leave({port(), _back_end->settings.key});
    _side = std::make_unique<SideThreads>();
    _disk = std::make_unique<DiskWait>(
        _back_end->database.path(),
        [this](std::uint64_t change) { post([this, change](BackEnd&) { _answer_up_to(change); }); },
        [this, has_failed = std::move(has_failed)] {
            _end();
            has_failed();
        });
    _thread = std::thread([this] { _serve(); });
    return "";
}

void Host::_end()
{
    {
        const std::lock_guard lock(_mutex);
        _is_ending = true;
    }
    _has_news.notify_one();
}

Host::~Host()
{
    _end();
    if (_thread.joinable())
        _thread.join();
    // Now all is quiet but for those who would still hand something to it.
    _side.reset();
    _disk.reset();
    if (_gate)
        _gate->stop();
    _news.clear();
    _awaiting_disk.clear();
    _back_end.reset();
}

int Host::port() const
{
    return _gate->port();
}

void Host::post(std::function<void(BackEnd&)> work)
{
    bool is_first = false;
    {
        const std::lock_guard lock(_mutex);
        is_first = _news.empty();
        _news.push_back(std::move(work));
    }
    if (is_first)
        _has_news.notify_one();
}

void Host::_serve()
{
    using Steady = std::chrono::steady_clock;
    auto last = Steady::now();
    std::vector<std::function<void(BackEnd&)>> news;
    while (true) {
        {
            std::unique_lock lock(_mutex);
            _has_news.wait_for(lock, std::chrono::duration<double>(_back_end->idle_time()),
                [this] { return !_news.empty() || _is_ending; });
            if (_is_ending)
                return;
            news.swap(_news);
        }
        const auto now = Steady::now();
        _back_end->step(std::chrono::duration<double>(now - std::exchange(last, now)).count());
        _back_end->clock.set_unix_milliseconds(
            std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
                .count());
        for (const auto& work : news)
            BackEnd::attempt([&] { work(*_back_end); });
        news.clear();
        _gate->send_all();
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// What the back end leaves to others

void Host::run(Kind kind, std::function<void()> work, std::function<void()> then)
{
    boost::asio::post(
        kind == FAR ? _side->far : _side->heavy, [this, work = std::move(work), then = std::move(then)]() mutable {
            work();
            post([then = std::move(then)](BackEnd&) { then(); });
        });
}

void Host::when_on_disk(std::function<void()> then)
{
    const Database& database = _back_end->database;
    if (database.changes() == _waited_up_to)
        return then();
    _awaiting_disk.emplace_back(database.changes(), std::move(then));
    _disk->want(database.changes(), database.log_pages());
}

void Host::_answer_up_to(std::uint64_t change)
{
    _waited_up_to = change;
    while (!_awaiting_disk.empty() && _awaiting_disk.front().first <= change) {
        const auto then = std::move(_awaiting_disk.front().second);
        _awaiting_disk.pop_front();
        then();
    }
}
