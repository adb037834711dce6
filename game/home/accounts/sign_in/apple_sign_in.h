#pragma once
#include "game/home/accounts/sign_in/apple_oauth_browser.h"
#include "game/home/accounts/sign_in/provider_sign_in.h"

/// Signs in with Apple: with the plug-in or, if there is none, in the browser.
class AppleSignIn final : public ProviderSignIn {
public:
    explicit AppleSignIn(AppleAuthConfig config = AppleAuthConfig::load());
    bool is_available() const override { return has_plugin() || _config.has_web_credentials(); }

private:
    SignInResult _proof(const Json& answer) const override;
    Task<SignInResult> _fall_back() override;

    const AppleAuthConfig _config;
};
