#pragma once
#include "engine/gpu/device.h"
#include "engine/gpu/render_target.h"
#include "engine/platform/scripted_device.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/painter.h"
#include "engine/ui/interface.h"
#include "engine/world/world_picture.h"
#include "game/interface/display/open.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/theme/open.h"
#include "game/ludo/match/open.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/open.h"
#include "game/table/hud/open.h"
#include <ctime>

/// A match under its heads-up display as a player sees it, drawn off-screen at 1280 × 720.
struct SeenMatch {
    ScriptedDevice device;
    Tree tree;
    Painter painter;
    Interface* interface = nullptr;
    std::unique_ptr<RenderTarget> picture;

    /// The computer plays all but the first `people` seats. `open_more` can open further modules that the match needs.
    SeenMatch(
        SettingsManager::GraphicsQuality quality, int people,
        const std::function<void(Tree&)>& open_more = [](Tree&) { })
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
        open_more(tree);
        tree.drawing.connect([this] { _wants_picture = true; });
        auto& setup = service<GameSetup>();
        setup.mode = GameSetup::VS_COMPUTER;
        setup.player_types.fill(GameSetup::AI);
        std::fill_n(setup.player_types.begin(), people, GameSetup::HUMAN);
        tree.change_scene(MatchScene::SCENE);
    }
    /// Lets time pass, and draws the match if it has changed.
    void frame(double seconds = 1.0 / 60)
    {
        tree.step(seconds);
        if (!std::exchange(_wants_picture, false))
            return;
        gpu::draw_to(picture.get(), {1280, 720});
        interface->draw(painter);
        gpu::wait();
    }
    /// Returns the CPU use in percent of one core while nobody does anything for `length` seconds. As in the window's
    /// main loop, no frame runs before something is due.
    double idle_cpu_percent(double length)
    {
        const std::clock_t start = std::clock();
        for (double now = 0; now < length;) {
            const double rest = std::clamp(tree.idle_time(), 1.0 / 60, length);
            frame(rest);
            now += rest;
        }
        return double(std::clock() - start) / CLOCKS_PER_SEC / length * 100;
    }
    /// Runs the game until the task ends.
    template <class T> void wait_for(const Task<T>& task)
    {
        while (task.is_running())
            tree.step(1.0 / 60);
    }

private:
    bool _wants_picture = false;
};
