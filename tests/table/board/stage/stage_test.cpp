/*
 * Checks the board that turns behind the menus and its handover to the match. The fixture draws
 * off screen and registers two menus that have the board behind them, while the path "a" stands
 * for a screen without it. The tests open these scenes in turn and watch whether the stage is
 * presented, where its camera is and how often a picture is drawn. The later ones launch a match
 * and follow the camera across the change of scenes, including launches that fail or end at once.
 */
#include "engine/gpu/device.h"
#include "engine/ui/layer.h"
#include "engine/world/world_view.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/open.h"
#include "game/ludo/match/open.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/open.h"
#include "game/table/board/stage/board_stage.h"
#include "tests/interface/widgets/stage.h"

namespace {

constexpr char HOME[] = "scenes/ui/main_menu";
constexpr char SETUP[] = "scenes/ui/mode_select/mode_select_local";

/// Menus that only consist of a background, with the board behind them.
struct MenuBoard : Stage {
    MenuBoard()
    {
        gpu::start_off_screen();
        view = &tree.start_service<WorldView>();
        open_match(tree);
        open_navigation(tree);
        open_board(tree);
        board = &service<BoardStage>();
        for (const char* path : {HOME, SETUP})
            scenes::add(path, [] {
                auto screen = std::make_unique<Control>();
                screen->place(anchors::FULL);
                // background() finds the control by this name.
                screen->add<Control>().set_name("Background");
                return screen;
            });
        hold({1280, 720});
    }

    // The order matters: the metrics are calculated from the device's size, and the view then
    // takes its size from the metrics.
    void hold(Vec2 window)
    {
        device.resize(window);
        metrics->refresh();
        view->set_size(metrics->viewport_size);
        step(2);
    }
    // Needs a menu as the current scene, since the result of the cast is dereferenced directly.
    Control& screen() const { return *dynamic_cast<Control*>(tree.current_scene()); }
    Control& background() const { return *screen().at<Control>("Background"); }
    /// Returns how many frames are drawn in that time. Frames run as in the window's main loop.
    int pictures_in(double seconds)
    {
        int pictures = 0;
        Connection drawing = tree.drawing.connect([&] { pictures++; });
        for (double now = 0; now < seconds;) {
            // Sleeps as long as the tree allows, but at least one frame. The upper limit ends the
            // loop if nothing is due: a tree that could idle forever makes one step of the whole
            // time. `seconds` must therefore be at least 1/60.
            const double rest = std::clamp(tree.idle_time(), 1.0 / 60, seconds);
            tree.step(rest);
            now += rest;
        }
        // The handler refers to a local variable, so it must be gone before the function returns.
        drawing.disconnect();
        return pictures;
    }

    WorldView* view;
    BoardStage* board;
};

}

TEST_F(MenuBoard, AppearsOnlyBehindMenus)
{
    std::vector<bool> changes;
    board->presented_changed.connect(&device, [&](bool presented) { changes.push_back(presented); });
    open(HOME);
    EXPECT_TRUE(board->is_presented());
    EXPECT_TRUE(background().is_visible()) << "the background fades out the first time";
    step(60);
    EXPECT_FALSE(background().is_visible());
    open(SETUP);
    EXPECT_FALSE(background().is_visible());
    open("a");
    EXPECT_FALSE(board->is_presented() || tree.root().find("BoardStage"));
    open(HOME);
    EXPECT_FALSE(background().is_visible());
    // Going from one menu to the other changes nothing, so SETUP adds no entry between the first
    // two.
    EXPECT_EQ(changes, (std::vector{true, false, true}));

    device.memory_low.emit();
    EXPECT_TRUE(tree.root().find("BoardStage")) << "the stage is in use";
    // Now the stage is out of use when memory runs low, so it may be dropped, and the next menu
    // must bring it back.
    open("a");
    device.memory_low.emit();
    open(HOME);
    EXPECT_TRUE(board->is_presented()) << "the stage was built again";
}

TEST_F(MenuBoard, TheWholeRotatingBoardIsVisibleIfThereIsSpace)
{
    for (const Vec2 window : {Vec2(1280, 720), {390, 844}, {844, 390}}) {
        hold(window);
        // Leaving and returning opens the menu anew in the window's new size.
        open("a");
        open(HOME);
        const Vec2 room = metrics->viewport_size;
        const Rect free{room * Vec2(0.1f, 0.3f), room * Vec2(0.6f, 0.5f)};
        board->set_focus_rect(free);
        // Looks at 40 moments, 60 steps apart, so that the board is seen at many angles.
        for (int i = 0; i < 40; i++) {
            step(60);
            for (const Vec3 corner : {Vec3(0, 0, 0), {3, 0, 0}, {0, 0, 3}, {3, 0, 3}}) {
                const Vec2 place = view->camera()->project(corner);
                // A corner may stick out by 3% of the width, for example 30 in a room 1000 wide.
                EXPECT_TRUE(free.grown(0.03f * room.x).contains(place))
                    << place.x << ", " << place.y << " in " << room.x;
            }
        }
    }
}

TEST_F(MenuBoard, IsRedrawnOnlyAsOftenAsNecessary)
{
    open(HOME);
    // The first seconds aren't counted, because the background is still fading out and needs
    // pictures of its own.
    pictures_in(3);
    const int turning = pictures_in(20);
    // In 20 seconds, more than 160 and fewer than 600 pictures are allowed, which is between 8 and
    // 30 per second.
    EXPECT_GT(turning, 20 * 8);
    EXPECT_LT(turning, 20 * 30);
    settings->reduce_motion_enabled = true;
    open("a");
    open(HOME);
    pictures_in(1);
    // With reduced motion the board stands still, so a whole minute must pass without a single
    // picture.
    EXPECT_EQ(pictures_in(60), 0);
}

TEST_F(MenuBoard, ShowsEachMenuItsOwnViewWithReducedMotion)
{
    settings->reduce_motion_enabled = true;
    open(SETUP);
    step(300);
    // The place of the camera when this menu is opened first. Coming back through another menu
    // must lead to the same place, so the view can't depend on the way there.
    const Vec3 expected(view->camera()->global_transform()[3]);
    open("a");
    open(HOME);
    step(300);
    open(SETUP);
    step(300);
    EXPECT_LT(glm::distance(Vec3(view->camera()->global_transform()[3]), expected), 0.05f);
}

TEST_F(MenuBoard, TheCameraMovesSmoothlyIntoTheMatch)
{
    open(SETUP);
    service<NavStack>().reset(MatchScene::SCENE.data());
    EXPECT_TRUE(board->is_launching() && service<NavStack>().read_state().busy);
    service<NavStack>().reset(MatchScene::SCENE.data()); // as when Enter is pressed twice
    Mat4 last(0);
    for (int frame = 0; frame < 300 && !dynamic_cast<MatchScene*>(tree.current_scene()); frame++) {
        // Stored before each step, so after the loop it holds the menu camera's last place before
        // the match appeared. The limit of 300 frames turns a launch that never ends into a failed
        // assertion.
        last = view->camera()->global_transform();
        step();
    }
    auto* match = dynamic_cast<MatchScene*>(tree.current_scene());
    ASSERT_TRUE(match);
    const Mat4 first = match->camera().camera().global_transform();
    EXPECT_LT(glm::distance(Vec3(first[3]), Vec3(last[3])), 0.1f);
    // Column 3 is the camera's position and column 2 its viewing axis, so neither the place nor
    // the direction may jump.
    EXPECT_LT(glm::distance(Vec3(first[2]), Vec3(last[2])), 0.05f);
    EXPECT_EQ(service<Interface>().control_at({600, 300})->above<Layer>()->number(), 105)
        << "the screen accepts no touches meanwhile";
    step(16); // a picture of the menu's board fades out over the match's board, so both must look the same
    EXPECT_EQ(match->camera().camera().global_transform(), first);
    step(60);
    EXPECT_FALSE(board->is_launching());
    // The layer that held back touches must be gone once the launch is over, or the match couldn't
    // be played.
    for (const Node* node : tree.root().children())
        EXPECT_NE(Layer::of(*node), 105);
}

TEST_F(MenuBoard, TheMenuReturnsIfTheMatchCannotOpen)
{
    open(SETUP);
    break_scene(MatchScene::SCENE);
    service<NavStack>().reset(MatchScene::SCENE.data());
    step(120);
    EXPECT_EQ(service<NavStack>().current_scene_path(), SETUP);
    EXPECT_EQ(screen().opacity(), 1);
    // A failed launch must leave the stage ready for another attempt.
    EXPECT_TRUE(board->is_presented() && board->can_launch());
}

TEST_F(MenuBoard, ReturnsWithTheMenuIfTheMatchEndsAtOnce)
{
    open(HOME);
    step(60);
    board->launch_match(std::string(MatchScene::SCENE));
    for (int frame = 0; frame < 600 && !dynamic_cast<MatchScene*>(tree.current_scene()); frame++)
        step();
    // The menu opens without a step after the match has appeared, so the end of the launch is cut
    // short.
    open(HOME);
    step(60);
    EXPECT_TRUE(board->is_presented() && board->can_launch());
}
