#pragma once
#include <functional>
#include <future>
#include <thread>

/// Closes a device of the sound system on a thread of its own, as this takes until the last sound has been heard. If
/// the system has suspended the device, it is only released when the system resumes it, which may be never.
class Closing {
public:
    void begin(std::function<void()> close)
    {
        std::packaged_task<void()> task(std::move(close));
        _end = task.get_future();
        std::thread(std::move(task)).detach();
    }
    /// Returns false if the device hasn't been closed after a short wait.
    bool is_over() const
    {
        return !_end.valid() || _end.wait_for(std::chrono::seconds(2)) == std::future_status::ready;
    }

private:
    std::future<void> _end;
};
