#pragma once
#include "engine/scene/node.h"

class ConfirmModal;

/// Deletes the player's account and the data that the device keeps of it, then restarts the game, or ends it on phones.
/// Once started, the removal runs to its end and shows the player the result, whatever screen is open by then.
class AccountRemoval : public Node {
public:
    AccountRemoval();
    /// Starts the removal without asking the player first. Does nothing while one is running.
    void begin();
    bool is_running() const { return _is_running; }
    Signal<> running_changed;

private:
    Task<> _remove();
    void _set_running(bool is_running);

    ConfirmModal& _notice;
    bool _is_running = false;
};
