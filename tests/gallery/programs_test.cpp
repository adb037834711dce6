/*
 * Runs the two built programs from the command line and judges them from outside, by their bytes,
 * exit codes, logs and pictures. The first test checks that the listed tools are in the gallery
 * and not in the game, the second that the gallery's tool scenes can serve in scripts.
 * `ToolFolder` runs each command and gives access to the log and files it leaves.
 */
#include "tests/tools/run_tool.h"

/// The tools for developers are not part of the player's program, so no argument can enable them.
TEST(Programs, OnlyTheGalleryContainsDeveloperFeatures)
{
    const auto content = [](const char* program) {
        std::string bytes(std::filesystem::file_size(program), ' ');
        std::ifstream(program, std::ios::binary).read(bytes.data(), std::streamsize(bytes.size()));
        return bytes;
    };
    const std::string game_bytes = content(LUDO_GAME), gallery_bytes = content(LUDO_GALLERY);
    // Each word is also searched in the gallery, because after a renaming it would be absent from
    // the game without proving anything.
    for (const char* word : {"debug_cheat_menu", "victory_screen_demo", "reward_collect_demo", "shockwave_test",
             "arsenal_demo", "runner_demo", "morvane", "_capture_share_card", "nav_probe", "i18n_sweep",
             "scenario_setup", "LocalEconomy"}) {
        EXPECT_EQ(game_bytes.find(word), game_bytes.npos) << word;
        EXPECT_NE(gallery_bytes.find(word), gallery_bytes.npos) << word;
    }
    ToolFolder folder;
    const std::string game = LUDO_GAME " --data . ";
    EXPECT_EQ(folder.run(game + "--picture a.png --scene scenes/debug/cheat_menu"), 1);
    EXPECT_TRUE(folder.has_said("there is no scene")) << folder.log;
    EXPECT_EQ(folder.run(game + "--picture a.png -- --shot=b.png"), 1);
    EXPECT_TRUE(folder.has_said("there is no option --")) << folder.log;
}

TEST(Programs, ToolScenesReturnAnExitCodeAndAreRepeatable)
{
    ToolFolder folder;
    const std::string crates = LUDO_GALLERY " --size 320x240 --scene scenes/tools/_capture_arsenal_crates -- out=";
    ASSERT_EQ(folder.run(crates + "a.png"), 0) << folder.log;
    ASSERT_EQ(folder.run(crates + "b.png"), 0) << folder.log;
    // Two empty pictures would be equal too.
    EXPECT_FALSE(folder.read("a.png").empty());
    EXPECT_EQ(folder.read("a.png"), folder.read("b.png"));
    // No picture can be created in `/proc`, so a failed write must reach the exit code.
    EXPECT_EQ(folder.run(crates + "/proc/c.png"), 1) << folder.log;

    const std::string sweep = LUDO_GALLERY " --scene scenes/tools/i18n_sweep -- langue=fr ";
    ASSERT_EQ(folder.run(sweep + "debut=0 fin=2"), 0) << folder.log;
    // `fin` is exclusive: from 0 to 2, scene 1 is the last one visited.
    EXPECT_TRUE(folder.has_said("SCENE 1 ")) << folder.log;
    EXPECT_FALSE(folder.has_said("SCENE 2 ")) << folder.log;
    EXPECT_TRUE(folder.has_said("BALAYAGE FINI")) << folder.log;
}
