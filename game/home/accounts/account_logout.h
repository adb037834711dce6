#pragma once
#include "engine/scene/node.h"

class ConfirmModal;

/// Ends the player's account on this device and leaves the game as it was on its first day, but for his settings. Once
/// he has said yes, it comes to its end whatever is opened or closed meanwhile.
class AccountLogout : public Node {
public:
    AccountLogout();
    /// Also when he is offline and only his account is kept here.
    static bool can_logout();
    /// False: he stays, and nothing has changed.
    Task<bool> run_async();

private:
    ConfirmModal& _confirm;
};
