/*
 * Gives interface tests a tree with its services on a scripted device of 1280 x 720, without a
 * real display. The constructor sets the clock and the device before it starts the services, and
 * registers four empty scenes that tests can open. Time passes only when a test steps or runs the
 * tree, so the helpers that open a scene, turn the device or touch it also step some frames for
 * the change to take effect.
 */
#pragma once
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "engine/platform/scripted_device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "engine/ui/interface.h"
#include "game/interface/display/display_metrics.h"
#include "game/interface/display/keyboard_avoider.h"
#include "game/interface/display/transition_manager.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/theme/game_theme.h"
#include <gtest/gtest.h>

/// The services of the interface on a simulated device, as the game starts them.
struct Stage : testing::Test {
    Stage()
    {
        constexpr std::int64_t DAY = 24 * 3600'000;
        Clock& clock = tree.clock();
        // The integer division drops the time of day: 200,000,000 ms holds 2 whole days,
        // 172,800,000 ms, and half a day more gives 216,000,000.
        clock.set_unix_milliseconds(clock.unix_milliseconds() / DAY * DAY + DAY / 2); // noon, far from midnight
        device.resize({1280, 720});
        device.script().has_display = false;
        tree.provide_service<Device>(device);
        tree.start_service<Interface>().set_theme(game_theme());
        tree.start_service<Worker>(0);
        settings = &tree.start_service<SettingsManager>();
        metrics = &tree.start_service<DisplayMetrics>();
        transition = &tree.start_service<TransitionManager>();
        for (const char* path : {"scenes/ui/main_menu", "a", "b", "c"})
            scenes::add(path,
                [] {
                    auto screen = std::make_unique<Control>();
                    screen->place(anchors::FULL);
                    return screen;
                },
                {.gives_way = true});
    }

    /// Makes the scene at that path fail to open.
    static void break_scene(std::string_view path)
    {
        // Silences the log only while the scene is registered a second time under its path;
        // messages from opening it later are heard.
        const LogCapture unheard([](LogLevel, const std::string&) { });
        scenes::add(path, [] { return std::unique_ptr<Node>(); });
    }

    void step(int frames = 1)
    {
        for (int i = 0; i < frames; i++)
            tree.step(1.0 / 60);
    }
    void open(const std::string& path)
    {
        tree.change_scene(path);
        step(2);
    }
    /// Turns the device into a phone with that window, and a notch at the top.
    void turn_to(Vec2 window, float top_inset = 0)
    {
        auto& facts = device.script();
        facts.is_phone = true;
        facts.dots_per_inch = 160;
        device.resize(window);
        // A window of 390 x 844 with an inset of 47 leaves an area that starts at y = 47 and is
        // 797 high.
        facts.safe_area = {{0, top_inset}, window - Vec2(0, top_inset)};
        // Has to follow all changes to the device, as the safe area is set after the resize.
        metrics->refresh();
        step(2);
    }
    void press(Vec2 place) { _touch(InputEvent::Kind::PRESS, place); }
    void release(Vec2 place) { _touch(InputEvent::Kind::RELEASE, place); }
    void tap(Vec2 place)
    {
        press(place);
        release(place);
    }

    FreshUserFolder folder;
    // Declared before the tree, which holds it as a service, so that it is destroyed after the
    // tree.
    ScriptedDevice device;
    Tree tree;
    SettingsManager* settings;
    DisplayMetrics* metrics;
    TransitionManager* transition;

private:
    void _touch(InputEvent::Kind kind, Vec2 place)
    {
        tree.input().push({.kind = kind, .position = place, .finger = 0, .button = PointerButton::LEFT});
        // Gives each event its own frame, so a tap takes two: the press is handled before the
        // release arrives.
        step();
    }
};
