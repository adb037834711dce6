#pragma once
#include <condition_variable>
#include <filesystem>
#include <functional>
#include <mutex>
#include <thread>

/// Waits for the disk, so that nobody else has to. However many changes come meanwhile, the next wait serves them all.
class DiskWait {
public:
    using Waited = std::function<void(std::uint64_t change)>;
    /// `waited` is told, on the thread of this, up to which change all is on disk. `refused`: the disk has failed once,
    /// and this waits no more, for nobody knows what is there.
    DiskWait(const std::filesystem::path& database, Waited waited, std::function<void()> refused);
    ~DiskWait();

    /// `log_pages`: how long the database's log is by now.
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
