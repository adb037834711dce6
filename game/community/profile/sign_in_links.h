#pragma once
#include "game/interface/widgets/kit/tray.h"

/// The providers by which the player can sign in to his account, too: a press ties one to it, or unties it.
class SignInLinks : public Tray {
public:
    SignInLinks();

    void refresh();

    Signal<std::string> told; ///< how it goes, for the player

private:
    void ready() override;
    Task<> _press(std::size_t provider);
};
