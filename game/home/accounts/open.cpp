#include "game/home/accounts/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/home/accounts/account_desk.h"
#include "game/home/accounts/account_logout.h"
#include "game/home/accounts/account_screen.h"
#include "game/home/accounts/local_profile_wiper.h"
#include "game/home/accounts/sign_in/apple_sign_in.h"
#include "game/home/accounts/sign_in/facebook_sign_in.h"
#include "game/home/accounts/sign_in/game_center_sign_in.h"
#include "game/home/accounts/sign_in/google_sign_in.h"
#include "game/interface/settings_screen/settings_offers.h"
#include "game/interface/theme/icons/icon_catalog.h"

static Task<SettingsOffers::Answer> _delete_account()
{
    const auto outcome = co_await service<NetworkManager>().delete_account_async();
    co_return SettingsOffers::Answer{outcome.ok, outcome.error};
}

void open_accounts(Tree& tree)
{
    for (const std::string name : {"google", "facebook"})
        IconCatalog::add_picture("brand_" + name, "pictures/accounts/" + name + ".png");
    tree.start_service<GoogleSignIn>();
    tree.start_service<AppleSignIn>();
    tree.start_service<FacebookSignIn>();
    tree.start_service<GameCenterSignIn>();
    tree.start_service<AccountLogout>();
    tree.provide_service<PlayerAccount>(tree.start_service<AccountDesk>());
    auto& offers = service<SettingsOffers>();
    offers.delete_account = _delete_account;
    offers.wipe_local_profile = [] { LocalProfileWiper::wipe(); };
    scenes::add<AccountScreen>(AccountScreen::SCENE, {.name = "Mon compte"});
}
