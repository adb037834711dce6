#pragma once
#include "game/home/accounts/sign_in/google_oauth_browser.h"
#include "game/home/accounts/sign_in/provider_sign_in.h"

/// Signs in with Google. A new call replaces one that is still waiting for the browser, because the player may have
/// closed the page in the meantime.
class GoogleSignIn final : public ProviderSignIn {
public:
    explicit GoogleSignIn(GoogleAuthConfig config = GoogleAuthConfig::load());
    bool is_available() const override;
    Task<SignInResult> sign_in_async() override;

private:
    bool _is_configured() const override { return _config.has_android_credentials(); }
    std::vector<Json> _plugin_arguments() const override { return {_config.web_client_id}; }
    SignInResult _proof(const Json& answer) const override;
    Task<SignInResult> _fall_back() override;

    const GoogleAuthConfig _config;
    Weak<GoogleOAuthBrowser> _browser_flow;
};
