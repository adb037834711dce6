/*
 * Offers one row for each available sign-in provider and links or unlinks it when pressed. A
 * constant table holds what differs between providers, so refresh and _press are the same for all
 * of them. A press runs the provider's own sign-in, hands the proof to the network manager and
 * then rebuilds the rows. Progress and errors leave through status_changed, as the rows themselves
 * show just the linked state.
 */
#include "game/community/profile/sign_in_links.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/accounts/sign_in/apple_sign_in.h"
#include "game/home/accounts/sign_in/facebook_sign_in.h"
#include "game/home/accounts/sign_in/game_center_sign_in.h"
#include "game/home/accounts/sign_in/google_sign_in.h"
#include "game/interface/widgets/kit/list_row.h"

namespace {

struct Provider {
    const char* name;
    // A function rather than a reference, so that the service is looked up when it is needed and
    // the table can be a compile-time constant.
    ProviderSignIn& (*service)();
    bool (NetworkManager::*is_linked)() const;
    /// Links the provider to the account, or unlinks it.
    Task<NetworkManager::Outcome> (*change)(NetworkManager& network, bool is_linked, const SignInResult& proof);
};

}

// Gives the different services one common function type, as a function returning a derived
// reference doesn't convert to a pointer to one returning the base.
template <class Service> static ProviderSignIn& _provided()
{
    return service<Service>();
}

// The order here is the order of the rows. Each entry picks the part of the proof that its calls
// take: the ID token for Google and Apple, the access token for Facebook, the payload for Game
// Center.
static constexpr Provider PROVIDERS[] = {
    {"Google", _provided<GoogleSignIn>, &NetworkManager::is_google_linked,
        [](NetworkManager& network, bool is_linked, const SignInResult& proof) {
            return is_linked ? network.unlink_google_async(proof.id_token) : network.link_google_async(proof.id_token);
        }},
    {"Apple", _provided<AppleSignIn>, &NetworkManager::is_apple_linked,
        [](NetworkManager& network, bool is_linked, const SignInResult& proof) {
            return is_linked ? network.unlink_apple_async(proof.id_token) : network.link_apple_async(proof.id_token);
        }},
    {"Facebook", _provided<FacebookSignIn>, &NetworkManager::is_facebook_linked,
        [](NetworkManager& network, bool is_linked, const SignInResult& proof) {
            return is_linked ? network.unlink_facebook_async(proof.access_token)
                             : network.link_facebook_async(proof.access_token);
        }},
    {"Game Center", _provided<GameCenterSignIn>, &NetworkManager::is_game_center_linked,
        [](NetworkManager& network, bool is_linked, const SignInResult& proof) {
            return is_linked ? network.unlink_game_center_async(proof.payload)
                             : network.link_game_center_async(proof.payload);
        }},
};

SignInLinks::SignInLinks()
{
    set_name("SignInLinks");
}

void SignInLinks::ready()
{
    service<FacebookSignIn>().verification_ready.connect(this, [this](const FacebookDeviceLogin::Verification& login) {
        status_changed.emit(tr("Sur la page Facebook ouverte, saisis ce code (déjà copié) : %s", login.user_code));
    });
    refresh();
}

void SignInLinks::refresh()
{
    // Starts from nothing, so it can be called again after each change. If no provider is
    // available, no row is added and the tray hides itself.
    free_children();
    for (std::size_t i = 0; i < std::size(PROVIDERS); i++) {
        const Provider& provider = PROVIDERS[i];
        if (!provider.service().is_available())
            continue;
        const bool is_linked = (service<NetworkManager>().*provider.is_linked)();
        auto& row = add<ListRow>(tr("Compte %s", provider.name),
            is_linked ? "Lié — appuyez pour délier" : tr("Ajouter %s comme moyen de connexion", provider.name));
        row.set_icon_name("link");
        // The row passes its index in the table, not its position in the tray, as unavailable
        // providers are skipped.
        row.pressed.connect(this, [this, i] { _press(i); });
    }
    set_visible(child_count() > 0);
}

/// Links or unlinks the provider. For both, the player first has to sign in with the provider again.
Task<> SignInLinks::_press(std::size_t index)
{
    const Provider& provider = PROVIDERS[index];
    auto& network = service<NetworkManager>();
    // Read before the sign-in, so that the action matches what the row offered when it was
    // pressed, and so that the final text tells which of the two was done.
    const bool was_linked = (network.*provider.is_linked)();
    status_changed.emit(tr("Connexion %s…", provider.name));
    const SignInResult proof = co_await provider.service().sign_in_async();
    if (!proof.ok) {
        status_changed.emit(proof.error.empty() ? tr("Connexion %s impossible.", provider.name) : proof.error);
        co_return;
    }
    const auto outcome = co_await provider.change(network, was_linked, proof);
    if (outcome.ok)
        status_changed.emit(tr(was_linked ? "Compte %s délié." : "Compte %s lié.", provider.name));
    else
        status_changed.emit(outcome.error.empty() ? tr("L'opération a échoué. Réessaie plus tard.") : outcome.error);
    // Runs after a failure too, so the rows show the state that the network manager now reports.
    refresh();
}
