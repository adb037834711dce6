#pragma once
#include "engine/scene/mailbox.h"
#include <condition_variable>
#include <deque>
#include <thread>

/// Runs heavy work on other threads while the game continues.
///
///     Image photo = co_await service<Worker>().run([file] { return decode_image(file); });
///
/// The work must only touch what it was given; see Mailbox, which delivers the result. What the work captures is
/// destroyed on the main thread. The Worker is meant for computations: code that waits for the network has its own
/// threads.
class Worker : public Node {
public:
    /// With 0 threads, all work is done immediately on the main thread: for tests and pictures that must be the same in
    /// every run.
    explicit Worker(int threads = 2) : _most_threads(threads) { }
    ~Worker() override;

    /// For work that only the caller needs: it is cancelled if the returned task is destroyed before the work has
    /// begun.
    template <std::invocable Work> BoundTask<std::invoke_result_t<Work>> run(Work work)
    {
        return BoundTask(_do(std::move(work), true));
    }
    /// For work that must be done even if nobody waits for it, at the latest before the game ends.
    template <std::invocable Work> Task<std::invoke_result_t<Work>> finish(Work work)
    {
        return _do(std::move(work), false);
    }

private:
    struct Job {
        virtual ~Job() = default;
        virtual void perform() = 0;
        bool is_done = false; ///< used by the main thread only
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
    /// Cancels a job if the task that waits for it ends first.
    struct JobGuard {
        Worker& worker;
        const Job& job;
        bool can_be_cancelled;
        ~JobGuard()
        {
            if (can_be_cancelled && !job.is_done)
                worker._cancel(job);
        }
    };

    template <class Work> Task<std::invoke_result_t<Work>> _do(Work work, bool can_be_cancelled)
    {
        using Result = std::invoke_result_t<Work>;
        const auto job = std::make_shared<JobOf<Work, Result>>(std::move(work));
        const JobGuard guard{*this, *job, can_be_cancelled};
        _start(job);
        if (!job->is_done)
            co_await job->done;
        if constexpr (!std::is_void_v<Result>)
            co_return std::move(*job->result);
    }

    void ready() override;
    void _start(std::shared_ptr<Job> job);
    void _cancel(const Job& job);
    void _run();

    const int _most_threads;
    Mailbox* _mail = nullptr;
    std::vector<std::thread> _threads;
    std::mutex _mutex;
    std::condition_variable _wake_threads;
    std::deque<std::shared_ptr<Job>> _jobs; ///< not yet begun; guarded by `_mutex`, like the members below
    int _idle_threads = 0;
    bool _is_ending = false;
};
