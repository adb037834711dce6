/*
 * Registers the account card as a part for the main menu, and the profile screen with its two
 * pending values as parameters.
 */
#include "game/community/profile/open.h"
#include "engine/scene/scenes.h"
#include "game/community/profile/account_card.h"
#include "game/community/profile/profile_screen.h"
#include "game/home/menus/home/main_menu.h"

void open_profile(Tree&)
{
    scenes::add<AccountCard>(MainMenu::ACCOUNT_CARD, {.is_part = true});
    scenes::add<ProfileScreen>(ProfileScreen::SCENE,
        {.name = "Profil", .parameters = {&ProfileScreen::pending_user_id, &ProfileScreen::pending_display_name}});
}
