#pragma once
#include "engine/scene/mailbox.h"
#include <condition_variable>
#include <deque>
#include <thread>

/// Does heavy work on other threads while the game goes on:
///
///     Image photo = co_await service<Worker>().run([file] { return decode_image(file); });
///
/// The work must touch nothing but what it was given; see Mailbox, which brings the result home. What it captures dies
/// on the main thread. It is for the processor: whatever waits for a network has threads of its own.
class Worker : public Node {
public:
    /// With no threads, all work is done at once: for tests and pictures, where each run shall be the same.
    explicit Worker(int threads = 2) : _most_threads(threads) { }
    ~Worker() override;

    /// Work that only the caller wants: forgotten if he goes before it has begun.
    template <std::invocable Work> BoundTask<std::invoke_result_t<Work>> run(Work work)
    {
        return BoundTask(_do(std::move(work), true));
    }
    /// Work that must be done, whoever waits for it: before the game ends at the latest.
    template <std::invocable Work> Task<std::invoke_result_t<Work>> finish(Work work)
    {
        return _do(std::move(work), false);
    }

private:
    struct Job {
        virtual ~Job() = default;
        virtual void perform() = 0;
        bool is_done = false; ///< for the main thread
        Signal<> done;
    };
    template <class Work, class Result> struct JobOf final : Job {
        explicit JobOf(Work work) : work(std::move(work)) { }
        void perform() override
        {
            if constexpr (std::is_void_v<Result>)
                work();
            else
                result.emplace(work());
        }
        Work work;
        std::optional<std::conditional_t<std::is_void_v<Result>, bool, Result>> result;
    };
    /// Takes a job back if its task ends before it is done.
    struct Wish {
        Worker& worker;
        const Job& job;
        bool may_be_forgotten;
        ~Wish()
        {
            if (may_be_forgotten && !job.is_done)
                worker._forget(job);
        }
    };

    template <class Work> Task<std::invoke_result_t<Work>> _do(Work work, bool may_be_forgotten)
    {
        using Result = std::invoke_result_t<Work>;
        const auto job = std::make_shared<JobOf<Work, Result>>(std::move(work));
        const Wish wish{*this, *job, may_be_forgotten};
        _start(job);
        if (!job->is_done)
            co_await job->done;
        if constexpr (!std::is_void_v<Result>)
            co_return std::move(*job->result);
    }

    void ready() override;
    void _start(std::shared_ptr<Job> job);
    void _forget(const Job& job);
    void _run();

    const int _most_threads;
    Mailbox* _mail = nullptr;
    std::vector<std::thread> _threads;
    std::mutex _mutex;
    std::condition_variable _has_news;
    std::deque<std::shared_ptr<Job>> _jobs; ///< not yet begun; this and what follows under the lock
    int _idle_threads = 0;
    bool _is_ending = false;
};
