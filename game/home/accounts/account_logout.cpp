/*
 * Signs the player out in a fixed order: ask, log out with a time limit, wipe the local profile,
 * tell the player, wipe again and restart. Nothing is touched before the player confirms, and
 * after that no branch turns back.
 */
#include "game/home/accounts/account_logout.h"
#include "engine/platform/device.h"
#include "engine/platform/own_arguments.h"
#include "engine/scene/within.h"
#include "engine/ui/layer.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/accounts/local_profile_wiper.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"

AccountLogout::AccountLogout() : _confirm(add<Layer>(NavStack::LAYER).add<ConfirmModal>()) { }

bool AccountLogout::can_logout()
{
    return service<NetworkManager>().has_account();
}

Task<bool> AccountLogout::run_async()
{
    const auto answer = co_await _confirm.ask("Se déconnecter ?",
        "Ta progression reste sur ton compte : tu la retrouveras en te reconnectant. Sur cet appareil, tu repartiras "
        "en invité.",
        "Se déconnecter", "Annuler", true);
    if (answer != ConfirmModal::CONFIRMED)
        co_return false;
    constexpr double PATIENCE = 5; // the player is signed out at once, even if the server doesn't reply
    // The result isn't looked at: the wipe follows whether the call succeeded, failed or ran out
    // of time.
    co_await within(PATIENCE, service<NetworkManager>().logout_async(), Pace::REAL);
    LocalProfileWiper::wipe(LocalProfileWiper::KEEP_AT_SIGN_OUT);
    auto& device = service<Device>();
    const bool starts_anew = !device.facts().is_phone;
    // The answer is ignored, since this dialog only holds the restart back until the player has
    // read it.
    co_await _confirm.ask("Déconnecté",
        starts_anew ? "Le jeu va redémarrer." : "Le jeu va se fermer ; rouvre-le pour continuer en invité.", "OK", "");
    LocalProfileWiper::wipe(LocalProfileWiper::KEEP_AT_SIGN_OUT); // also deletes what was written in the meantime
    device.restart(own_arguments());
    co_return true;
}
