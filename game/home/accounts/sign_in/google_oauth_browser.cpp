/*
 * Runs Google's authorization code flow with PKCE: the browser carries a challenge and a state to
 * the consent page, and the returned code is exchanged together with the verifier behind the
 * challenge.
 */
#include "game/home/accounts/sign_in/google_oauth_browser.h"
#include "engine/base/secrets.h"
#include "engine/net/form.h"

Task<SignInResult> GoogleOAuthBrowser::sign_in_async()
{
    if (!_config.has_browser_credentials())
        co_return _fail("L'authentification Google n'est pas configurée sur cette build.");
    const std::string verifier = secrets::make();
    // Kept in a member, unlike the verifier, because `_is_own_state` compares it when the redirect
    // arrives.
    _state = secrets::make();
    // The port is known only once the listener is open, so this comes before the redirect address.
    if (const std::string fault = _listen(); !fault.empty())
        co_return _fail(fault);
    const std::string redirect_uri = fmt::format("http://127.0.0.1:{}", _port());
    const Redirect redirect = co_await _await_redirect_async(_config.auth_endpoint + "?"
        + encode_form({
            {"client_id", _config.desktop_client_id},
            {"redirect_uri", redirect_uri},
            {"response_type", "code"},
            {"scope", std::string(SCOPE)},
            {"code_challenge", secrets::pkce_challenge_from_verifier(verifier)},
            {"code_challenge_method", "S256"},
            {"state", _state},
            {"prompt", "select_account"},
        }));
    if (redirect.code.empty())
        co_return SignInResult{.error = redirect.error, .superseded = redirect.superseded};
    // The redirect address must be the same as in the first request, or the exchange is refused.
    co_return co_await _exchange_code_async(_config.token_endpoint,
        {
            {"code", redirect.code},
            {"client_id", _config.desktop_client_id},
            {"client_secret", _config.desktop_client_secret},
            {"code_verifier", verifier},
            {"grant_type", "authorization_code"},
            {"redirect_uri", redirect_uri},
        });
}
