/*
 * Registers the account card and the profile screen under their names, the latter with a title and
 * two pending values.
 */
#include "game/profile/open.h"
#include "engine/scene/scenes.h"
#include "game/menus/home/main_menu.h"
#include "game/profile/account_card.h"
#include "game/profile/profile_screen.h"

void open_profile(Tree&)
{
    scenes::add<AccountCard>(MainMenu::ACCOUNT_CARD);
    scenes::add<ProfileScreen>(ProfileScreen::SCENE,
        {.name = "Profil", .asked = {&ProfileScreen::pending_user_id, &ProfileScreen::pending_display_name}});
}
