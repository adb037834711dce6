#pragma once
#include "game/home/accounts/sign_in/facebook_device_login.h"
#include "game/home/accounts/sign_in/provider_sign_in.h"

/// Signs in with Facebook: with the plug-in or, if there is none, with a code that the player enters in the browser.
class FacebookSignIn final : public ProviderSignIn {
public:
    explicit FacebookSignIn(FacebookAuthConfig config = FacebookAuthConfig::load());
    bool is_available() const override { return _config.has_credentials(); }
    /// Emitted when the player must enter a code on a page that opens now. Never emitted with the plug-in.
    Signal<FacebookDeviceLogin::Verification> verification_ready;

private:
    std::vector<Json> _plugin_arguments() const override;
    SignInResult _proof(const Json& answer) const override;
    Task<SignInResult> _fall_back() override;

    const FacebookAuthConfig _config;
};
