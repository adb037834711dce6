/*
 * Runs a GLib main loop on a thread of its own and feeds it work from other threads. run() puts a
 * function into a queue guarded by the mutex, and the first one in an empty queue attaches a
 * source that empties it on the loop's thread. finish() and the destructor use the same queue, so
 * they come after all earlier work. LinkTimer repeats a function on a given context.
 */
#include "game/talk/voice_links/link_thread.h"
#include <future>
#include <utility>

std::shared_ptr<LinkThread> LinkThread::shared()
{
    static std::weak_ptr<LinkThread> thread;
    auto running = thread.lock();
    if (!running)
        thread = running = std::shared_ptr<LinkThread>(new LinkThread);
    return running;
}

LinkThread::LinkThread() : _context(g_main_context_new()), _loop(g_main_loop_new(_context, false))
{
    _thread = std::thread([this] {
        g_main_context_push_thread_default(_context); // the libraries' events arrive there
        g_main_loop_run(_loop);
        g_main_context_pop_thread_default(_context);
    });
}

LinkThread::~LinkThread()
{
    // Quits from inside the loop, since a quit before g_main_loop_run() would have no effect.
    run([this] { g_main_loop_quit(_loop); });
    _thread.join();
    g_main_loop_unref(_loop);
    g_main_context_unref(_context);
}

void LinkThread::run(std::function<void()> work)
{
    {
        const std::lock_guard lock(_mutex);
        _queue.push_back(std::move(work));
        if (_queue.size() > 1)
            return; // the thread has already been woken up
    }
    GSource* call = g_idle_source_new();
    // Idle sources have a lower priority by default and would wait behind other events.
    g_source_set_priority(call, G_PRIORITY_DEFAULT);
    const auto run_queue = [](void* thread) -> int {
        static_cast<LinkThread*>(thread)->_run_queue();
        return G_SOURCE_REMOVE;
    };
    g_source_set_callback(call, run_queue, this, nullptr);
    g_source_attach(call, _context);
    g_source_unref(call);
}

void LinkThread::finish()
{
    // Shared, as the waiting thread may return while set_value() is still finishing.
    const auto done = std::make_shared<std::promise<void>>();
    run([done] { done->set_value(); });
    done->get_future().wait();
}

void LinkThread::_run_queue()
{
    std::deque<std::function<void()>> queue;
    {
        const std::lock_guard lock(_mutex);
        // Taken out as a whole, so that the work runs without the lock and may call run() itself.
        queue.swap(_queue);
    }
    for (auto& work : queue) {
        work();
        work = nullptr;
    }
}

void LinkTimer::start(GMainContext* context, int milliseconds, std::function<void()> work)
{
    stop();
    _work = std::move(work);
    _source = g_timeout_source_new(guint(milliseconds));
    const auto call = [](void* timer) -> int {
        const auto work = static_cast<LinkTimer*>(timer)->_work; // copied, since it may stop the timer
        work();
        return G_SOURCE_CONTINUE;
    };
    g_source_set_callback(_source, call, this, nullptr);
    g_source_attach(_source, context);
}

void LinkTimer::stop()
{
    if (GSource* source = std::exchange(_source, nullptr)) {
        g_source_destroy(source);
        g_source_unref(source);
    }
}
