#pragma once
#include <functional>
#include <future>
#include <thread>

/// A device of the sound system being closed, on a thread of its own: it takes until the last has been heard. One that
/// the system has suspended is let go only when it resumes, which may be never.
class Closing {
public:
    void begin(std::function<void()> close)
    {
        std::packaged_task<void()> task(std::move(close));
        _end = task.get_future();
        std::thread(std::move(task)).detach();
    }
    /// Waits a moment for it.
    bool is_over() const
    {
        return !_end.valid() || _end.wait_for(std::chrono::seconds(2)) == std::future_status::ready;
    }

private:
    std::future<void> _end;
};
