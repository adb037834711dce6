/*
 * Registers a scene that puts the device's own economy in charge and then leads to the main menu.
 */
#include "tools/gallery/belongings/purse/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "game/interface/navigation/nav_stack.h"
#include "tools/gallery/belongings/purse/local_economy.h"

void open_gallery_purse(Tree& tree)
{
    auto& economy = tree.start_service<LocalEconomy>();
    scenes::add("scenes/test/local_authority", [&tree, &economy] {
        economy.take_over();
        // Deferred, so the stack is reset only after this function has returned its empty control.
        tree.defer(economy, [] { service<NavStack>().reset(std::string(NavStack::MAIN_MENU_SCENE)); });
        return std::make_unique<Control>();
    });
}
