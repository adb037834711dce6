#pragma once
#include "game/home/accounts/sign_in/provider_sign_in.h"

/// Signs in with Game Center. Only available with its plug-in.
class GameCenterSignIn final : public ProviderSignIn {
public:
    GameCenterSignIn();
    bool is_available() const override { return has_plugin(); }

private:
    SignInResult _proof(const Json& answer) const override { return {.payload = answer}; }
    Task<SignInResult> _fall_back() override { co_return SignInResult(); }
};
