#include "engine/scene/worker.h"

Worker::~Worker()
{
    {
        const std::lock_guard lock(_mutex);
        _is_ending = true;
    }
    _has_news.notify_all();
    for (std::thread& thread : _threads)
        thread.join();
}

void Worker::_start(std::shared_ptr<JobBase> job)
{
    if (_most_threads == 0) {
        job->perform();
        job->is_done = true;
        return;
    }
    const std::lock_guard lock(_mutex);
    _jobs.push_back(std::move(job));
    if (int(_jobs.size()) > _idle_threads && int(_threads.size()) < _most_threads)
        _threads.emplace_back([this] { _labour(); });
    _has_news.notify_one();
}

void Worker::_labour()
{
    std::unique_lock lock(_mutex);
    while (true) {
        _idle_threads++;
        _has_news.wait(lock, [this] { return !_jobs.empty() || _is_ending; });
        _idle_threads--;
        if (_jobs.empty())
            return;
        const auto job = std::move(_jobs.front());
        _jobs.pop_front();
        lock.unlock();
        job->perform();
        job->is_done = true;
        lock.lock();
    }
}
