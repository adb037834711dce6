/*
 * Drives a tree by hand and checks what one `step` does and in which order, from input to drawing.
 * Timers, tasks and the clock advance only by the time that the tests pass to `step` or `run_for`,
 * so the expected values are exact and need no real waiting. Handlers write words to a log or
 * count their calls. Tests also free nodes in the middle of a frame, to see that their remaining
 * callbacks and tasks end.
 */
#include "engine/scene/tree.h"
#include "engine/scene/tween.h"
#include "engine/scene/within.h"
#include "tests/engine/base/time_zone.h"
#include <gtest/gtest.h>

namespace {

struct Ticker : Node {
    std::string& log;
    explicit Ticker(std::string& log) : log(log) { set_process(true); }
    void process(double) override { log += "process "; }
    ~Ticker() override { log += "freed "; }
};

}

static Task<> write_after_draw(std::string* log)
{
    co_await Tree::current().drawn;
    *log += "drawn";
}

TEST(Tree, RunsTheStepsOfAFrameInOrder)
{
    std::string log;
    Tree tree;
    auto& ticker = tree.root().add<Ticker>(log);
    Timer timer;
    const auto write = [&](const char* text) { return [&log, text] { log += text; }; };
    tree.step(0);
    // Removes the mark that the ticker wrote in the first frame.
    log.clear();

    write_after_draw(&log);
    tree.drawing.connect(write("draw "));
    tree.laying_out.connect(write("layout "));
    tree.collecting_replies.connect(write("replies "));
    tree.defer_once(tree.root(), "refresh", write("deferred "));
    // Has the same node and key as the call before, which is still pending, so this one is dropped
    // and `again` never appears.
    tree.defer_once(tree.root(), "refresh", write("again "));
    timer.timeout.connect(write("timer "));
    timer.start(0.01);
    tween(&ticker).call(write("tween "));
    tree.input().listen(tree.root(), Input::REST, [&](const InputEvent&) {
        log += "input ";
        // Input comes first in the frame, so the ticker's `process` and tween must be skipped in
        // this same frame. The object itself is destroyed only after the layout, where `freed`
        // appears.
        ticker.queue_free();
        return true;
    });
    tree.input().push({.kind = InputEvent::Kind::PRESS});
    tree.step(0.02);
    EXPECT_EQ(log, "input replies timer deferred layout freed draw drawn") << "callbacks of a freed node don't run";
}

TEST(Tree, RunsWorkTweensAndTimersInThatOrder)
{
    std::string log;
    Tree tree;
    // Unlike in the test above, the ticker stays alive, so its own work and its tween show up.
    auto& ticker = tree.root().add<Ticker>(log);
    Timer timer;
    timer.timeout.connect([&] { log += "timer "; });
    timer.start(0.01);
    tween(&ticker).call([&] { log += "tween "; });
    tree.step(0.02);
    EXPECT_EQ(log, "process tween timer ");
}

TEST(Tree, DropsDeferredCallsOfDestroyedNodesAndSettlesTheLayout)
{
    Tree tree;
    int layouts = 0, calls = 0;
    auto owner = std::make_unique<Node>();
    tree.defer(*owner, [&] { ADD_FAILURE(); });
    owner.reset();
    tree.laying_out.connect([&] {
        // The first three layouts each defer a call, and each call leads to another layout. The
        // fourth defers nothing, so the layout has settled, all within one `step`.
        if (++layouts < 4)
            tree.defer(tree.root(), [&] { calls++; });
    });
    tree.step(0);
    EXPECT_EQ(calls, 3);
    EXPECT_EQ(layouts, 4);
}

namespace {

struct Sleeper : Node {
    int woken = 0;
    Task<> sleep()
    {
        co_await seconds(1);
        woken++;
        // The task runs on to its next wait, although its node has just been freed. It must not
        // resume from there.
        queue_free();
        co_await seconds(1);
        ADD_FAILURE() << "the task continued although its owner was freed";
    }
};

}

TEST(Tree, EndsTheTasksOfAFreedNode)
{
    Tree tree;
    auto& sleeper = tree.root().add<Sleeper>();
    sleeper.sleep();
    tree.step(0.5);
    EXPECT_EQ(sleeper.woken, 0);
    // Together with the first half second this makes 3.5 seconds, enough for both waits if the
    // task went on.
    tree.run_for(3);
    EXPECT_EQ(tree.root().child_count(), 0);
}

TEST(Timer, FiresRepeatedlyInALongFrame)
{
    std::string log;
    Tree tree;
    Timer often, once, real;
    often.timeout.connect([&] { log += "o"; });
    once.timeout.connect([&] { log += "1"; });
    real.timeout.connect([&] { log += "r"; });
    often.start(0.1, true);
    once.start(0.25);
    // `often` is due at 0.1, 0.2, 0.3 and 0.4 and `once` at 0.25, so the `1` falls between the
    // second and third `o`.
    tree.step(0.41);
    EXPECT_EQ(log, "oo1oo") << "timers run in the order in which they are due";
    log.clear();
    tree.time_scale = 0.1;
    real.start(0.3, false, Pace::REAL);
    // At a scale of 0.1 this step moves the game from 0.41 to only 0.46 seconds, so `often`, due
    // at 0.5, stays silent. `real` ignores the scale and is due after 0.3.
    tree.step(0.5);
    EXPECT_EQ(log, "r");
    often.stop();
    EXPECT_FALSE(often.is_running());
}

TEST(Timer, CanBeFreedOrRestartedByItsHandler)
{
    Tree tree;
    auto timer = std::make_unique<Timer>();
    int calls = 0;
    timer->timeout.connect([&] {
        // The first two calls restart the timer without repetition, which replaces the repeating
        // start below. The third destroys the timer while its own signal is calling.
        if (++calls < 3)
            timer->start(0.1);
        else
            timer.reset();
    });
    timer->start(0.1, true);
    tree.run_for(2);
    EXPECT_EQ(calls, 3);
}

static Task<> ask(const Signal<int>& reply, std::vector<int>* answers)
{
    const std::optional<int> answer = co_await within(2, reply);
    answers->push_back(answer.value_or(-1));
}

TEST(Within, ReturnsTheReplyOrNothingAfterATimeout)
{
    std::vector<int> answers;
    // Declared outside the block, like the answers, so that it can be examined after the tree has
    // ended.
    Signal<int> reply;
    {
        Tree tree;
        ask(reply, &answers);
        tree.run_for(1);
        reply.emit(5);
        ask(reply, &answers);
        // Passes the limit of 2 seconds, so the second answer is -1 and the reply of 6 finds
        // nobody waiting.
        tree.run_for(2.1);
        reply.emit(6);
        EXPECT_EQ(answers, (std::vector<int>{5, -1}));
        ask(reply, &answers);
        EXPECT_TRUE(reply.is_awaited());
    }
    EXPECT_FALSE(reply.is_awaited()) << "tasks that are still waiting end with the tree";
}

TEST(Tree, ReportsHowLongTheMainLoopCanSleep)
{
    std::string log;
    Tree tree;
    EXPECT_EQ(tree.idle_time(), 0) << "the first frame must be drawn";
    tree.step(0.01);
    Timer timer;
    timer.start(5);
    tree.step(1);
    // One of the timer's 5 seconds has passed. At half speed, the remaining 4 take 8 real seconds.
    EXPECT_NEAR(tree.idle_time(), 4, 1e-6);
    tree.time_scale = 0.5;
    EXPECT_NEAR(tree.idle_time(), 8, 1e-6);
    // A plain handler of `drawn` doesn't demand a frame, whereas the task at the end, which waits
    // for the same signal, does.
    tree.drawn.connect([] { });
    EXPECT_GT(tree.idle_time(), 0);

    auto& host = tree.root().add<Node>();
    tree.step(0);
    EXPECT_GT(tree.idle_time(), 0);
    // Even a pause counts as a running tween and keeps the frames coming until the host is freed.
    tween(&host).pause(3);
    EXPECT_EQ(tree.idle_time(), 0);
    host.queue_free();
    tree.step(0);
    EXPECT_GT(tree.idle_time(), 0);
    write_after_draw(&log);
    EXPECT_EQ(tree.idle_time(), 0);
}

TEST(Tree, LaysOutBeforeTasksThatWaitForTheNextFrame)
{
    std::string log;
    Tree tree;
    tree.laying_out.connect([&] { log += "layout "; });
    // Takes the log as a parameter instead of a capture: a coroutine copies its parameters, but
    // doesn't keep the captures of its lambda alive.
    const auto wait = [](std::string* log) -> Task<> {
        co_await next_frame();
        *log += "one ";
        co_await frames(2);
        *log += "three ";
    };
    wait(&log);
    for (int i = 0; i < 4; i++)
        tree.step(0);
    // `one` follows the layout of frame 1. Two frames on is frame 3, so frame 2 adds only its
    // layout.
    EXPECT_EQ(log, "layout one layout layout three layout ");
}

TEST(Clock, CanBeSetForEverything)
{
    Tree tree;
    Clock& clock = tree.clock();
    EXPECT_EQ(clock.milliseconds(), 1000) << "0 stands for long ago";
    tree.time_scale = 0.1;
    for (int i = 0; i < 600; i++)
        tree.step(1.0 / 60);
    // 600 steps of 1/60 second make 10 seconds, on top of the 1 second at the start. The time
    // scale has no effect on this clock.
    EXPECT_NEAR(double(clock.microseconds()), 11e6, 1);
    clock.set_unix_milliseconds(1'772'323'199'000); // 2026-02-28 23:59:59 UTC
    tree.step(2);
    EXPECT_EQ(clock.unix_seconds(), 1'772'323'201);
    clock.set_zone_minutes(90);
    const LocalTime local = clock.local();
    // Two seconds after the time set it is 00:00:01 UTC on March 1, and 90 minutes more give
    // 01:30. That day is a Sunday, which counts as 0.
    EXPECT_EQ((std::vector<int>{local.year, local.month, local.day, local.hour, local.minute, local.weekday}),
        (std::vector<int>{2026, 3, 1, 1, 30, 0}));
}

TEST(Clock, HandlesDaylightSavingTime)
{
    const TimeZone home(TimeZone::PARIS);
    Tree tree;
    EXPECT_EQ(tree.clock().local_at(1'768'478'400).hour, 13) << "2026-01-15 12:00 UTC";
    EXPECT_EQ(tree.clock().local_at(1'784'116'800).hour, 14) << "2026-07-15 12:00 UTC";
    // This zone is five hours behind UTC all year, so 12:00 becomes 7.
    setenv("TZ", "EST5", 1);
    EXPECT_EQ(tree.clock().local_at(1'784'116'800).hour, 7) << "the time zone can change while the game runs";
}
