#include "tests/table/board/camera/stand.h"

/// Waits until nothing moves, and checks that no more frames are drawn.
static void _expect_rest(Stand& stand, const char* after)
{
    stand.tree.run_for(4);
    EXPECT_EQ(stand.pictures(20), 0) << after;
    EXPECT_GT(stand.tree.idle_time(), 100) << after;
}

TEST(CameraRest, ComesToRestAfterEveryMovement)
{
    for (const bool is_from_above : {false, true}) {
        Stand stand({844, 390}, is_from_above);
        stand.settings.camera_auto_focus_enabled = true;
        _expect_rest(stand, "the beginning");
        const Vec3 rest = stand.eye();
        stand.swipe({150, 10});
        _expect_rest(stand, "a fling");
        stand.events.capture_impact.emit({}, {});
        EXPECT_GT(stand.pictures(0.3), 15) << "the camera shakes";
        _expect_rest(stand, "a shake");
        for (int i = 0; i < 4; i++)
            stand.rig->nudge_toward_screen({400, 150});
        _expect_rest(stand, "a hint");
        stand.events.turn_ended.emit(1, 0);
        _expect_rest(stand, "a turn");
        EXPECT_LT(glm::distance(stand.eye(), rest), is_from_above ? 1e-4f : 0.3f);
        stand.view.set_size({390, 844});
        _expect_rest(stand, "another shape");
    }
}

TEST(CameraRest, ShakesOnlyIfEnabled)
{
    Stand stand({844, 390});
    stand.settings.camera_shake_enabled = false;
    _expect_rest(stand, "the beginning");
    stand.events.capture_impact.emit({}, {});
    EXPECT_EQ(stand.pictures(1), 0);
    stand.settings.camera_shake_enabled = true;
    stand.settings.reduce_motion_enabled = true;
    stand.events.capture_impact.emit({}, {});
    EXPECT_EQ(stand.pictures(1), 0);
}

TEST(CameraRest, TurnsSmoothlyToTheNextSeat)
{
    Stand stand({1280, 720});
    stand.settings.camera_auto_focus_enabled = true;
    stand.events.turn_ended.emit(0, 2);
    Vec3 before = stand.eye();
    float speed = 0;
    float hardest = 0;
    const auto touch = [&](InputEvent::Kind kind, Vec2 place) {
        stand.tree.input().push({.kind = kind, .position = place, .finger = 0});
    };
    for (int frame = 0; frame < 300; frame++) {
        if (frame == 20) { // an impatient player taps the board
            touch(InputEvent::Kind::PRESS, {300, 300});
            touch(InputEvent::Kind::MOVE, {303, 303});
            touch(InputEvent::Kind::RELEASE, {303, 303});
        }
        stand.tree.step(1.0 / 60);
        const float now = glm::distance(stand.eye(), std::exchange(before, stand.eye()));
        hardest = std::max(hardest, std::abs(now - std::exchange(speed, now)));
    }
    EXPECT_LT(hardest, 0.03f) << "the maximum speed is a third of a unit per frame";
    const Vec3 from_board = stand.eye() - stand.board.arena_anchor.global_position();
    EXPECT_NEAR(from_board.x, 0, 1e-3f);
    EXPECT_LT(from_board.z, -1) << "seat 2 is on the opposite side";
    stand.settings.camera_auto_focus_enabled = false;
    stand.events.turn_ended.emit(2, 3);
    stand.tree.run_for(3);
    EXPECT_EQ(stand.eye(), before);
}

TEST(CameraRest, DriftsOnlyIfEnabled)
{
    Stand stand({1280, 720});
    stand.settings.idle_drift_setting_enabled = true;
    const auto press_a_key = [&] {
        stand.tree.input().push({.kind = InputEvent::Kind::KEY_DOWN, .key = Key::A});
        stand.tree.step(0.01);
    };
    press_a_key();
    EXPECT_EQ(stand.pictures(7.9), 0);
    stand.tree.run_for(0.3);
    EXPECT_TRUE(stand.rig->is_idle_drifting());
    stand.tree.input().push({.kind = InputEvent::Kind::MOVE});
    stand.tree.run_for(0.1);
    EXPECT_TRUE(stand.rig->is_idle_drifting()) << "moving the mouse doesn't stop the drift";
    stand.tree.run_for(4);
    const int pictures = stand.pictures(10);
    EXPECT_GT(pictures, 80) << "the movement is smooth";
    EXPECT_LT(pictures, 250) << "no more frames than necessary are drawn";
    stand.rig->play_cinematic({.hold = 1});
    stand.tree.run_for(0.1);
    EXPECT_FALSE(stand.rig->is_idle_drifting()) << "the board stands still during a close-up";
    stand.tree.run_for(3);
    EXPECT_TRUE(stand.rig->is_idle_drifting());
    press_a_key();
    EXPECT_FALSE(stand.rig->is_idle_drifting());
}
