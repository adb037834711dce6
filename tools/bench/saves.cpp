/*
 * Measures how long the load screen takes to show 500 saved matches. A headless match supplies one
 * real game, whose text is written to 500 files before the clock starts. The timed part then
 * creates the screen and steps the tree once.
 */
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "engine/platform/scripted_device.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "game/interface/display/open.h"
#include "game/interface/settings/open.h"
#include "game/interface/theme/open.h"
#include "game/ludo/match/headless_match.h"
#include "game/ludo/match/open.h"
#include "game/ludo/match/save_manager.h"
#include "game/table/pause/load_game_screen.h"
#include "tools/bench/bench.h"

MEASURE(load_list_ms, "the screen of 500 saved matches, five of them damaged, from its files to its first frame")
{
    ScriptedDevice device;
    device.resize({1280, 720});
    Tree tree;
    tree.provide_service<Device>(device);
    tree.start_service<Interface>();
    open_settings(tree);
    open_theme(tree);
    open_display(tree);
    open_match(tree);
    auto& match = tree.root().add<HeadlessMatch>();
    match.open({AiDifficulty::RANDOM, {}, AiDifficulty::RANDOM}, MatchRules::tamo(), 1);
    const Json game = service<SaveManager>().current_game()->to_dict();
    for (int i = 0; i < 500; i++) {
        const std::string text = game.dump(1, '\t');
        // True for 50, 150, 250, 350 and 450. These files keep only the first half of their text,
        // so their JSON breaks off.
        const bool is_damaged = i % 100 == 50;
        (void)user_folder().write(
            fmt::format("saves/partie_{:03}.json", i), is_damaged ? text.substr(0, text.size() / 2) : text);
    }
    // Needs a name, since a temporary would be gone before the measurement begins.
    const LogCapture nobody([](LogLevel, const std::string&) { }); // silences the messages about damaged files
    return nanoseconds_of([&] {
        tree.change_scene(std::make_unique<LoadGameScreen>());
        tree.step(1.0 / 60);
    }) / 1e6;
}
