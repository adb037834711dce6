#include "engine/gpu/device.h"
#include "engine/gpu/render_target.h"
#include "engine/platform/scripted_device.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/painter.h"
#include "engine/ui/interface.h"
#include "engine/world/world_picture.h"
#include "game/board/match_scene.h"
#include "game/board/open.h"
#include "game/display/open.h"
#include "game/hud/open.h"
#include "game/match/open.h"
#include "game/settings/settings_manager.h"
#include "game/theme/open.h"
#include "tools/bench/bench.h"
#include <ctime>

namespace {

/// A match under its heads-up display as a player sees it, drawn off-screen at 1280 × 720.
struct SeenMatch {
    ScriptedDevice device;
    Tree tree;
    Painter painter;
    Interface* interface = nullptr;
    std::unique_ptr<RenderTarget> picture;

    SeenMatch(SettingsManager::GraphicsQuality quality, int people)
    {
        gpu::start_off_screen();
        picture = std::make_unique<RenderTarget>(glm::ivec2(1280, 720));
        device.resize({1280, 720});
        tree.provide_service<Device>(device);
        interface = &tree.start_service<Interface>();
        show_behind_all(tree.start_service<WorldView>());
        tree.start_service<SettingsManager>().graphics_quality = quality;
        open_theme(tree);
        open_display(tree);
        open_match(tree);
        open_board(tree);
        open_hud(tree);
        auto& setup = service<GameSetup>();
        setup.mode = GameSetup::VS_COMPUTER;
        setup.player_types.fill(GameSetup::AI);
        std::fill_n(setup.player_types.begin(), people, GameSetup::HUMAN);
        tree.change_scene(MatchScene::SCENE);
    }
    void frame(double seconds = 1.0 / 60)
    {
        bool wants_picture = false;
        const Connection drawing = tree.drawing.connect([&] { wants_picture = true; });
        tree.step(seconds);
        if (!wants_picture)
            return;
        pictures++;
        gpu::draw_to(picture.get(), {1280, 720});
        interface->draw(painter);
        gpu::wait();
    }
    int pictures = 0;
};

}

static double _frames_per_second(SettingsManager::GraphicsQuality quality)
{
    SeenMatch match(quality, 0);
    return frames_per_second([&] { match.frame(); });
}

MEASURE(hud_fps_low, "frames a second of a match under its heads-up display at 1280 × 720, low tier")
{
    return _frames_per_second(SettingsManager::LOW);
}
MEASURE(hud_fps_high, "frames a second of a match under its heads-up display at 1280 × 720, high tier")
{
    return _frames_per_second(SettingsManager::HIGH);
}

/// As the window's loop runs it: not before something will happen.
MEASURE(hud_still_cpu_percent, "of one core, for a match under its heads-up display that waits for its player")
{
    SeenMatch match(SettingsManager::LOW, 1);
    for (int i = 0; i < 60 * 20; i++)
        match.frame();
    constexpr double LENGTH = 60;
    const std::clock_t start = std::clock();
    for (double now = 0; now < LENGTH;) {
        const double rest = std::clamp(match.tree.idle_time(), 1.0 / 60, LENGTH);
        match.frame(rest);
        now += rest;
    }
    return double(std::clock() - start) / CLOCKS_PER_SEC / LENGTH * 100;
}
