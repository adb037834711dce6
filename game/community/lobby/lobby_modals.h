#pragma once
#include "engine/ui/containers.h"
#include "game/interface/widgets/dialogs/modal_base.h"

/// What can be done about another player: not to hear him; for the host also to hand the room over to him, or show him
/// the door, after a second thought.
class LobbySeatActionsModal : public ModalBase {
public:
    LobbySeatActionsModal();
    /// Stays closed when there is nothing to do.
    void open(const std::string& user_id, const std::string& display_name, bool is_host);

    // With the player's id
    Signal<std::string> transfer_requested;
    Signal<std::string> kick_requested;

protected:
    void _dismiss() override;

private:
    void _ask(bool is_sure_wanted);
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

/// Asks a player who is about to leave a private room.
class LeaveLobbyConfirmModal : public ModalBase {
public:
    LeaveLobbyConfirmModal();
    void open(bool is_host = false, bool is_alone = false);
    Signal<> confirmed;

private:
    Label& _message;
};
