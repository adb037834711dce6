/*
 * Registers two variants of the home screen: one after a winner has been noted on the inside back
 * end, one with the terms of use opened over it.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/connections/online/session/inside_network.h"
#include "game/home/menus/terms/terms_acceptance_modal.h"
#include "game/interface/navigation/nav_stack.h"
#include "server/live/live_figures.h"
#include "tools/gallery/home/menus/open.h"

void open_gallery_menus(Tree& tree)
{
    scenes::add("scenes/test/home_live", [&tree] {
        // Looked up each time the scene is opened. The winner is noted before the screen is built,
        // so the figure is there from the start.
        if (auto* network = tree.find_service<InsideNetwork>()) // null in a window with `--server`
            network->back_end().part<LiveFigures>().note_winner(network->back_end(), "naim", "Naïm", "quick");
        return scenes::build(NavStack::MAIN_MENU_SCENE);
    });
    scenes::add("scenes/test/terms", [] {
        auto screen = scenes::build(NavStack::MAIN_MENU_SCENE);
        screen->add<TermsAcceptanceModal>().open();
        return screen;
    });
}
