/*
 * Checks the numbers behind the motion presets, then how the presets treat a widget in a running
 * tree. The first two tests only ask for times, scales and poses at a given progress and need no
 * scene. The last one plays entrances and exits on a real control, because its resting pose has to
 * survive interruption, an exit and changes from outside.
 */
#include "game/interface/widgets/motion/motion_presets.h"
#include "tests/interface/widgets/stage.h"

using Presets = MotionPresets;

TEST(MotionPresets, FeedbackForThePlayerIsFast)
{
    EXPECT_NEAR(Presets::time(Presets::PRESS), 0.0462, 1e-4);
    EXPECT_EQ(Presets::time(Presets::WAIT_PULSE), 1.2);
    EXPECT_EQ(Presets::time(Presets::COUNT), Presets::COUNT_SECONDS);
    // The gap to full size grows 1.3 times: 0.92 is 0.08 short, which becomes 0.104 and gives
    // 0.896. For 0.2 the same sum would give -0.04, so 0.05 is the floor.
    EXPECT_FLOAT_EQ(Presets::punch_scale(0.92f), 0.896f);
    EXPECT_FLOAT_EQ(Presets::punch_scale(0.2f), 0.05f);
}

TEST(MotionPresets, EntrancesPassThroughTheirPoses)
{
    struct Case {
        Presets::Enter kind;
        double k;
        Vec2 offset;
        Vec2 scale;
        float alpha;
    };
    // Negative y is up. SLIDE_UP gets a distance of 24 and starts 24 * 1.3 = 31.2 below its place.
    const Case cases[] = {
        {Presets::POPUP, 0, {0, 0}, Vec2(0.896f), 0},
        {Presets::POPUP, 0.6, {0, 0}, Vec2(1.065f), 0.809f},
        {Presets::SLIDE_UP, 0, {0, 31.2f}, {1, 1}, 0},
        {Presets::SLIDE_LEFT, 1, {0, 0}, {1, 1}, 1},
        {Presets::SLAM, 0.32, {0, 0}, {1, 1}, 1},
        {Presets::SLAM, 0.45, {0, 0}, {1.208f, 0.74f}, 1},
        {Presets::DROP, 0, {0, -260}, {1, 1}, 0},
        {Presets::DROP, 0.7, {0, -17.55f}, {1.0065f, 1.0065f}, 1},
        {Presets::DROP, 1, {0, 0}, {1, 1}, 1},
    };
    for (const Case& expected : cases) {
        const auto sample = Presets::sample_enter(expected.kind, expected.k, expected.kind < Presets::SLAM ? 24 : 0);
        const std::string where = fmt::format("{} at {}", int(expected.kind), expected.k);
        EXPECT_NEAR(sample.offset.x, expected.offset.x, 0.01) << where;
        EXPECT_NEAR(sample.offset.y, expected.offset.y, 0.01) << where;
        EXPECT_NEAR(sample.scale.x, expected.scale.x, 0.001) << where;
        EXPECT_NEAR(sample.scale.y, expected.scale.y, 0.001) << where;
        EXPECT_NEAR(sample.alpha, expected.alpha, 0.001) << where;
    }
    EXPECT_EQ(Presets::sample_exit(Presets::DROP, 0.5).scale, Vec2(1));
}

namespace {

struct Entrance : Stage { };

}

TEST_F(Entrance, AnInterruptedEntranceStillEndsAtRest)
{
    open("a");
    auto& widget = tree.current_scene()->add<Control>();
    widget.set_scale(2);
    widget.set_opacity(0.5f);
    Presets::play_enter(widget, Presets::POPUP);
    step(4);
    // POPUP is only four frames in, so scale and opacity are between poses. If SLAM took those for
    // the resting pose, the widget would not return to 2 and 0.5.
    Presets::play_enter(widget, Presets::SLAM);
    step(2);
    EXPECT_TRUE(Presets::is_playing(widget));
    tree.run_for(0.5);
    EXPECT_EQ(widget.scale(), Vec2(2));
    EXPECT_EQ(widget.opacity(), 0.5f);
    EXPECT_FALSE(Presets::is_playing(widget));

    Presets::play_exit(widget, Presets::SLIDE_DOWN);
    tree.run_for(0.5);
    EXPECT_EQ(widget.opacity(), 0);
    Presets::restore(widget);
    EXPECT_EQ(widget.opacity(), 0.5f);
    EXPECT_EQ(widget.visual_offset(), Vec2(0));

    // The keyboard moves the widget up during the animation.
    Presets::play_enter(widget, Presets::FADE);
    widget.set_visual_offset({0, -50});
    tree.run_for(0.5);
    Presets::restore(widget);
    // The offset came from outside the animation, so restore() has to leave it alone.
    EXPECT_EQ(widget.visual_offset(), Vec2(0, -50));
    widget.set_visual_offset(Vec2(0));

    settings->reduce_motion_enabled = true;
    EXPECT_FALSE(Presets::play_enter(widget, Presets::DROP).is_running());
    EXPECT_EQ(widget.visual_offset(), Vec2(0));
}
