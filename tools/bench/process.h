#pragma once
#include <csignal>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <spawn.h>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

/// Returns the memory that a process uses, or 0 if it has ended. `process` is its id or "self".
inline double megabytes_of(const std::string& process)
{
    double all = 0, resident = 0;
    std::ifstream("/proc/" + process + "/statm") >> all >> resident;
    return resident * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

/// A running program, which is ended together with this object.
class Process {
public:
    explicit Process(std::vector<std::string> command)
    {
        std::vector<char*> pointers;
        for (std::string& word : command)
            pointers.push_back(word.data());
        pointers.push_back(nullptr);
        if (posix_spawnp(&_id, pointers[0], nullptr, nullptr, pointers.data(), environ) != 0)
            _id = 0;
    }
    Process(const Process&) = delete;
    ~Process()
    {
        if (_id)
            kill(_id, SIGTERM);
        wait();
    }

    /// Waits until the program has ended. Returns false if it failed.
    bool wait()
    {
        int status = 0;
        return _id && waitpid(std::exchange(_id, 0), &status, 0) > 0 && status == 0;
    }
    /// Returns the CPU time of all cores together since the program started.
    double processor_seconds() const
    {
        std::error_code error;
        double sum = 0;
        for (const auto& thread : std::filesystem::directory_iterator(fmt::format("/proc/{}/task", _id), error)) {
            double nanoseconds = 0;
            std::ifstream(thread.path() / "schedstat") >> nanoseconds;
            sum += nanoseconds / 1e9;
        }
        return sum;
    }
    /// Returns the memory in use, or 0 if the program has ended.
    double megabytes() const { return megabytes_of(std::to_string(_id)); }

private:
    pid_t _id = 0;
};
