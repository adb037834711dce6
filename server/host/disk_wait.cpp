#include "server/host/disk_wait.h"
#include "engine/base/log.h"
#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

DiskWait::DiskWait(const std::filesystem::path& database, Waited waited, std::function<void()> refused)
    : _database(database),
      _waited(std::move(waited)),
      _refused(std::move(refused)),
      _thread([this] { _run(); })
{
}

DiskWait::~DiskWait()
{
    {
        const std::lock_guard lock(_mutex);
        _is_ending = true;
    }
    _has_news.notify_one();
    _thread.join();
}

void DiskWait::want(std::uint64_t change, int log_pages)
{
    {
        const std::lock_guard lock(_mutex);
        _wanted = change;
        _log_pages = log_pages;
    }
    _has_news.notify_one();
}

namespace {

/// Moves the contents of SQLite's log into the database file, so that the log starts anew.
class Checkpoint {
public:
    explicit Checkpoint(const std::filesystem::path& database)
    {
        sqlite3_open(database.c_str(), &_database);
        // SQLite doesn't know that there is a log before it has read something.
        sqlite3_exec(_database, "SELECT COUNT(*) FROM sqlite_master", nullptr, nullptr, nullptr);
    }
    ~Checkpoint() { sqlite3_close(_database); }
    Checkpoint(const Checkpoint&) = delete;

    void perform() { sqlite3_wal_checkpoint_v2(_database, nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr); }

private:
    sqlite3* _database = nullptr;
};

}

/// SQLite appends each transaction with a checksum to the log beside the database file, and recovers the complete ones
/// from there after a crash. So a change is safe once the log is on disk. Waiting for that would block the back end's
/// thread.
void DiskWait::_run()
{
    constexpr int LONG_LOG = 1000;
    const std::string log = _database.string() + "-wal";
    const int file = ::open(log.c_str(), O_RDWR | O_CLOEXEC);
    Checkpoint checkpoint(_database);
    std::uint64_t done = 0;
    std::unique_lock lock(_mutex);
    while (true) {
        _has_news.wait(lock, [&] { return _wanted != done || _is_ending; });
        if (_wanted == done)
            break;
        done = _wanted;
        const bool is_long = _log_pages > LONG_LOG;
        lock.unlock();
        if (::fdatasync(file) != 0) { // after an error, the next call may succeed although data is lost
            log_error("DiskWait: cannot write {} to disk ({}); shutting down.", log, std::strerror(errno));
            _refused();
            break;
        }
        _waited(done);
        if (is_long)
            checkpoint.perform();
        lock.lock();
    }
    ::close(file);
}
