/*
 * Carries out account steps for other screens: signing out is handed to AccountLogout, and
 * welcome() asks for a display name and stores it.
 */
#include "game/home/accounts/account_desk.h"
#include "engine/scene/tree.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/accounts/account_logout.h"
#include "game/interface/display/notices.h"

Task<bool> AccountDesk::sign_out()
{
    return service<AccountLogout>().run_async();
}

Task<> AccountDesk::welcome()
{
    auto& network = service<NetworkManager>();
    const auto account = co_await network.fetch_account_async();
    if (!account.ok || network.has_confirmed_display_name())
        co_return;
    const std::string name = co_await ask_for_name();
    // An empty name counts as kept: there is nothing to store, so no notice follows.
    const bool is_kept = name.empty() || co_await network.set_display_name_async(name);
    if (auto* notices = find_service<Notices>(); notices && !is_kept)
        notices->notify_local("Ton pseudo n'est pas enregistré", "Choisis-le sur ton profil.", Notices::ERROR);
}
