/*
 * Checks tweens by stepping a tree by hand and comparing the numbers and words that they write. A
 * chain of calls describes the tween: `value` or `track` begins a track, and calls such as `over`,
 * `delay` and `curve` shape the track before them. Tracks run side by side unless `then` or a
 * pause puts one after the other. Nothing is written until a `step` advances the tree.
 */
#include "engine/scene/tree.h"
#include "engine/scene/tween.h"
#include <gtest/gtest.h>

namespace {

class TweenTest : public testing::Test {
protected:
    double a = 0, b = 0;
    std::string log;
    Tree tree;
    // Must come after `tree`, as members are initialized in the order of their declaration.
    Node& host = tree.root().add<Node>();

    auto set_a()
    {
        return [this](double value) { a = value; };
    }
    auto set_b()
    {
        return [this](double value) { b = value; };
    }
    auto write(const char* text)
    {
        return [this, text] { log += text; };
    }
};

}

static Task<> wait_for(Tween tween, std::string* log)
{
    co_await tween;
    *log += "ended";
}

TEST_F(TweenTest, LeftoverTimeContinuesInTheNextStep)
{
    // The step of 0.6 uses 0.1 for the first track. The remaining 0.5 goes to the second and
    // brings `b` halfway.
    tween(&host).value(0, 1, set_a()).over(0.1).then().value(0, 1, set_b()).over(1);
    tree.step(0.6);
    EXPECT_DOUBLE_EQ(a, 1);
    EXPECT_NEAR(b, 0.5, 1e-9);
}

TEST_F(TweenTest, WaitersResumeIfItIsKilledOrItsHostIsDestroyed)
{
    Tween run = tween(&host).value(0, 1, set_a()).over(1);
    run.finished().connect(write("finished "));
    wait_for(run, &log);
    tree.step(0.5);
    // The waiting task resumes within this call, as the log is checked without another step.
    run.kill();
    EXPECT_EQ(log, "ended") << "a killed tween doesn't count as finished";
    EXPECT_NEAR(a, 0.5, 1e-9) << "the value stays where it is";

    log.clear();
    wait_for(tween(&host).value(0, 1, set_a()).over(1), &log);
    host.queue_free();
    tree.step(0.01);
    EXPECT_EQ(log, "ended");
}

TEST_F(TweenTest, WithoutLengthItStillWritesItsEndValue)
{
    // Without length, all three passes fit into a single step, even one of 0 seconds.
    wait_for(tween(&host).value(0, 7, set_a()).over(0).call(write("call ")).loops(3), &log);
    EXPECT_EQ(a, 0);
    tree.step(0);
    EXPECT_EQ(a, 7);
    EXPECT_EQ(log, "call call call ended");

    int passes = 0;
    // 0 loops means without end. A step of 1 second would have room for a billion passes this
    // short, but each step makes only one, so it returns.
    Tween endless = tween(&host).call([&] { passes++; }).pause(1e-9).loops(0);
    tree.step(1);
    tree.step(1);
    EXPECT_EQ(passes, 2);
    EXPECT_TRUE(endless.is_running());
}

TEST_F(TweenTest, ReadsTheStartValueWhenTheTrackStarts)
{
    a = 5;
    tween(&host).pause(0.5).track<double>([this] { return a; }, [this](const double& value) { a = value; }, 10).over(1);
    tree.step(0.25);
    // Changed during the pause, so the track runs from 8 and not from 5. Half of its second has
    // passed after the next step, which gives 9.
    a = 8;
    tree.step(0.75);
    EXPECT_NEAR(a, 9, 1e-9);
}

TEST_F(TweenTest, EachTrackHasItsOwnDelayCurveAndLoops)
{
    tween(&host)
        .value(0, 1, set_a())
        .over(1)
        .curve([](double t) { return 4 * t * (1 - t); })
        .value(0, 1, set_b())
        .over(0.5)
        .delay(0.5)
        .at(0.75, write("at "))
        .call(write("end "))
        .loops(2);
    tree.step(0.5);
    EXPECT_NEAR(a, 1, 1e-9);
    EXPECT_EQ(b, 0);
    // At 0.75 seconds, `b` is 0.25 into its half second after the delay, so it is at 0.5.
    tree.step(0.25);
    EXPECT_NEAR(b, 0.5, 1e-9);
    EXPECT_EQ(log, "at ");
    // Reaches 2 seconds, the end of the second pass, so each word has been written twice.
    tree.step(1.25);
    EXPECT_EQ(log, "at end at end ");
    EXPECT_EQ(a, 0) << "a curve that returns to 0 ends at the initial value";
}

TEST_F(TweenTest, ChangesSpeedPausesOutsideTheTreeAndCanFinishImmediately)
{
    Tween run = tween(&host).value(0, 10, set_a()).over(10);
    tree.step(1);
    run.set_speed(3);
    tree.step(1);
    // One second at normal speed gives 1, and one at triple speed adds 3.
    EXPECT_NEAR(a, 4, 1e-9);
    // `node` keeps the host alive, so the tween still exists but stands still while the host is
    // outside the tree.
    auto node = tree.root().take_child(host);
    tree.step(1);
    EXPECT_NEAR(a, 4, 1e-9);
    run.finished().connect(write("finished"));
    run.finish_now();
    EXPECT_EQ(a, 10);
    EXPECT_EQ(log, "finished");
    tree.root().add_child(std::move(node));

    tree.time_scale = 0.5;
    tween(&host).value(0, 1, set_a()).over(1);
    tween(&host).value(0, 1, set_b()).over(1).real_time();
    // At half speed, this step is 0.25 seconds for the first tween, but 0.5 for the one in real
    // time.
    tree.step(0.5);
    EXPECT_NEAR(a, 0.25, 1e-9);
    EXPECT_NEAR(b, 0.5, 1e-9);
}

TEST_F(TweenTest, StartedByAnotherItBeginsInTheNextFrame)
{
    tween(&host).call([this] { tween(&host).value(3, 4, set_a()).over(1); });
    tree.step(0.5);
    // The new tween writes its start value in this frame, but gets none of the frame's time.
    EXPECT_EQ(a, 3);
    tree.step(0.5);
    EXPECT_NEAR(a, 3.5, 1e-9);
}

TEST(Curve, MatchesTheStandardCurves)
{
    struct Row {
        Curve curve;
        double at_quarter, at_half;
    };
    // The samples are rounded to six digits, hence the tolerance. QUAD_OUT at 0.25, for example,
    // is 1 - 0.75² = 0.4375. The ends must be exactly 0 and 1, even for curves that overshoot in
    // between.
    for (const Row& row : {Row{LINEAR, 0.25, 0.5}, Row{SINE_OUT, 0.382683, 0.707107}, Row{SINE_IN, 0.076120, 0.292893},
             Row{SINE_IN_OUT, 0.146447, 0.5}, Row{QUAD_OUT, 0.4375, 0.75}, Row{CUBIC_IN, 0.015625, 0.125},
             Row{CUBIC_IN_OUT, 0.0625, 0.5}, Row{EXPO_OUT, 0.823223, 0.96875}, Row{BACK_IN, -0.064137, -0.087698},
             Row{BACK_OUT, 0.817410, 1.087698}, Row{BOUNCE_OUT, 0.472656, 0.765625},
             Row{ELASTIC_OUT, 0.911612, 1.015625}}) {
        EXPECT_NEAR(shape(0.25, row.curve), row.at_quarter, 2e-6) << row.curve;
        EXPECT_NEAR(shape(0.5, row.curve), row.at_half, 2e-6) << row.curve;
        EXPECT_EQ(shape(0, row.curve), 0);
        EXPECT_EQ(shape(1, row.curve), 1);
    }
}
