#pragma once
#include "game/home/accounts/sign_in/auth_config.h"
#include "game/home/accounts/sign_in/browser_sign_in.h"

/// Signs in with Google. A code that somebody intercepts is useless without the verifier, which the game keeps until it
/// exchanges the code for a token.
class GoogleOAuthBrowser final : public BrowserSignIn {
public:
    static constexpr std::string_view SCOPE = "openid email profile";

    explicit GoogleOAuthBrowser(GoogleAuthConfig config) : BrowserSignIn("Google"), _config(std::move(config)) { }
    Task<SignInResult> sign_in_async() override;
    /// Cancels the sign-in, unless the browser has already been redirected.
    void cancel() { _cancelled = true; }

private:
    bool _is_own_state(const std::string& state) const override { return state == _state; }
    std::string_view _refusal_code() const override { return "access_denied"; }

    const GoogleAuthConfig _config;
    std::string _state;
};
