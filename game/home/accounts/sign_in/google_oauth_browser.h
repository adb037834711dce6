#pragma once
#include "game/home/accounts/sign_in/auth_config.h"
#include "game/home/accounts/sign_in/browser_sign_in.h"

/// Signs in at Google: whoever catches the code on its way cannot use it without the verifier, which never leaves the
/// game before.
class GoogleOAuthBrowser final : public BrowserSignIn {
public:
    static constexpr std::string_view SCOPE = "openid email profile";

    explicit GoogleOAuthBrowser(GoogleAuthConfig config) : BrowserSignIn("Google"), _config(std::move(config)) { }
    Task<SignInResult> sign_in_async() override;
    /// Gives up, if the browser has not come back yet.
    void cancel() { _cancelled = true; }

private:
    bool _is_own_state(const std::string& state) const override { return state == _state; }
    std::string_view _refusal_word() const override { return "access_denied"; }

    const GoogleAuthConfig _config;
    std::string _state;
};
