/*
 * Checks how work crosses threads: functions posted to a mailbox from elsewhere, and jobs that a
 * worker runs while a task awaits the result. The fixture plays a main loop that sleeps while the
 * tree is idle. The mailbox calls `wake` to end that sleep, and the following `step` lets the main
 * thread handle what has arrived.
 */
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include <gtest/gtest.h>

namespace {

/// A game that only runs frames when necessary, and sleeps until it is woken.
class Threads : public testing::Test {
protected:
    // A new tree wants its first frame at once. Running it here lets the tests begin with a loop
    // that can sleep.
    Threads() { tree.step(0); }

    // Runs frames until the goal is met, and checks it before each frame. A wake-up that never
    // comes fails after 20 seconds instead of hanging.
    template <class Goal> void run_until(Goal goal)
    {
        while (!goal()) {
            if (tree.idle_time() > 0) {
                std::unique_lock lock(_mutex);
                // The flag stays set until it is used, so a `wake` that comes before the wait
                // isn't lost.
                ASSERT_TRUE(_woken.wait_for(lock, std::chrono::seconds(20), [this] { return _is_awake; }));
                _is_awake = false;
            }
            tree.step(0.01);
            frames++;
        }
    }
    void wake()
    {
        const std::lock_guard lock(_mutex);
        _is_awake = true;
        _woken.notify_one();
    }

    int frames = 0;
    Tree tree;
    Mailbox& mail = tree.start_service<Mailbox>([this] { wake(); });

private:
    std::mutex _mutex;
    std::condition_variable _woken;
    bool _is_awake = false;
};

struct Customer : Node {
    template <class Work> Task<> order(Work work)
    {
        answers.push_back(co_await service<Worker>().run(std::move(work)));
    }
    std::vector<int> answers;
};

/// Returns an object that must be destroyed on the thread that created it.
std::shared_ptr<int> homebound()
{
    // The deleter does the check: whichever thread drops the last reference runs it.
    return {new int(7), [home = std::this_thread::get_id()](int* number) {
                EXPECT_EQ(std::this_thread::get_id(), home);
                delete number;
            }};
}

}

TEST_F(Threads, PostedFunctionsRunInOrderOnTheMainThread)
{
    constexpr int COUNT = 3000;
    // Each thread has its own list, as order is only expected among the functions of one thread.
    // The lists are filled by the main thread, so they need no lock.
    std::vector<int> heard[3];
    std::vector<std::thread> threads;
    for (auto& own : heard)
        threads.emplace_back([this, &own] {
            for (int i = 0; i < COUNT; i++)
                mail.post([&own, i] { own.push_back(i); });
        });
    run_until([&] { return std::ranges::all_of(heard, [](const auto& own) { return own.size() == COUNT; }); });
    for (auto& thread : threads)
        thread.join();
    for (const auto& own : heard)
        EXPECT_TRUE(std::ranges::is_sorted(own));
}

TEST_F(Threads, PostedFunctionsAreDroppedIfTheirObjectIsDestroyed)
{
    auto gone = std::make_unique<Customer>();
    Customer there;
    std::thread([to_gone = mail.address_of(*gone), to_there = mail.address_of(there)] {
        to_gone.post([](Customer&) { ADD_FAILURE(); });
        // Posted after the function for `gone`, so when this answer arrives, the other one has had
        // its turn.
        to_there.post([](Customer& customer) { customer.answers.push_back(1); });
    }).join();
    gone.reset();
    run_until([&] { return !there.answers.empty(); });
}

TEST_F(Threads, PostedFunctionsRunWhileNoFramesAreDrawn)
{
    tree.start_service<Worker>();
    auto& customer = tree.root().add<Customer>();
    tree.step(0);
    for (int i = 1; i <= 500; i++) {
        customer.order([number = homebound()] { return *number; });
        run_until([&] { return int(customer.answers.size()) == i; });
    }
    EXPECT_EQ(customer.answers, std::vector<int>(500, 7));
    // `frames` counts only the steps in `run_until`, so 500 answers leave 10 frames to spare.
    EXPECT_LE(frames, 510) << "one frame for each answer";
}

TEST(Worker, DropsJobsOfDestroyedNodesAndFinishesTheRest)
{
    std::atomic<int> wanted = 0, needed = 0;
    std::mutex gate; // the worker may still wait for it when the tree is being destroyed
    std::unique_lock closed(gate);
    {
        Tree tree;
        tree.start_service<Mailbox>();
        auto& worker = tree.start_service<Worker>(1);
        // Holds the only thread at the gate, so that all jobs below are still queued when the
        // customer is freed.
        worker.finish([&] { const std::lock_guard open(gate); });
        auto& customer = tree.root().add<Customer>();
        for (int i = 0; i < 50; i++) {
            customer.order([&, number = homebound()] { return wanted++; });
            worker.finish([&, number = homebound()] { needed++; });
        }
        customer.queue_free();
        // Opened only after the customer's jobs have lost their node. The tree's destruction then
        // has to wait for the 50 jobs given to `finish`.
        closed.unlock();
    }
    EXPECT_EQ(wanted, 0);
    EXPECT_EQ(needed, 50) << "`finish` completes before the game ends";
    // The 50 orders that never got an answer must not leave their coroutines behind.
    EXPECT_EQ(TaskFrame::living(), 0);
}

TEST(Worker, WithoutThreadsJobsRunImmediately)
{
    Tree tree;
    const auto task = tree.start_service<Worker>(0).run([] { return std::string("here"); });
    ASSERT_TRUE(task.is_done());
    EXPECT_EQ(task.result(), "here");
}
