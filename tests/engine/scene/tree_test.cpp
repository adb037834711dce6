#include "engine/scene/tree.h"
#include "engine/scene/tween.h"
#include <gtest/gtest.h>

struct Recorder : Node {
    Recorder(std::string name, std::string& log) : log(log) { set_name(std::move(name)); }
    void enter() override { log += "+" + name(); }
    void ready() override { log += "!" + name(); }
    void leave() override { log += "-" + name(); }
    std::string& log;
};

TEST(Tree, EntersParentsFirstAndReadiesChildrenFirst)
{
    Tree tree;
    std::string log;
    auto parent = std::make_unique<Recorder>("a", log);
    parent->add<Recorder>("b", log);
    Node& added = tree.root().add_child(std::move(parent));
    EXPECT_EQ(log, "+a+b!b!a");
    added.queue_free();
    EXPECT_EQ(log, "+a+b!b!a-b-a");
    EXPECT_EQ(tree.root().child_count(), 0);
}

static Task<> wait_for(Tween tween, int& steps)
{
    co_await tween;
    steps++;
}

TEST(Tween, CarriesLeftOverTimeIntoTheNextStepAndEndsItsWaiters)
{
    Tree tree;
    Node& host = tree.root().add<Node>();
    double first = 0, second = 0;
    int steps = 0;
    Tween run = tween(&host)
                    .value(0, 1, [&](double v) { first = v; })
                    .over(0.1)
                    .then()
                    .value(0, 1, [&](double v) { second = v; })
                    .over(1);
    wait_for(run, steps);
    tree.step(0.6);
    EXPECT_DOUBLE_EQ(first, 1);
    EXPECT_NEAR(second, 0.5, 1e-9);
    run.kill();
    EXPECT_EQ(steps, 1);
}

struct Sleeper : Node {
    int woken = 0;
    Task<> sleep()
    {
        co_await seconds(1);
        woken++;
        queue_free();
        co_await seconds(1);
        ADD_FAILURE() << "a freed owner's task went on";
    }
};

TEST(Tree, EndsTheTasksOfAFreedNode)
{
    Tree tree;
    auto& sleeper = tree.root().add<Sleeper>();
    sleeper.sleep();
    tree.step(0.5);
    EXPECT_EQ(sleeper.woken, 0);
    tree.run_for(3);
    EXPECT_EQ(tree.root().child_count(), 0);
}
