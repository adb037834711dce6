#pragma once
#include <condition_variable>
#include <filesystem>
#include <functional>
#include <mutex>
#include <thread>

/// Waits on a thread of its own until changes are on disk. Changes that come during one wait are all covered by the
/// next.
class DiskWait {
public:
    using Waited = std::function<void(std::uint64_t change)>;
    /// `waited` is called on the thread of this object, with the last change up to which everything is on disk.
    /// `refused` is called if the disk has failed; this object then stops waiting, as nobody knows what the disk holds.
    DiskWait(const std::filesystem::path& database, Waited waited, std::function<void()> refused);
    ~DiskWait();

    /// Asks for everything up to `change` to be on disk. `log_pages` is the current length of the database's log.
    void want(std::uint64_t change, int log_pages);

private:
    void _run();

    const std::filesystem::path _database;
    const Waited _waited;
    const std::function<void()> _refused;
    std::mutex _mutex;
    std::condition_variable _has_news;
    std::uint64_t _wanted = 0;
    int _log_pages = 0;
    bool _is_ending = false;
    std::thread _thread;
};
