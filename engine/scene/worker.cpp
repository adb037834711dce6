/*
 * Queues jobs and runs them on threads that are started only when needed; finished jobs return to
 * the main thread through the mailbox. The coroutine behind `run` and `finish` calls `_start` and
 * then waits for `done`. `_mutex` guards the queue, the idle count and the ending flag.
 */
#include "engine/scene/worker.h"
#include "engine/scene/tree.h"

Worker::~Worker()
{
    // Must come before the lock below, as `_cancel` takes `_mutex` itself.
    cut_ties(); // ends the waiting tasks, which cancels the jobs of `run`; the threads still do those of `finish`
    {
        const std::lock_guard lock(_mutex);
        _is_ending = true;
    }
    _wake_threads.notify_all();
    for (std::thread& thread : _threads)
        thread.join();
}

void Worker::ready()
{
    if (_most_threads > 0)
        _mail = &service<Mailbox>();
}

void Worker::_start(std::shared_ptr<Job> job)
{
    if (_most_threads == 0) {
        job->perform();
        job->is_done = true;
        return;
    }
    const std::lock_guard lock(_mutex);
    _jobs.push_back(std::move(job));
    // One idle thread covers one waiting job; a second job starts another thread, up to the limit.
    if (int(_jobs.size()) > _idle_threads && int(_threads.size()) < _most_threads)
        _threads.emplace_back([this] { _run(); });
    _wake_threads.notify_one();
}

void Worker::_cancel(const Job& job)
{
    const std::lock_guard lock(_mutex);
    const auto found = std::ranges::find(_jobs, &job, &std::shared_ptr<Job>::get);
    if (found != _jobs.end())
        _jobs.erase(found);
}

void Worker::_run()
{
    std::unique_lock lock(_mutex);
    while (true) {
        _idle_threads++;
        _wake_threads.wait(lock, [this] { return !_jobs.empty() || _is_ending; });
        _idle_threads--;
        if (_jobs.empty())
            return;
        // From here on `_cancel` can't find the job, so work that has begun runs to its end.
        auto job = std::move(_jobs.front());
        _jobs.pop_front();
        lock.unlock();
        job->perform();
        _mail->post([job = std::move(job)] {
            job->is_done = true;
            job->done.emit();
        });
        lock.lock();
    }
}
