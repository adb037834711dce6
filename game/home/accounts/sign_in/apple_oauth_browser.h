#pragma once
#include "game/home/accounts/sign_in/auth_config.h"
#include "game/home/accounts/sign_in/browser_sign_in.h"

/// Signs in with Apple, which redirects the browser to a page of the game's publisher. That page redirects to this
/// device, at the port that is part of the state.
class AppleOAuthBrowser final : public BrowserSignIn {
public:
    explicit AppleOAuthBrowser(AppleAuthConfig config) : BrowserSignIn("Apple"), _config(std::move(config)) { }
    Task<SignInResult> sign_in_async() override;

    struct State {
        std::string nonce;
        int port = 0;
    };
    static std::string build_state(const std::string& nonce, int port);
    static State split_state(const std::string& state);

private:
    bool _is_own_state(const std::string& state) const override { return split_state(state).nonce == _nonce; }
    std::string_view _refusal_code() const override { return "user_cancelled_authorize"; }

    const AppleAuthConfig _config;
    std::string _nonce;
};
