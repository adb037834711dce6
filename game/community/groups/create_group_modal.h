#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

class ButtonGroup;
class FriendPicker;
class TextField;

/// Lets the player create a group: its name, its picture, and the friends to invite.
class CreateGroupModal : public ModalBase {
public:
    CreateGroupModal();
    void open();
    /// Closes the dialog without its animation.
    void close() { hide(); }

private:
    Task<> _create();
    void _refresh();

    TextField& _name;
    std::shared_ptr<ButtonGroup> _avatars;
    Label& _error;
    FriendPicker& _friends;
    std::string _reference; ///< sent with every attempt, so that a lost reply can't create a second group
    bool _is_done = false; ///< the group exists or is being created; the dialog can only be closed
};
