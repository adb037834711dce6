#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

class ButtonGroup;
class FriendPicker;
class TextField;

/// Forms a group: its name, its picture, and whom to invite at once.
class CreateGroupModal : public ModalBase {
public:
    CreateGroupModal();
    void open();
    /// At once, without its animation.
    void close() { hide(); }

private:
    Task<> _create();
    void _refresh();

    TextField& _name;
    std::shared_ptr<ButtonGroup> _avatars;
    Label& _error;
    FriendPicker& _friends;
    bool _is_done = false; ///< the group is there, or on its way; only closing is left
};
