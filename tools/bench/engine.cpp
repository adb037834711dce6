/*
 * Times the basic parts of the engine one by one: signals, tasks, tweens and the tree of nodes.
 * Each measurement prepares its objects outside the timed function, except where creating them is
 * what it measures. Trees are advanced by hand with step().
 */
#include "engine/base/signal.h"
#include "engine/scene/tree.h"
#include "engine/scene/tween.h"
#include "tools/bench/bench.h"

MEASURE(signal_10_ns, "one signal, ten handlers")
{
    Signal<int> signal;
    long sum = 0;
    for (int i = 0; i < 10; i++)
        signal.connect([&sum](int value) { sum += value; });
    return nanoseconds_of([&] { signal.emit(1); });
}

static Task<int> work(int value)
{
    co_return value + 1;
}

MEASURE(task_ns, "a task from start to finish")
{
    long sum = 0;
    return nanoseconds_of([&] { sum += work(1).result(); });
}

// Holds the signal by reference, so the signal must outlive the waiting task.
static Task<> wait_for_news(const Signal<>& news)
{
    co_await news;
}

MEASURE(task_wait_ns, "a task that waits for a signal once")
{
    Signal<> news;
    return nanoseconds_of([&] {
        wait_for_news(news);
        news.emit();
    });
}

/// Fills the tree with nodes, and with tweens that never end.
static void fill(Tree& tree, int nodes, int tweens, std::vector<double>& values)
{
    for (int i = 0; i < nodes; i++)
        tree.root().add<Node>();
    // The tweens keep references to these elements, so the vector must have its final size before
    // the first tween is made.
    values.resize(std::size_t(tweens));
    for (double& value : values)
        tween(&tree.root()).value(0, 1, [&value](double now) { value = now; }).over(1).curve(SINE_IN_OUT).loops(0);
}

MEASURE(tweens_1000_us, "a frame with 1,000 running tweens")
{
    // Declared before the tree and thus destroyed after it, as the tree's tweens write into it.
    std::vector<double> values;
    Tree tree;
    fill(tree, 0, 1000, values);
    return nanoseconds_of([&] { tree.step(1.0 / 60); }) / 1000;
}

MEASURE(idle_frame_us, "a frame with 2,000 idle nodes and 100 tweens")
{
    std::vector<double> values;
    Tree tree;
    fill(tree, 2000, 100, values);
    return nanoseconds_of([&] { tree.step(1.0 / 60); }) / 1000;
}

MEASURE(enter_1000_us, "a screen of 1,000 nodes enters and leaves")
{
    Tree tree;
    return nanoseconds_of([&] {
        auto screen = std::make_unique<Node>();
        // The screen, 50 rows and 19 nodes in each row make 1,001 nodes.
        for (int i = 0; i < 50; i++) {
            auto& row = screen->add<Node>();
            for (int j = 0; j < 19; j++)
                row.add<Node>();
        }
        // The screen is only marked for removal here. The step below lets it leave, without any
        // time passing, so that screens don't pile up from run to run.
        tree.root().add_child(std::move(screen)).queue_free();
        tree.step(0);
    }) / 1000;
}
