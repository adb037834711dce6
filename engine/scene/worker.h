#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

/// Does heavy work on other threads while the game goes on:
///
///     Image photo = co_await service<Worker>().run([file] { return decode_image(file); });
///
/// The work must touch nothing but what it was given. Its result is taken on the main thread, at the start of a frame.
/// Work once begun is brought to its end, also when whoever wanted it has gone; the service ends only after that.
class Worker : public Node {
public:
    /// With no threads, `run` does the work at once: for tests and pictures, where each run shall be the same.
    explicit Worker(int threads = 2) : _most_threads(threads) { }
    ~Worker() override;

    template <std::invocable Work> Task<std::invoke_result_t<Work>> run(Work work)
    {
        using Result = std::invoke_result_t<Work>;
        const auto job = std::make_shared<Job<Work, Result>>(std::move(work));
        _start(job);
        while (!job->is_done)
            co_await next_frame();
        if constexpr (!std::is_void_v<Result>)
            co_return std::move(*job->result);
    }

private:
    struct JobBase {
        virtual ~JobBase() = default;
        virtual void perform() = 0;
        std::atomic<bool> is_done = false;
    };
    template <class Work, class Result> struct Job final : JobBase {
        explicit Job(Work work) : work(std::move(work)) { }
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

    void _start(std::shared_ptr<JobBase> job);
    void _labour();

    const int _most_threads;
    std::vector<std::thread> _threads;
    std::mutex _mutex;
    std::condition_variable _has_news;
    std::deque<std::shared_ptr<JobBase>> _jobs;
    int _idle_threads = 0;
    bool _is_ending = false;
};
