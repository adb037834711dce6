#pragma once
#include "engine/scene/node.h"

class ConfirmModal;

/// Deletes the player's account, clears what the device keeps of it, and starts the game anew. Once begun, it comes to
/// its end and tells the player, whatever he opens meanwhile.
class AccountRemoval : public Node {
public:
    AccountRemoval();
    void begin();
    bool is_running() const { return _is_running; }
    Signal<> running_changed;

private:
    Task<> _remove();
    void _set_running(bool is_running);

    ConfirmModal& _notice;
    bool _is_running = false;
};
