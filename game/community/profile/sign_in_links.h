#pragma once
#include "game/interface/widgets/kit/tray.h"

/// The providers with which the player can sign in to their account. Pressing one links it to the account, or unlinks
/// it.
class SignInLinks : public Tray {
public:
    SignInLinks();

    void refresh();

    Signal<std::string> status_changed; ///< progress and result, as a text for the player

private:
    void ready() override;
    Task<> _press(std::size_t provider);
};
