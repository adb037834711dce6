/*
 * Adds Google's configuration to the shared sign-in and lets a new call replace one that waits in
 * the browser. `_fall_back` records its flow in `_browser_flow`, where `sign_in_async` finds it to
 * cancel it. A sign-in through the plug-in can't be replaced, so a second call is told that one is
 * running.
 */
#include "game/home/accounts/sign_in/google_sign_in.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"

GoogleSignIn::GoogleSignIn(GoogleAuthConfig config)
    : ProviderSignIn({"Google", "TamoGoogleAuth", "tga_sign_in", 240,
          "L'authentification Google n'est pas configurée sur cette build.",
          {{{"canceled", "GetCredentialCancellationException"}, "Connexion Google annulée."},
              {{"no_credential", "NoCredentialException"},
                  "Aucun compte Google sur cet appareil. Ajoutez-en un dans les réglages Android, ou utilisez "
                  "l'e-mail."},
              {{"interrupted", "GetCredentialInterruptedException"}, "Connexion Google interrompue. Réessayez."}}}),
      _config(std::move(config))
{
}

bool GoogleSignIn::is_available() const
{
    if (has_plugin())
        return _config.has_android_credentials();
    const auto* device = find_service<Device>();
    return device && !device->facts().is_phone && _config.has_browser_credentials();
}

SignInResult GoogleSignIn::_proof(const Json& answer) const
{
    return {.id_token = answer.is_string() ? answer.get<std::string>() : ""};
}

Task<SignInResult> GoogleSignIn::sign_in_async()
{
    // A loop, because several calls may wait for the same signal. Once one of them has started its
    // flow, the others find `_in_flight` set again.
    while (_in_flight) {
        if (!_browser_flow)
            co_return _busy();
        _browser_flow->cancel();
        co_await _flow_finished;
    }
    co_return co_await _run_flow();
}

Task<SignInResult> GoogleSignIn::_fall_back()
{
    auto& flow = add<GoogleOAuthBrowser>(_config);
    _browser_flow = flow;
    SignInResult result = co_await flow.sign_in_async();
    // After a timeout a newer flow may have been recorded here, and this older one must not erase
    // it.
    if (_browser_flow.get() == &flow)
        _browser_flow = {};
    flow.queue_free();
    co_return result;
}
