#pragma once
#include "engine/scene/node.h"

class ConfirmModal;

/// Signs the player out, deletes everything from this device except for the settings, and restarts the game (phones
/// only close it). Once the player has confirmed, all of this happens, whatever screens are opened or closed in the
/// meantime.
class AccountLogout : public Node {
public:
    AccountLogout();
    /// Also true if the player is offline and the account is only known on this device.
    static bool can_logout();
    /// Returns false if the player cancels. Nothing has changed then.
    Task<bool> run_async();

private:
    ConfirmModal& _confirm;
};
