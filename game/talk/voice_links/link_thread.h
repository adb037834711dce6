#pragma once
#include <deque>
#include <functional>
#include <glib.h>
#include <memory>
#include <mutex>
#include <thread>

/// The thread on which all connections run. Their libraries are only used there.
class LinkThread {
public:
    /// Returns the only LinkThread of the process, which exists while anybody holds it. The libraries are global, too.
    static std::shared_ptr<LinkThread> shared();
    ~LinkThread();

    /// Runs `work` on the thread, in the order of the calls. Can be called from any thread.
    void run(std::function<void()> work);
    /// Waits until everything that was passed to run() so far is done. Another game in this process may still use the
    /// thread.
    void finish();
    GMainContext* context() const { return _context; }

private:
    LinkThread();
    void _run_queue();

    GMainContext* _context;
    GMainLoop* _loop;
    std::mutex _mutex;
    std::deque<std::function<void()>> _queue; ///< protected by the mutex
    std::thread _thread;
};

/// Calls `work` repeatedly, on the thread of the given context, until the timer is stopped.
class LinkTimer {
public:
    ~LinkTimer() { stop(); }
    void start(GMainContext* context, int milliseconds, std::function<void()> work);
    void stop();
    bool is_running() const { return _source; }

private:
    GSource* _source = nullptr;
    std::function<void()> _work;
};
