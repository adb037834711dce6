/*
 * Opens the demo of the victory screen in a complete program without pictures, and drives it with
 * key presses as a developer would. Each key must show the screen at the expected intensity.
 * Afterwards the demo is replaced by an empty scene, and the match setup and the time scale must
 * be as they were.
 */
#include "engine/files/folder.h"
#include "engine/platform/scripted_device.h"
#include "game/ludo/match/game_setup.h"
#include "game/program/app/options.h"
#include "game/program/app/program.h"
#include "game/table/victory/victory_screen.h"
#include <gtest/gtest.h>

TEST(VictoryScreenDemo, ShowsEveryEndingAndRestoresTheGame)
{
    using enum VictoryIntensity::Level;
    const FreshUserFolder folder;
    ScriptedDevice device;
    device.resize({1280, 720});
    Program program(device, {.picture = "none", .has_workshop = true});
    Tree& tree = program.tree();
    // Set before the demo opens, so that the end of the test can tell whether these values
    // survived it.
    auto& setup = service<GameSetup>();
    setup.player_count = 2;
    setup.mode = GameSetup::LOCAL;
    ASSERT_TRUE(program.open("scenes/demo/victory_screen_demo"));
    const auto* screen = tree.root().find<VictoryScreen>("VictoryScreen");
    Key key = Key::DIGIT_1;
    // The keys 1 to 8 stand for these endings in this order, so a new ending belongs at the end.
    for (const auto level : {DEFEAT, PODIUM, PODIUM, VICTORY, GRAND_VICTORY, GRAND_VICTORY, VICTORY, GRAND_VICTORY}) {
        tree.input().push({.kind = InputEvent::Kind::KEY_DOWN, .key = key});
        tree.run_for(0.2);
        EXPECT_EQ(screen->intensity_level(), level) << int(key) - int(Key::DIGIT_0);
        EXPECT_TRUE(screen->is_shown());
        key = Key(int(key) + 1);
    }
    tree.change_scene(std::make_unique<Node>());
    EXPECT_EQ(setup.player_count, 2);
    EXPECT_EQ(setup.mode, GameSetup::LOCAL);
    EXPECT_EQ(setup.local_seat, -1);
    EXPECT_EQ(tree.time_scale, 1);
}
