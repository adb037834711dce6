/*
 * Starts the menu as a service before its scene can be built, since the factory looks that service
 * up, toggles it and returns the home screen.
 */
#include "tools/gallery/workshop/debug/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/interface/navigation/nav_stack.h"
#include "tools/gallery/workshop/debug/debug_cheat_menu.h"

void open_gallery_debug(Tree& tree)
{
    tree.input().bind(DebugCheatMenu::TOGGLE_ACTION, Key::F9);
    tree.start_service<DebugCheatMenu>();
    scenes::add("scenes/debug/cheat_menu", [] {
        service<DebugCheatMenu>().toggle();
        return scenes::build(NavStack::MAIN_MENU_SCENE);
    });
}
