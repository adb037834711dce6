/*
 * Checks that a worker runs jobs on other threads, hands their results back to tasks on the main
 * thread, and completes its remaining jobs before the tree is gone. With 0 threads it runs a job
 * within the call itself.
 */
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include <gtest/gtest.h>

namespace {

struct Customer : Node {
    Task<> order()
    {
        answer = co_await service<Worker>().run([] {
            // Keeps the job busy long enough for the test to see the order still running.
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            return 42;
        });
        // Runs after the wait, so it records the thread on which the task resumed.
        taken_on = std::this_thread::get_id();
    }
    int answer = 0;
    std::thread::id taken_on;
};

}

TEST(Worker, GivesItsResultsOnTheMainThread)
{
    Tree tree;
    tree.start_service<Worker>();
    auto& customer = tree.root().add<Customer>();
    const Task<> order = customer.order();
    EXPECT_TRUE(order.is_running());
    while (order.is_running()) {
        EXPECT_EQ(tree.idle_time(), 0) << "the game must not doze off over work under way";
        tree.step(0.01);
        std::this_thread::yield();
    }
    EXPECT_EQ(customer.answer, 42);
    EXPECT_EQ(customer.taken_on, std::this_thread::get_id());
}

TEST(Worker, FinishesWorkThatNobodyWaitsForAnyMore)
{
    std::atomic<int> done = 0;
    {
        Tree tree;
        auto& worker = tree.start_service<Worker>(3);
        auto& customer = tree.root().add<Customer>();
        customer.order();
        customer.queue_free();
        // The returned tasks are dropped. They weren't started by the customer, so freeing it
        // doesn't affect these jobs.
        for (int i = 0; i < 50; i++)
            worker.run([&done] { done++; });
        tree.step(0.1);
    }
    // Read after the tree's destruction, which has to wait for jobs that are still queued.
    EXPECT_EQ(done, 50);
}

TEST(Worker, WorksAtOnceWithoutThreads)
{
    Tree tree;
    Task<std::string> task = tree.start_service<Worker>(0).run([] { return std::string("here"); });
    // Stops the test here if the job isn't done, as there would be no result to read.
    ASSERT_TRUE(task.is_done());
    EXPECT_EQ(task.result(), "here");
}
