#pragma once
#include "engine/base/task.h"
#include <string>

/// Being somebody whom others know again. Provided by the room for accounts; without it everybody plays as a guest.
class PlayerAccount {
public:
    /// Asks for the name that others shall see, in a dialog over the current screen; "" when the player gives none.
    virtual Task<std::string> ask_for_name() = 0;
    /// Asks whether he means it, and begins the game anew as a guest's; false: he stays.
    virtual Task<bool> sign_out() = 0;

protected:
    ~PlayerAccount() = default;
};
