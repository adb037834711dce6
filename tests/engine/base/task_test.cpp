/*
 * Checks the lifetime of coroutine tasks: they run at once until they have to wait, end with the
 * object they belong to, and hand their result or exception to whoever awaits them. Signals serve
 * as the switch that resumes a waiting task at a chosen moment. Counters raised in a coroutine
 * frame and lowered by its destructor show whether a frame has really been freed. The last tests
 * cover small tools built on tasks, such as shared runs, latches and flags.
 */
#include "engine/base/flow.h"
#include "engine/base/log.h"
#include <gtest/gtest.h>

namespace {

/// Counts the frames of tasks that still exist.
struct Trace {
    int& living;
    explicit Trace(int& living) : living(living) { living++; }
    ~Trace() { living--; }
};

struct Owner : Object {
    Signal<int> news;
    int living = 0;
    std::vector<int> heard;

    // As a member function it belongs to its Owner and ends with it. The trace lives in the frame,
    // so living drops to 0 whether the task finishes or is cancelled.
    Task<int> listen()
    {
        const Trace trace(living);
        const int first = co_await news;
        heard.push_back(first);
        co_return first * 10;
    }
};

}

static Task<> pass_on(const Task<int>& task, std::vector<int>* results)
{
    results->push_back(co_await task);
}
// Stores 1 if the awaited task finished and 0 if it was cancelled. Unlike pass_on, it goes on in
// both cases, because awaiting ended() doesn't pass the cancellation on.
static Task<> report_end(const Task<int>& task, std::vector<int>* results)
{
    results->push_back(co_await ended(task));
}

TEST(Task, RunsImmediatelyUntilItFirstHasToWait)
{
    std::string log;
    // The log is passed as a pointer because a task doesn't accept a reference to a string, which
    // could be gone when the task resumes.
    const auto inner = [](std::string* log) -> Task<int> {
        *log += "b";
        co_return 1;
    };
    const auto outer = [](std::string* log, auto inner) -> Task<> {
        *log += "a";
        co_await inner(log);
        *log += "c";
    };
    outer(&log, inner);
    EXPECT_EQ(log, "abc") << "awaiting a finished task doesn't suspend";
}

// A task only accepts parameters that can't be destroyed while it waits.
using detail::OUTLIVES_CALL;
static_assert(OUTLIVES_CALL<std::string> && !OUTLIVES_CALL<const std::string&> && !OUTLIVES_CALL<std::string_view>);
static_assert(!OUTLIVES_CALL<std::vector<int>&> && !OUTLIVES_CALL<std::span<int>> && !OUTLIVES_CALL<Task<>&&>);
// References are allowed to objects, signals and latches. Views, spans and references to plain
// values are refused.
static_assert(OUTLIVES_CALL<Owner&> && OUTLIVES_CALL<const Signal<int>&> && OUTLIVES_CALL<Latch<>&>);

TEST(Task, EndsWithItsOwnerWithoutLeaks)
{
    int living = 0;
    Signal<> signal;
    auto owner = std::make_unique<Owner>();
    // The first parameter isn't used in the body; it ties the task to the owner, whose destruction
    // then frees the waiting frame.
    const auto wait = [](Owner&, Signal<>& signal, int* living) -> Task<> {
        const Trace trace(*living);
        co_await signal;
        ADD_FAILURE() << "the task resumed without its owner";
    };
    const Task<> task = wait(*owner, signal, &living);
    EXPECT_EQ(living, 1);
    owner.reset();
    EXPECT_EQ(living, 0);
    EXPECT_TRUE(task.is_gone());
    // Nothing may be left waiting on the signal; a resumed task would report a failure.
    signal.emit();
}

TEST(Task, ResumesAllWaitersInOrder)
{
    Owner owner;
    std::vector<int> results;
    Task<int> task = owner.listen();
    pass_on(task, &results);
    report_end(task, &results);
    pass_on(task, &results);
    owner.news.emit(7);
    // The waiters resume in the order in which they began to wait: 7 * 10 for the first, 1 for the
    // normal end, and 70 again.
    EXPECT_EQ(results, (std::vector<int>{70, 1, 70}));
    EXPECT_EQ(owner.living, 0);
    pass_on(task, &results);
    EXPECT_EQ(results.back(), 70) << "the handle keeps the result";
}

TEST(Task, IsCancelledWithTheTaskThatItAwaits)
{
    std::vector<int> results;
    auto owner = std::make_unique<Owner>();
    Task<int> task = owner->listen();
    const Task<> waiting = [](Task<int>& task, std::vector<int>* results) -> Task<> {
        co_await task;
        results->push_back(-1);
    }(task, &results);
    report_end(task, &results);
    owner.reset();
    // Cancellation spreads to a task that awaits directly, so -1 is never stored. The one that
    // awaits ended() resumes and records 0.
    EXPECT_TRUE(waiting.is_gone());
    EXPECT_EQ(results, std::vector<int>{0});
}

TEST(Task, ContinuesIfItsHandleIsReplacedWhileAwaited)
{
    Owner first, second;
    std::vector<int> results;
    Task<int> task = first.listen();
    pass_on(task, &results);
    // The old task loses its handle but is still awaited, so it has to finish and deliver 1 * 10.
    // The handle now stands for the second task and gives 20.
    task = second.listen();
    first.news.emit(1);
    EXPECT_EQ(results, std::vector<int>{10});
    second.news.emit(2);
    EXPECT_EQ(task.result(), 20);
}

TEST(Task, CanDestroyItsOwnerOrItselfWhileRunning)
{
    Signal<> signal;
    std::string log;
    auto owner = std::make_unique<Owner>();
    // The unnamed pointer makes the Owner the task's owner. The log and the pointer to the owner
    // live in the test, so they are still valid after the owner is destroyed.
    const auto work = [](Object*, std::unique_ptr<Owner>* owner, Signal<>& signal, std::string* log) -> Task<> {
        co_await signal;
        // The running code isn't torn away: it continues to its next co_await, which is why "freed
        // " is logged, and ends there.
        owner->reset();
        *log += "freed ";
        co_await signal;
        *log += "never";
    };
    const Task<> task = work(owner.get(), &owner, signal, &log);
    signal.emit();
    signal.emit();
    EXPECT_EQ(log, "freed ");
    EXPECT_TRUE(task.is_gone());

    Task<> self;
    const auto cancel_itself = [](Task<>& self, Signal<>& signal) -> Task<> {
        co_await signal;
        self.cancel();
        co_await signal;
        ADD_FAILURE();
    };
    // The task receives a reference to the handle before the handle is assigned. This works
    // because it waits for the signal first and cancels through the handle only after the
    // assignment.
    self = cancel_itself(self, signal);
    signal.emit();
    EXPECT_TRUE(self.is_gone());
    signal.emit();
}

TEST(Task, CanAwaitASignalInItsOwnFrame)
{
    Signal<> outside;
    const auto work = [](Signal<>& outside) -> Task<> {
        Signal<> inside;
        // Declared after the signal, so the handle is destroyed first when the frame is freed. The
        // signal then goes while a coroutine may still be waiting on it, all within a single
        // cancellation.
        const Task<> other = [](Signal<>& inside) -> Task<> { co_await inside; }(inside);
        co_await outside;
    };
    Task<> task = work(outside);
    task.cancel();
    EXPECT_FALSE(outside.has_listeners());
}

TEST(OneFlight, CallersShareTheResultOfTheRunningTask)
{
    Signal<int> reply;
    OneFlight<int> flight;
    std::vector<int> results;
    int runs = 0;
    // Counts how often the work is really started. The first two callers share one run and both
    // get 5; the third asks after that run has ended, so a second one starts and gives 6.
    const auto load = [&] {
        runs++;
        return [](Signal<int>& reply) -> Task<int> { co_return co_await reply; }(reply);
    };
    const auto ask = [&] { pass_on(flight.join(load), &results); };
    ask();
    ask();
    reply.emit(5);
    ask();
    reply.emit(6);
    EXPECT_EQ(results, (std::vector<int>{5, 5, 6}));
    EXPECT_EQ(runs, 2);
}

TEST(Latch, KeepsTheFirstValueForEarlierAndLaterWaiters)
{
    Latch<std::string> latch;
    std::string log;
    const auto wait = [](const Latch<std::string>& latch, std::string* log) -> Task<> { *log += co_await latch; };
    wait(latch, &log);
    EXPECT_TRUE(latch.settle("a"));
    // The second call reports false and changes nothing, so the later waiter also gets "a".
    EXPECT_FALSE(latch.settle("b"));
    wait(latch, &log);
    EXPECT_EQ(log, "aa");
}

TEST(Raised, TheFlagIsResetIfTheTaskIsCancelled)
{
    Signal<> answer;
    bool is_asking = false;
    Task<> question = [](Signal<>& answer, bool* is_asking) -> Task<> {
        // Cancelling destroys the frame, and the destructor of this local lowers the flag although
        // the code after the wait never runs.
        const Raised asking(*is_asking);
        co_await answer;
    }(answer, &is_asking);
    EXPECT_TRUE(is_asking);
    question.cancel();
    EXPECT_FALSE(is_asking);
}

TEST(Generation, OnlyTheLatestIsCurrent)
{
    Generation generation;
    const auto first = generation.begin();
    EXPECT_TRUE(first.is_current());
    // Beginning again makes the earlier token outdated. Code that resumes after a wait can use
    // this to notice that its work has been superseded.
    const auto second = generation.begin();
    EXPECT_FALSE(first.is_current());
    EXPECT_TRUE(second.is_current());
}

static Task<int> _fails_after(const Signal<>& signal)
{
    co_await signal;
    throw std::runtime_error("a mistake");
}

// Takes the task by value, so the awaited work lives in this frame and not in a temporary of the
// caller. The exception is rethrown at the co_await.
static Task<std::string> _hears_why(Task<int> work)
{
    try {
        co_await work;
    } catch (const std::exception& mistake) {
        co_return mistake.what();
    }
    co_return "";
}

TEST(Task, AnExceptionReachesTheAwaitingTaskOrTheLog)
{
    std::vector<std::string> logged;
    const LogCapture log([&](LogLevel, const std::string& line) { logged.push_back(line); });
    Signal<> signal;
    {
        const auto one = _hears_why(_fails_after(signal)), other = _hears_why(_fails_after(signal));
        signal.emit();
        EXPECT_EQ(one.result() + other.result(), "a mistakea mistake");
    }
    EXPECT_TRUE(logged.empty());
    // No task awaits this one, so nobody could receive the exception and it goes to the log
    // instead. The two awaited failures above leave the log empty.
    _fails_after(signal);
    signal.emit();
    EXPECT_EQ(logged, std::vector<std::string>{"Task: unhandled exception: a mistake"});
}
