/*
 * Registers the menu screens under their SCENE paths, so that they can be opened by path later,
 * and hands the legal links to the settings through the SettingsOffers service. It creates no
 * screen itself.
 */
#include "game/home/menus/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/home/menus/home/coming_soon_screen.h"
#include "game/home/menus/home/main_menu.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/home/menus/setup/mode_select_local.h"
#include "game/home/menus/setup/mode_select_vs_computer.h"
#include "game/home/menus/terms/legal_links.h"
#include "game/interface/settings_screen/settings_offers.h"

void open_menus(Tree&)
{
    auto& offers = service<SettingsOffers>();
    offers.privacy_policy_url = LegalLinks::privacy_policy_url();
    offers.terms_url = LegalLinks::terms_url();
    offers.account_deletion_url = LegalLinks::account_deletion_url();
    scenes::add<MainMenu>(MainMenu::SCENE, {.name = "Accueil", .prefetch = 1});
    scenes::add<ModeSelectLocal>(ModeSelectLocal::SCENE, {.prefetch = 3});
    scenes::add<ModeSelectVsComputer>(ModeSelectVsComputer::SCENE, {.prefetch = 2});
    // The parameters are the addresses of static members, so they stay valid while no such screen
    // exists, and a caller can set them before opening it.
    scenes::add<ModeSelectOnline>(ModeSelectOnline::SCENE,
        {.name = "En ligne",
            .parameters = {&ModeSelectOnline::pending_event_id, &ModeSelectOnline::pending_auto_search_size,
                &ModeSelectOnline::pending_join_code, &ModeSelectOnline::pending_open_stakes}});
    scenes::add<ComingSoonScreen>(ComingSoonScreen::SCENE);
}
