/*
 * Checks how the camera chooses its distance, or its size from above, so that the board fills the
 * space between bars and panels. Corners of the board are projected into the picture and compared
 * with the free space. Many tests compare two things: the framing at rest, which is known as soon
 * as insets are set, and the current picture, which gets there gradually. The last test needs no
 * camera, as it only computes insets from rectangles.
 */
#include "game/table/board/camera/top_view.h"
#include "game/table/board/table/board_meshes.h"
#include "tests/table/board/camera/stand.h"

// Half the width of the board, measured from its centre.
static constexpr float HALF = 1.5f;

/// Returns the rectangle around the board in the current picture, or around everything that stands on it.
static Rect _shown(const Stand& stand, float half, float height)
{
    // It starts without a rectangle rather than with an empty one at the origin, which would be
    // merged into the result.
    std::optional<Rect> rect;
    for (const Vec2 corner : {Vec2(-half), {half, -half}, {-half, half}, Vec2(half)}) {
        const Vec3 place = stand.board.arena_anchor.global_position() + Vec3(corner.x, height, corner.y);
        const Rect point{stand.rig->camera().project(place), {}};
        rect = rect ? rect->merged(point) : point;
    }
    return *rect;
}

TEST(Framing, TheBoardFillsTheSpaceBetweenTheBarsFromEverySeat)
{
    for (const Vec2 size : SCREENS)
        for (const bool is_from_above : {false, true})
            for (int seat = 0; seat < 4; seat++) {
                SCOPED_TRACE(fmt::format("{} x {}, from above {}, seat {}", size.x, size.y, is_from_above, seat));
                Stand stand(size, is_from_above, true);
                stand.rig->focus_on_player(seat, true);
                // The heads of pawns on the farthest cells must not be covered by the bar.
                const float frame_width = is_from_above ? 0 : board_meshes::FRAME;
                // The lower edge of the frame is the outermost part of the board seen from the
                // side. From above, the frame isn't counted.
                const Rect frame = _shown(stand, HALF + frame_width, -board_meshes::THICKNESS);
                const Rect all = frame.merged(_shown(stand, HALF - 0.1f, 0.19f));
                const Rect room = between_bars(size);
                EXPECT_EQ(all.intersection(room), all);
                const Vec2 share = all.size / room.size;
                // The larger share counts, because a square board can fill a long space in only
                // one direction.
                EXPECT_GT(std::max(share.x, share.y), 0.78f);

                // The reported rectangle means the playing surface alone, without the frame and
                // the pawns.
                const Rect reported = stand.rig->board_rect_at_rest();
                EXPECT_LT(glm::distance(reported.position, _shown(stand, HALF, 0).position), 0.1f);
                EXPECT_LT(glm::distance(reported.size, _shown(stand, HALF, 0).size), 0.1f);
            }
}

TEST(Framing, TheZoomSurvivesARotation)
{
    Stand stand({390, 844});
    const auto distance = [&] { return glm::distance(stand.eye(), stand.board.arena_anchor.global_position()); };
    const float upright = distance();
    stand.tree.input().push({.kind = InputEvent::Kind::WHEEL, .relative = {0, 3}});
    stand.tree.run_for(1);
    const float closer = distance();
    EXPECT_LT(closer, upright - 0.5f);
    // Turning the window and turning it back fits the board twice. The distance must still contain
    // the zoom afterwards.
    stand.view.set_size({844, 390});
    stand.view.set_size({390, 844});
    EXPECT_NEAR(distance(), closer, 0.001f);
}

TEST(Framing, FromAboveTheBoardFillsTheSpaceThatPanelsLeave)
{
    Stand stand({1080, 1920}, true);
    auto& rig = *stand.rig;
    int changes = 0;
    rig.framing_changed.connect([&] { changes++; });
    const auto size = [&] { return rig.camera().lens().size; };
    EXPECT_NEAR(size(), 3 * 1.04f / 0.82f, 1e-4f);
    EXPECT_TRUE(rig.camera().lens().keeps_width);

    // The insets are given as left, top, right and bottom.
    rig.set_view_insets({0, 300, 0, 400});
    EXPECT_NEAR(size(), 3.8049f, 1e-4f) << "the size changes gradually";
    stand.tree.run_for(2);
    EXPECT_NEAR(size(), 4.0114f, 1e-4f);
    const Vec3 middle = stand.board.arena_anchor.global_position();
    // The free space reaches from 300 to 1920 - 400 = 1520. Its middle is 910, which is 50 above
    // the middle of the window.
    EXPECT_NEAR(rig.camera().project(middle).y, 960 - 50, 0.1f);
    EXPECT_NEAR(rig.project_at_rest(middle).y, 960 - 50, 0.1f);
    // The signal is emitted once for new insets, not for each frame of the movement.
    EXPECT_EQ(changes, 1);

    rig.set_view_insets({0, 305, 0, 400});
    EXPECT_EQ(rig.get_view_insets(), (Sides{0, 300, 0, 400})) << "the difference is too small to move the board";
    // With the last argument set, the same insets do have an effect: the size changes and the
    // signal is emitted again.
    rig.set_view_insets({0, 305, 0, 400}, true);
    stand.tree.run_for(2);
    EXPECT_NEAR(size(), 3.84f, 1e-4f) << "the dice must fit between the panels, too";
    EXPECT_EQ(changes, 2);

    // Insets that are set while the board is seen from the side apply as soon as it is seen from above again.
    rig.set_base_mode(CameraRig::SOLO_PERSPECTIVE);
    rig.set_view_insets({0, 300, 0, 400});
    rig.set_base_mode(CameraRig::MULTI_ORTHO);
    EXPECT_NEAR(size(), 4.0114f, 1e-4f);
}

TEST(Framing, FromAboveTheBoardReturnsAfterPanelsCoveredEverything)
{
    const CameraTuning tuning;
    TopView view(tuning);
    const auto shown = [&](float below) {
        view.fit({412, 892}, Sides{0, 72, 0, below}, true);
        // 300 steps of a sixtieth are five seconds, enough for the view to come to rest.
        for (int i = 0; i < 300; i++)
            view.advance(1 / 60.f);
        return view.pose(Vec3(0)).lens.size;
    };
    const float usual = shown(64);
    // Insets of 72 and 892 exceed the height of 892, so no space remains at all. The size must
    // stay usable, and nothing of this state may remain when the panel shrinks again.
    EXPECT_GT(shown(892), usual);
    EXPECT_FLOAT_EQ(shown(64), usual);
}

TEST(Framing, FromTheSideTheBoardAvoidsPanels)
{
    Stand stand({844, 390});
    const Rect before = stand.rig->board_rect_at_rest();
    stand.rig->set_view_insets({32, 100, 32, 32});
    const Rect after = stand.rig->board_rect_at_rest();
    EXPECT_GT(after.position.y, 100);
    EXPECT_LT(after.size.y, before.size.y - 50);
    EXPECT_FLOAT_EQ(after.center().x, 422) << "the margins at the sides don't matter";
    EXPECT_LT(glm::distance(_shown(stand, HALF, 0).position, before.position), 0.1f) << "the board moves gradually";
    stand.tree.run_for(2);
    EXPECT_LT(glm::distance(_shown(stand, HALF, 0).position, after.position), 0.1f);

    // The two insets add up to 500, more than the height of 390.
    stand.rig->set_view_insets({0, 300, 0, 200});
    EXPECT_GT(stand.rig->board_rect_at_rest().size.y, 60) << "the board never gets invisible";
}

TEST(Framing, WithoutABoardTheCameraUsesItsDefaultDistance)
{
    Stand stand({200, 260});
    auto instance = std::make_unique<CameraRig>();
    CameraRig& rig = *instance;
    // The distance is set before the rig enters the tree, so that it already applies when the rig
    // starts.
    rig.tuning.default_distance = 0.42f;
    stand.tree.root().add_child(std::move(instance));
    EXPECT_NEAR(glm::length(rig.camera().position()), 0.42f, 1e-4f);
    EXPECT_EQ(rig.camera().lens().fov, rig.tuning.fov);
    EXPECT_LT(glm::distance(rig.project_at_rest(Vec3(0)), Vec2(100, 130)), 0.01f);
}

TEST(Framing, FindsInsetsThatClearAllPanels)
{
    const Vec2 view(1920, 1080);
    // Cases without a relevant panel should give back at least these margins.
    const Sides base = Sides::all(86.4f);
    const struct {
        const char* name;
        std::vector<Rect> panels;
        Sides base, insets;
    } cases[] = {
        {"no panel", {}, {10, 20, 30, 40}, {30, 20, 30, 40}},
        {"a sliver, and one beside the board", {{{0, 300}, {1920, 0.4f}}, {{0, 0}, {300, 1080}}}, base, base},
        {"the larger one makes room for the other", {{{0, 0}, {1920, 120}}, {{0, 200}, {600, 600}}}, base,
            {600, 86.4f, 600, 86.4f}},
        {"a bar along the top", {{{0, 0}, {1920, 120}}}, base, {86.4f, 120, 86.4f, 86.4f}},
    };
    for (const auto& [name, panels, least, insets] : cases)
        EXPECT_EQ(solve_view_insets(view, panels, least), insets) << name;
    // Insets wider than the view give a width of zero at its edge, never a negative one.
    EXPECT_EQ(free_rect_for(view, {2000, 0, 50, 0}), (Rect{{1920, 0}, {0, 1080}}));
}
