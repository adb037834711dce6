#pragma once
#include <deque>
#include <functional>
#include <glib.h>
#include <memory>
#include <mutex>
#include <thread>

/// The one thread on which all connections live. The libraries that they are made of are used nowhere else.
class LinkThread {
public:
    /// The same for the whole process while anybody holds it, as are those libraries.
    static std::shared_ptr<LinkThread> shared();
    ~LinkThread();

    /// Does it there, in the order of the calls; from any thread.
    void run(std::function<void()> work);
    /// Waits until all is done that was asked for so far. Another game of this process may keep the thread.
    void finish();
    GMainContext* context() const { return _context; }

private:
    LinkThread();
    void _work_off();

    GMainContext* _context;
    GMainLoop* _loop;
    std::mutex _mutex;
    std::deque<std::function<void()>> _works; ///< under the lock
    std::thread _thread;
};

/// Calls `work` again and again on the thread it was started on, until it ends.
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
