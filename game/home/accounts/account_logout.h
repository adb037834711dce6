#pragma once
#include "engine/scene/node.h"

class ConfirmModal;

/// Signs the player out, and deletes everything from this device except for the settings. Once the player has
/// confirmed, this is completed no matter what is opened or closed in the meantime.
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
