/*
 * Gives the shared sign-in what is particular to Facebook: its messages, the plug-in's arguments
 * and the code entry that replaces a missing plug-in. Either way the proof is an access token.
 */
#include "game/home/accounts/sign_in/facebook_sign_in.h"

FacebookSignIn::FacebookSignIn(FacebookAuthConfig config)
    : ProviderSignIn({"Facebook", "TamoFacebookAuth", "tfb_sign_in", 330,
          "La connexion Facebook n'est pas configurée sur cette build.",
          {{{"canceled", "cancelled"}, "Connexion Facebook annulée."},
              {{"no_activity"}, "Aucune activité Android disponible."},
              {{"config_error"}, "Connexion Facebook mal configurée sur cette build."}}}),
      _config(std::move(config))
{
}

std::vector<Json> FacebookSignIn::_plugin_arguments() const
{
    return {std::string(FacebookAuthConfig::SCOPE), _config.app_id, _config.client_token};
}

SignInResult FacebookSignIn::_proof(const Json& answer) const
{
    return {.access_token = answer.is_string() ? answer.get<std::string>() : ""};
}

Task<SignInResult> FacebookSignIn::_fall_back()
{
    auto& flow = add<FacebookDeviceLogin>(_config);
    // The flow exists for one sign-in only, so its signal is passed on through this object, to
    // which a screen can connect beforehand.
    flow.verification_ready.connect(this, [this](const auto& info) { verification_ready.emit(info); });
    SignInResult result = co_await flow.sign_in_async(std::string(FacebookAuthConfig::SCOPE));
    flow.queue_free();
    co_return result;
}
