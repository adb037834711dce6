#pragma once
#include "engine/base/task.h"
#include <string>

/// The player's account. The accounts module provides it as a service; without it, everybody plays as a guest.
class PlayerAccount {
public:
    /// Asks for the name that other players see, in a dialog over the current screen. Returns "" if the player cancels.
    virtual Task<std::string> ask_for_name() = 0;
    /// Signs the player out and restarts the game for a guest. Returns false if the player cancels.
    virtual Task<bool> sign_out() = 0;

protected:
    ~PlayerAccount() = default;
};
