/*
 * Checks how fingers, the mouse wheel's neighbour buttons and turns of play move the camera. The
 * speed of a flick is computed from timed positions alone; the other tests push touches into a
 * stand with a board and compare the position of the camera before and after. From the side a
 * swipe rotates the view and may set it spinning, while from above it shifts the board within a
 * limit.
 */
#include "tests/table/board/camera/stand.h"

using Kind = InputEvent::Kind;

TEST(Flick, MeasuresTheSpeedAtRelease)
{
    const struct {
        const char* name;
        std::vector<Flick::Sample> samples;
        double release;
        float speed;
    } cases[] = {
        {"one moment", {{1, {5, 0}}}, 1, 0},
        {"a steady drag", {{1, {0, 0}}, {1.05, {1, 0}}, {1.1, {2, 0}}}, 1.11, 20},
        {"held still before", {{1, {0, 0}}, {1.1, {2, 0}}}, 1.18, 0},
        {"all at once", {{1, {0, 0}}, {1, {2, 0}}}, 1, 0},
    };
    for (const auto& [name, samples, release, speed] : cases)
        EXPECT_NEAR(Flick::release_velocity(samples, release).x, speed, 1e-3f) << name;
}

TEST(CameraHands, AFlungViewKeepsRotatingUntilTouched)
{
    Stand stand({1280, 720});
    const Vec3 rest = stand.eye();
    stand.swipe({20, 0});
    EXPECT_EQ(stand.eye(), rest) << "this was a tap";
    stand.swipe({200, 0}, 6, 0.08);
    EXPECT_FALSE(stand.rig->is_spinning()) << "the finger stopped before it was lifted";
    stand.swipe({200, 0});
    ASSERT_TRUE(stand.rig->is_spinning());
    const Vec3 before = stand.eye();
    stand.tree.run_for(0.2);
    EXPECT_GT(glm::distance(stand.eye(), before), 0.5f);

    // A touch that stops the spin is remembered as such until it ends, so that it can be told from
    // an ordinary press. The next press finds nothing spinning and is an ordinary one.
    stand.touch(Kind::PRESS, {10, 10});
    EXPECT_FALSE(stand.rig->is_spinning());
    EXPECT_TRUE(stand.rig->is_press_catching_spin());
    stand.touch(Kind::RELEASE, {10, 10});
    stand.touch(Kind::PRESS, {10, 10});
    EXPECT_FALSE(stand.rig->is_press_catching_spin());
    stand.touch(Kind::RELEASE, {10, 10}, 0, true);

    // With reduced motion the same swipe still works, but nothing keeps spinning after it.
    stand.settings.reduce_motion_enabled = true;
    stand.swipe({200, 0});
    EXPECT_FALSE(stand.rig->is_spinning());
}

TEST(CameraHands, PinchingZoomsAndTheRightButtonRotates)
{
    Stand stand({1280, 720});
    const Vec3 middle = stand.board.arena_anchor.global_position();
    const auto distance = [&] { return glm::distance(stand.eye(), middle); };
    const float before = distance();
    stand.touch(Kind::PRESS, {300, 300});
    stand.touch(Kind::PRESS, {400, 300}, 1);
    // The fingers move from 100 to 200 apart, which brings the camera nearer by about 1.
    stand.touch(Kind::MOVE, {500, 300}, 1);
    stand.touch(Kind::RELEASE, {500, 300}, 1);
    stand.tree.run_for(1);
    EXPECT_NEAR(distance(), before - 1, 0.1f);
    const Vec3 pinched = stand.eye();
    stand.touch(Kind::MOVE, {400, 300});
    EXPECT_GT(glm::distance(stand.eye(), pinched), 0.5f) << "the remaining finger rotates the board";
    stand.touch(Kind::RELEASE, {400, 300});

    const auto hold = [&] {
        stand.tree.input().push({.kind = Kind::PRESS, .button = PointerButton::RIGHT});
        stand.tree.step(0.01);
    };
    hold();
    EXPECT_TRUE(stand.device.is_pointer_captured);
    // A cancelled release must free the pointer as well, otherwise it would stay captured without
    // a button being held.
    stand.tree.input().push({.kind = Kind::RELEASE, .button = PointerButton::RIGHT, .is_cancelled = true});
    stand.tree.step(0.01);
    EXPECT_FALSE(stand.device.is_pointer_captured) << "the button is released in another window";
    const Vec3 left = stand.eye();
    // The button is no longer held, so moving the mouse may not rotate the view.
    stand.tree.input().push({.kind = Kind::MOVE, .relative = {100, 0}});
    stand.tree.run_for(0.1);
    EXPECT_EQ(stand.eye(), left);
    hold();
    EXPECT_TRUE(stand.device.is_pointer_captured);
    // Changing the view during a rotation also has to free the pointer, although no release has
    // arrived.
    stand.rig->set_base_mode(CameraRig::MULTI_ORTHO);
    EXPECT_FALSE(stand.device.is_pointer_captured);
}

TEST(CameraHands, FromAboveTheBoardFollowsTheFingerAndReturns)
{
    Stand stand({1280, 720}, true);
    const Vec3 rest = stand.eye();
    const auto strayed = [&] { return glm::distance(stand.eye(), rest); };
    stand.swipe({0, 4000}, 20);
    stand.tree.run_for(2);
    EXPECT_NEAR(strayed(), 1.4f, 0.001f) << "the distance is limited";
    // The end of a turn brings the shifted board back. It must arrive at exactly the old position,
    // without a remainder.
    stand.events.turn_ended.emit(0, 1);
    stand.tree.run_for(0.1);
    EXPECT_GT(strayed(), 0.5f) << "the camera returns gradually";
    stand.tree.run_for(2);
    EXPECT_EQ(strayed(), 0);

    stand.swipe({100, 0});
    stand.tree.run_for(2);
    EXPECT_GT(strayed(), 0.1f);
    // Switching the adjustment off resets the view at once, without a movement, and later swipes
    // have no effect.
    stand.rig->set_ortho_adjust_enabled(false);
    EXPECT_EQ(strayed(), 0);
    stand.swipe({100, 0});
    EXPECT_EQ(strayed(), 0);
}

TEST(CameraHands, BothViewsKeepThePlayersSideNear)
{
    for (int seat = 0; seat < 4; seat++) {
        SCOPED_TRACE(seat);
        Stand stand({1280, 720});
        const Vec3 side = stand.board.sides_root.at(fmt::format("Player{}", seat))->all<Node3D>()[0]->global_position();
        const Vec3 middle = stand.board.arena_anchor.global_position();
        stand.rig->take_side(seat);
        // The perspective view comes twice, to show that the side is also kept on the way back
        // from above.
        for (const auto mode : {CameraRig::SOLO_PERSPECTIVE, CameraRig::MULTI_ORTHO, CameraRig::SOLO_PERSPECTIVE}) {
            stand.rig->set_base_mode(mode);
            stand.tree.run_for(1);
            const Vec2 away = stand.rig->project_at_rest(side) - stand.rig->project_at_rest(middle);
            // Screen coordinates grow downwards, so a positive y means that the player's own side
            // is at the bottom. An x near 0 means that it isn't turned to either side.
            EXPECT_GT(away.y, 100);
            EXPECT_LT(std::abs(away.x), 1);
        }
        stand.rig->set_base_mode(CameraRig::MULTI_ORTHO);
        stand.rig->set_ortho_adjust_enabled(true);
        const Vec2 before = stand.rig->camera().project(middle);
        stand.swipe({60, 0});
        stand.tree.run_for(0.1);
        // The camera is turned differently for each seat, but a swipe to the right must move the
        // picture to the right for all of them.
        const Vec2 moved = stand.rig->camera().project(middle) - before;
        EXPECT_GT(moved.x, 10) << "the board follows the finger";
        EXPECT_LT(std::abs(moved.y), 1);
    }
}
