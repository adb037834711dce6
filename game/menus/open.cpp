/*
 * Fills in the legal addresses that the settings offer, then registers the menu screens by path.
 * Real screens are registered by their type; the placeholders come last, and each takes its path
 * only where no screen stands yet.
 */
#include "game/menus/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/menus/home/coming_soon_screen.h"
#include "game/menus/home/main_menu.h"
#include "game/menus/online/mode_select_online.h"
#include "game/menus/setup/mode_select_local.h"
#include "game/menus/setup/mode_select_vs_computer.h"
#include "game/menus/terms/legal_links.h"
#include "game/settings_screen/settings_offers.h"

/// Until their rooms are built, the screens that the home screen leads to.
static void _add_placeholders()
{
    using Tab = std::optional<BottomNavBar::Tab>;
    struct Place {
        std::string_view path;
        const char *name, *icon;
        // Stays empty for a place without a tab of its own, such as the shop, and reaches the
        // placeholder screen like that.
        Tab tab = std::nullopt;
    };
    // A path that is already registered is skipped, so a room opened before the menus keeps its
    // real screen. The lambda copies `place`, because the list is gone by the time a screen is
    // built; the view and the pointers inside stay valid, as they lead to literals.
    for (const Place& place : {
             Place{"scenes/ui/inventory/inventory_screen", "Inventaire", "inventory", BottomNavBar::INVENTAIRE},
             {"scenes/ui/social/social_hub_screen", "Social", "social", BottomNavBar::SOCIAL},
             {"scenes/ui/leaderboard/leaderboard_screen", "Classement", "leaderboard"},
             {"scenes/ui/missions/missions_screen", "Récompenses", "rewards"},
             {"scenes/ui/shop/shop_screen", "Boutique", "shop"},
             {"scenes/ui/fortune_wheel/fortune_wheel_screen", "Roue de la fortune", "wheel"},
             {"scenes/ui/social/profile_screen", "Profil", "profile"},
         })
        if (!scenes::exists(place.path))
            scenes::add(place.path,
                [place] { return std::make_unique<ComingSoonScreen>(place.name, place.icon, place.tab); },
                {.name = place.name, .gives_way = true});
}

void open_menus(Tree&)
{
    // Fetched without a check, so SettingsOffers has to be provided before the menus are opened.
    auto& offers = service<SettingsOffers>();
    offers.privacy_policy_url = LegalLinks::privacy_policy_url();
    offers.terms_url = LegalLinks::terms_url();
    offers.account_deletion_url = LegalLinks::account_deletion_url();
    scenes::add<MainMenu>(MainMenu::SCENE, {.name = "Accueil", .prefetch = 1});
    scenes::add<ModeSelectLocal>(ModeSelectLocal::SCENE, {.prefetch = 3});
    scenes::add<ModeSelectVsComputer>(ModeSelectVsComputer::SCENE, {.prefetch = 2});
    scenes::add<ModeSelectOnline>(ModeSelectOnline::SCENE,
        {.name = "En ligne",
            .asked = {&ModeSelectOnline::pending_event_id, &ModeSelectOnline::pending_auto_search_size,
                &ModeSelectOnline::pending_join_code, &ModeSelectOnline::pending_open_stakes}});
    scenes::add<ComingSoonScreen>(ComingSoonScreen::SCENE);
    // Stays behind the registrations above, so that the check for existing paths takes them into
    // account.
    _add_placeholders();
}
