/*
 * Builds a tree with menus, board, settings and a simulated network, and offers short steps for
 * moving through it. The constructor starts the services and resets the menus' static choices. The
 * helpers then push scenes, find controls by name in the current scene and press them, and run
 * some frames afterwards so that the effects can take place before the test looks.
 */
#pragma once
#include "engine/gpu/device.h"
#include "engine/world/world_view.h"
#include "game/connections/friends/open.h"
#include "game/connections/invitations/open.h"
#include "game/connections/notifications/open.h"
#include "game/connections/online/open.h"
#include "game/connections/online/session/inside_network.h"
#include "game/home/menus/home/coming_soon_screen.h"
#include "game/home/menus/home/main_menu.h"
#include "game/home/menus/open.h"
#include "game/home/menus/setup/mode_select_local.h"
#include "game/home/menus/setup/mode_select_vs_computer.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/open.h"
#include "game/interface/settings_screen/open.h"
#include "game/ludo/match/open.h"
#include "game/table/board/open.h"
#include "tests/interface/widgets/stage.h"

/// The menus as the game opens them, with the board behind them.
struct Desk : Stage {
    /// Uses a back end of its own, or that of another player in the same test. The players' trees run in turn.
    explicit Desk(std::shared_ptr<BackEnd> back_end = nullptr)
    {
        gpu::start_off_screen();
        tree.start_service<WorldView>();
        open_match(tree);
        open_navigation(tree);
        open_board(tree);
        // The test keeps the concrete type to control it, while the rest of the tree gets the same
        // object as its Network.
        network = back_end ? &tree.start_service<InsideNetwork>(back_end) : &tree.start_service<InsideNetwork>();
        tree.provide_service<Network>(*network);
        tree.provide_service<HomeServer>(tree.start_service<InsideServer>());
        open_online(tree);
        open_settings_screen(tree);
        open_notifications(tree);
        open_friends(tree);
        open_invitations(tree);
        open_menus(tree);
        // These paths need a scene behind them, or the buttons that lead there would have nothing
        // to open.
        for (const char* elsewhere : {"scenes/ui/shop/shop_screen", "scenes/ui/fortune_wheel/fortune_wheel_screen"})
            scenes::add<ComingSoonScreen>(elsewhere, {.gives_way = true});
        nav = &service<NavStack>();
        setup = &service<GameSetup>();
        // These values are static and outlive the tree. Without the reset, a mode or seats chosen
        // in one test would carry over into the next.
        MainMenu::selected_mode = 0;
        ModeSelectLocal::chosen_seats = {};
        ModeSelectVsComputer::chosen_seats = ModeSelectVsComputer::USUAL_SEATS;
        MainMenu::wheel_prompted_ids.clear();
    }

    /// Gives the device a window of that size.
    void hold(Vec2 window)
    {
        turn_to(window);
        service<WorldView>().set_size(metrics->viewport_size);
        step(2);
    }
    // The 40 frames let the transition finish, so that part() searches the new scene.
    void go(std::string_view scene)
    {
        nav->push(std::string(scene));
        step(40);
    }
    template <class T = Control> T& part(std::string_view name) const
    {
        // Only the current scene is searched, so look a part up again after navigating. A wrong
        // name throws and fails the test with that name.
        T* found = tree.current_scene()->find<T>(name);
        if (!found)
            throw std::runtime_error("there is no " + std::string(name));
        return *found;
    }
    void press(std::string_view button)
    {
        // Calls the button directly, whatever its position on the screen; use tap() where the
        // position matters.
        part<Button>(button).press();
        step(30);
    }
    /// Presses the tab at `index`.
    void choose(std::string_view tabs, int index)
    {
        // Tabs are named Tab0, Tab1 and so on. The index must exist, because the result of find is
        // used unchecked.
        part<SegmentedTabs>(tabs).find<Button>(fmt::format("Tab{}", index))->press();
        step(2);
    }

    InsideNetwork* network;
    NavStack* nav;
    GameSetup* setup;
};
