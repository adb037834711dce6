#pragma once
#include "engine/ui/containers.h"
#include "game/interface/widgets/dialogs/modal_base.h"

/// Actions for another player in the room: muting them and, for the host, making them the host or removing them.
/// Removing a player has to be confirmed.
class LobbySeatActionsModal : public ModalBase {
public:
    LobbySeatActionsModal();
    /// `is_host` says whether the local player is the host. Stays closed if there is no action for them.
    void open(const std::string& user_id, const std::string& display_name, bool is_host);

    // Emitted with the player's id
    Signal<std::string> transfer_requested;
    Signal<std::string> kick_requested;

protected:
    void _dismiss() override;

private:
    void _show_confirmation(bool is_shown);
    void _answer(Signal<std::string>& answer);

    Box& _content;
    Column& _actions;
    Column& _confirmation;
    Button &_transfer, &_remove;
    Button& _close;
    Label& _question;
    Button& _cancel;
    std::string _user_id, _display_name;
};

/// Asks for confirmation before the player leaves a private room.
class LeaveLobbyConfirmModal : public ModalBase {
public:
    LeaveLobbyConfirmModal();
    /// `is_host` and `is_alone` describe the player who leaves, and decide which consequence the dialog names.
    void open(bool is_host = false, bool is_alone = false);
    Signal<> confirmed;

private:
    Label& _message;
};
