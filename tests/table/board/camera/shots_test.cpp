#include "engine/base/random.h"
#include "tests/table/board/camera/stand.h"

/// Returns where the corners and the centre of the board appear.
static std::array<Vec2, 5> _picture(const Stand& stand)
{
    std::array<Vec2, 5> points;
    const Vec3 middle = stand.board.arena_anchor.global_position();
    const Vec3 offsets[] = {{}, {-1, 0, -1}, {1, 0, -1}, {-1, 0, 1}, {1, 0, 1}};
    for (int i = 0; i < 5; i++)
        points[std::size_t(i)] = stand.rig->camera().project(middle + offsets[i]);
    return points;
}

/// Runs for that time. Returns the largest distance that one of these points moved within a frame, relative to the
/// picture's height.
static float _hardest_step(Stand& stand, double length)
{
    float hardest = 0;
    auto before = _picture(stand);
    for (int frame = 0; frame < int(length * 60); frame++) {
        stand.tree.step(1.0 / 60);
        EXPECT_GT(stand.eye().y, 0.5f) << "the camera is too close to the table";
        const auto now = _picture(stand);
        for (std::size_t i = 0; i < now.size(); i++)
            hardest = std::max(hardest, glm::distance(now[i], before[i]) / stand.view.size().y);
        before = now;
    }
    return hardest;
}

TEST(Shots, MoveSmoothlyThereAndBack)
{
    for (const Vec2 size : {Vec2(390, 844), Vec2(1280, 720)})
        for (const bool is_from_above : {false, true}) {
            Stand stand(size, is_from_above);
            stand.swipe({30, 12});
            stand.tree.run_for(3);
            const Mat4 before = stand.rig->camera().global_transform();
            const auto lens = stand.rig->camera().lens();
            Random random(3);
            for (const auto style :
                {ShotStyle::ORBIT_BEHIND, ShotStyle::TOP_PUSH_IN, ShotStyle::PULL_BACK_WIDE, ShotStyle::HERO_ARC})
                for (const bool has_perspective : {false, true}) {
                    const auto anywhere = [&] { return Vec3(random.between(0.2, 2.8), 0, random.between(0.2, 2.8)); };
                    const auto show = [&](int priority) {
                        stand.rig->play_cinematic({.priority = priority,
                            .focus = anywhere(),
                            .style = style,
                            .facing = anywhere() - Vec3(1.5f, 0, 1.5f),
                            .pitch_deg = 30,
                            .orbit_speed_deg = 14,
                            .perspective = has_perspective,
                            .blend_in = 0.5});
                    };
                    show(10);
                    const float first_step = _hardest_step(stand, 0.2);
                    EXPECT_GT(first_step, 0) << "the camera moves";
                    EXPECT_LT(first_step, 0.2f);
                    show(20); // replaces the first shot after half of its time
                    show(10);
                    EXPECT_LT(_hardest_step(stand, 4), 0.2f);
                    EXPECT_EQ(stand.rig->camera().global_transform(), before);
                    EXPECT_EQ(stand.rig->camera().lens(), lens);
                    EXPECT_EQ(stand.pictures(2), 0);
                }
        }
}

TEST(Shots, CanOnlyBeInterruptedByTheirOwnerOrAHigherPriority)
{
    Stand stand({1280, 720});
    const Vec3 rest = stand.eye();
    const auto show = [&](std::string owner, int priority, float distance) {
        stand.rig->play_cinematic({.owner = owner, .priority = priority, .distance = distance, .hold = 0});
        stand.tree.run_for(1);
        return glm::distance(stand.eye(), stand.board.arena_anchor.global_position() + UP * 0.3f);
    };
    EXPECT_NEAR(show("intro", 50, 3), 3, 1e-3);
    EXPECT_NEAR(show("director", 40, 2), 3, 1e-3) << "the director's request is refused";
    stand.rig->end_cinematic("director");
    stand.tree.run_for(1);
    EXPECT_NEAR(show("director", 40, 2), 3, 1e-3) << "the first shot is still shown";
    EXPECT_NEAR(show("capture", 100, 2.5f), 2.5f, 1e-3);
    stand.rig->end_cinematic();
    stand.tree.run_for(1);
    EXPECT_EQ(stand.eye(), rest);
    EXPECT_NEAR(show("director", 8, 2), 2, 1e-3);
    stand.events.game_started.emit(0);
    EXPECT_EQ(stand.eye(), rest) << "the camera returns immediately";
}

TEST(Shots, EndWhenThePlayerMovesTheCamera)
{
    for (const bool is_from_above : {false, true}) {
        Stand stand({390, 844}, is_from_above);
        const auto show = [&] { stand.rig->play_cinematic({.distance = 2.5f, .perspective = true, .hold = 0}); };
        const Vec3 rest = stand.eye();
        show();
        stand.tree.run_for(1);
        stand.touch(InputEvent::Kind::PRESS, {200, 400});
        stand.tree.run_for(0.3);
        EXPECT_EQ(stand.eye(), rest);
        show();
        stand.tree.run_for(1);
        EXPECT_EQ(stand.eye(), rest) << "no shot starts meanwhile";
        stand.touch(InputEvent::Kind::RELEASE, {200, 400});
        show();
        stand.tree.run_for(1);
        EXPECT_NE(stand.eye(), rest);
    }
}

TEST(Shots, CutInsteadOfMovingWithReducedMotion)
{
    Stand stand({1280, 720});
    stand.settings.reduce_motion_enabled = true;
    const Vec3 rest = stand.eye();
    stand.rig->play_cinematic({.style = ShotStyle::HERO_ARC, .orbit_speed_deg = 20, .hold = 2});
    stand.tree.step(1.0 / 60);
    const Vec3 shot = stand.eye();
    EXPECT_NE(shot, rest);
    stand.tree.run_for(1.9);
    EXPECT_EQ(stand.eye(), shot);
    stand.tree.run_for(0.2);
    EXPECT_EQ(stand.eye(), rest);
    stand.rig->play_cinematic({.hold = 0.5});
    stand.tree.step(1.0 / 60);
    EXPECT_EQ(stand.eye(), rest) << "such a short shot would only flicker";

    stand.settings.reduce_motion_enabled = false;
    stand.settings.camera_shake_enabled = false;
    stand.events.capture_cinematic_started.emit(Vec3(1), Vec3(1, 0, 0));
    EXPECT_EQ(stand.pictures(1), 0);
}

TEST(Shots, ShowACaptureFromBehindTheCaptor)
{
    Stand stand({1280, 720});
    const Vec3 rest = stand.eye();
    const Vec3 place(0.5f, 0, 1.3f);
    const Vec3 facing(0, 0, -1);
    stand.events.move_speed_changed.emit(2);
    stand.events.capture_cinematic_started.emit(place, facing);
    stand.tree.run_for(0.07);
    const Vec3 behind = glm::normalize((stand.eye() - place) * Vec3(1, 0, 1));
    EXPECT_NEAR(glm::dot(behind, -facing), std::cos(glm::radians(38.f)), 0.03);
    EXPECT_NEAR(glm::distance(stand.eye(), place + UP * 0.35f), 2.8f, 1e-3);
    stand.events.capture_cinematic_ended.emit();
    stand.tree.run_for(0.11);
    EXPECT_EQ(stand.eye(), rest);
}

TEST(Shots, StartFromThePictureOfAnotherCamera)
{
    for (const bool is_from_above : {false, true}) {
        Stand stand({390, 844}, is_from_above);
        const auto rest = _picture(stand);
        const Vec3 middle = stand.board.arena_anchor.global_position();
        auto& former = stand.tree.root().add<Camera>();
        former.set_lens({.fov = 32, .shift = {0.2f, -0.1f}});
        former.set_position(middle + Vec3(2, 3, 2));
        former.look_at(middle);
        stand.rig->begin_handoff(former, 0.9);
        EXPECT_TRUE(stand.rig->is_handing_off());
        for (const Vec3 point : {middle, middle + Vec3(1, 0, 1), middle - Vec3(1, 0, 0.5f)})
            EXPECT_LT(glm::distance(stand.rig->camera().project(point), former.project(point)), 0.1f);
        EXPECT_LT(_hardest_step(stand, 1), 0.1f);
        EXPECT_FALSE(stand.rig->is_handing_off());
        EXPECT_EQ(_picture(stand), rest);
    }
}
