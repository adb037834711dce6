#include "game/home/accounts/sign_in/apple_sign_in.h"

AppleSignIn::AppleSignIn(AppleAuthConfig config)
    : ProviderSignIn(
          {"Apple", "TamoAppleAuth", "taa_sign_in", 240, "La connexion Apple n'est pas disponible sur cette build.",
              {{{"canceled", "ASAuthorizationErrorCanceled"}, "Connexion Apple annulée."},
                  {{"not_handled", "ASAuthorizationErrorNotHandled"}, "Connexion Apple non aboutie. Réessayez."},
                  {{"not_interactive", "ASAuthorizationErrorNotInteractive"},
                      "Connexion Apple indisponible pour le moment. Réessayez."},
                  {{"invalid_response", "ASAuthorizationErrorInvalidResponse"}, "Réponse Apple invalide. Réessayez."},
                  {{"failed", "ASAuthorizationErrorFailed", "unknown", "ASAuthorizationErrorUnknown"},
                      "Échec de la connexion Apple. Réessayez."}}}),
      _config(std::move(config))
{
}

SignInResult AppleSignIn::_proof(const Json& answer) const
{
    return {.id_token = answer.is_string() ? answer.get<std::string>() : ""};
}

Task<SignInResult> AppleSignIn::_fall_back()
{
    auto& flow = add<AppleOAuthBrowser>(_config);
    SignInResult result = co_await flow.sign_in_async();
    flow.queue_free();
    co_return result;
}
