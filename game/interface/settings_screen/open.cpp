/*
 * Starts the two services that SettingsMenu looks up while building its cards, then registers the
 * menu as a scene.
 */
#include "game/interface/settings_screen/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/interface/settings_screen/account_removal.h"
#include "game/interface/settings_screen/settings_menu.h"
#include "game/interface/settings_screen/settings_offers.h"

void open_settings_screen(Tree& tree)
{
    tree.start_service<SettingsOffers>();
    tree.start_service<AccountRemoval>();
    scenes::add<SettingsMenu>(SettingsMenu::SCENE, {.prefetch = 14});
}
