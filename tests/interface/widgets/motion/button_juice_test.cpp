/*
 * Moves the mouse over a button, taps it and disturbs it, then compares its scale and rotation
 * with the resting pose of 1 and 0. ButtonJuice is attached once to the whole screen and drives
 * the poses from there. The tests let time pass with step() or run_for(), since a pose is reached
 * gradually unless reduced motion is on. Exact comparisons at the end catch a button that stops
 * slightly crooked.
 */
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/check_box.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/interface/widgets/motion/sounds.h"
#include "tests/interface/widgets/stage.h"

namespace {

struct Juice : Stage {
    Juice()
    {
        open("a");
        auto& screen = *tree.current_scene();
        row = &screen.add<Row>();
        button = &row->add<Button>("Jouer", "IconButton");
        button->set_minimum_size(Vec2(48));
        neighbour = &row->add<Button>("Non", "IconButton");
        ButtonJuice::attach(screen);
        step(2);
    }
    void point(Vec2 place)
    {
        // Finger -1 stands for the mouse, which can hover without pressing.
        tree.input().push({.kind = InputEvent::Kind::MOVE, .position = place, .finger = -1});
        step();
    }

    Row* row;
    Button* button;
    Button* neighbour;
};

}

TEST_F(Juice, AButtonInARowKeepsItsHoverPoseThroughALayoutPass)
{
    point(button->center());
    tree.run_for(0.3);
    // Keeps the settled hover pose. The changes to the row below force a new layout, which may
    // move the button but must not reset its scale or tilt.
    const Vec2 hovered = button->scale();
    const float tilt = button->rotation();
    EXPECT_GT(hovered.x, 1.08f);
    EXPECT_GT(std::abs(tilt), 0.03f);

    neighbour->set_text("Beaucoup plus long");
    row->set_gap(20);
    row->add<Button>("Nouveau");
    step(2);
    EXPECT_EQ(button->scale(), hovered);
    EXPECT_EQ(button->rotation(), tilt);

    point({1000, 600});
    tree.run_for(0.3);
    EXPECT_EQ(button->scale(), Vec2(1));
    EXPECT_EQ(button->rotation(), 0);
}

TEST_F(Juice, AQuickTapShowsTheWholeAnimation)
{
    // Press and release come so close together that the animation has yet to play. The loop
    // records the extremes it reaches over the next 40 frames.
    tap(button->center());
    float lowest = 1, highest = 1;
    for (int i = 0; i < 40; i++) {
        step();
        lowest = std::min(lowest, button->scale().y);
        highest = std::max(highest, button->scale().y);
    }
    EXPECT_NEAR(lowest, 0.818f, 0.01f); // squashed first
    EXPECT_NEAR(highest, 1.143f, 0.02f); // then larger than normal
    EXPECT_EQ(button->scale(), Vec2(1));
}

TEST_F(Juice, AButtonThatIsDisabledUnderTheMouseStraightensUp)
{
    point(button->center());
    tree.run_for(0.3);
    // If the button had never tilted, the checks below would pass without testing anything.
    ASSERT_NE(button->rotation(), 0);
    button->set_disabled(true);
    tree.run_for(0.3);
    EXPECT_EQ(button->scale(), Vec2(1));
    EXPECT_EQ(button->rotation(), 0);
}

TEST_F(Juice, AButtonThatPopsMeanwhileReturnsToItsPlace)
{
    const Vec2 place = button->center(), beside(1000, 600);
    // Four ways to disturb a running pop: a tap, a mouse passing over, a second pop from the hover
    // pose as the mouse leaves, and pulses during a press and after its release. Failures name
    // them by their index here.
    const std::function<void()> MEANWHILE[] = {[&] { tap(place); },
        [&] {
            point(place);
            point(beside);
        },
        [&] {
            point(place);
            tree.run_for(0.3);
            MotionPresets::pop(*button);
            point(beside);
        },
        [&] {
            press(place);
            MotionPresets::pop(*button, MotionPresets::POP_PULSE);
            release(place);
            MotionPresets::pop(*button, MotionPresets::POP_PULSE);
        }};
    for (const auto& act : MEANWHILE)
        for (int frames = 0; frames < 12; frames++) {
            MotionPresets::pop(*button);
            step(frames);
            act();
            tree.run_for(1);
            EXPECT_EQ(button->scale(), Vec2(1)) << &act - MEANWHILE << " after " << frames;
            EXPECT_EQ(button->rotation(), 0) << &act - MEANWHILE << " after " << frames;
            // Puts the pose back by hand, so that one failure does not spoil the rounds that
            // follow.
            button->set_scale(1);
            button->set_rotation(0);
        }
}

TEST_F(Juice, SomeButtonsAreExcluded)
{
    button->set_disabled(true);
    // Besides disabled buttons, those with this mark and check boxes keep their normal size when
    // pressed.
    neighbour->set_mark("no_juice");
    auto& box = row->add<CheckBox>("Son");
    step();
    // The three pointers differ in type, so the list has to be told its element type.
    for (Control* still : std::initializer_list<Control*>{button, neighbour, &box}) {
        press(still->center());
        tree.run_for(0.1);
        EXPECT_EQ(still->scale(), Vec2(1));
        release(still->center());
    }
}

TEST_F(Juice, WithoutAnimationsAPressShrinksImmediately)
{
    settings->reduce_motion_enabled = true;
    point(button->center());
    EXPECT_EQ(button->scale(), Vec2(1));
    press(button->center());
    // The press goes straight to the smallest size seen in the animated tap, but equally in both
    // directions rather than as a squash.
    EXPECT_NEAR(button->scale().x, 0.818f, 0.001f);
    EXPECT_EQ(button->scale().x, button->scale().y);
    release(button->center());
    EXPECT_EQ(button->scale(), Vec2(1));
}

TEST(ButtonJuice, LargeButtonsShrinkLess)
{
    EXPECT_EQ(ButtonJuice::power_for(48, 64), 1);
    // The values fit the second number divided by the first, kept between 0.25 and 1: 200 / 400 =
    // 0.5, while 200 / 4000 = 0.05 is raised to 0.25. A size of 0 gives full strength instead of a
    // division by zero.
    EXPECT_EQ(ButtonJuice::power_for(400, 200), 0.5f);
    EXPECT_EQ(ButtonJuice::power_for(4000, 200), 0.25f);
    EXPECT_EQ(ButtonJuice::power_for(0, 200), 1);
}
