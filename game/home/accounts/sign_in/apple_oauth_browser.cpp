#include "game/home/accounts/sign_in/apple_oauth_browser.h"
#include "engine/base/secrets.h"
#include "engine/net/form.h"
#include <charconv>

std::string AppleOAuthBrowser::build_state(const std::string& nonce, int port)
{
    return fmt::format("{}:{}", nonce, port);
}

AppleOAuthBrowser::State AppleOAuthBrowser::split_state(const std::string& state)
{
    const auto colon = state.rfind(':');
    if (colon == std::string::npos)
        return {};
    State parts{state.substr(0, colon)};
    std::from_chars(state.data() + colon + 1, state.data() + state.size(), parts.port);
    return parts;
}

Task<SignInResult> AppleOAuthBrowser::sign_in_async()
{
    constexpr std::size_t NONCE_LENGTH = 24; // 18 random bytes
    if (!_config.has_web_credentials())
        co_return _fail("La connexion Apple par navigateur n'est pas configurée sur cette build.");
    if (const std::string fault = _listen(); !fault.empty())
        co_return _fail(fault);
    _nonce = secrets::make().substr(0, NONCE_LENGTH);
    const Redirect redirect = co_await _await_redirect_async(_config.auth_endpoint + "?"
        + encode_form({
            {"client_id", _config.services_id},
            {"redirect_uri", _config.redirect_uri},
            {"response_type", "code"},
            {"response_mode", "query"},
            {"scope", ""},
            {"state", build_state(_nonce, _port())},
        }));
    if (redirect.code.empty())
        co_return _fail(redirect.error);
    co_return co_await _exchange_code_async(_config.token_endpoint,
        {
            {"client_id", _config.services_id},
            {"client_secret", _config.client_secret_jwt},
            {"code", redirect.code},
            {"grant_type", "authorization_code"},
            {"redirect_uri", _config.redirect_uri},
        });
}
