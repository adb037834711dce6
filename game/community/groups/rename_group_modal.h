#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

class TextField;

/// Asks for a new name for a group. The caller sends it, and shows here why it was refused.
class RenameGroupModal : public ModalBase {
public:
    RenameGroupModal();
    /// Returns the name without blanks at its ends, or "" if the player cancels.
    Task<std::string> ask(std::string current_name);
    /// Shows the dialog again with the player's input. `answered` is then emitted once more.
    void show_error(const std::string& message);

    Signal<std::string> answered;

protected:
    void _dismiss() override;

private:
    void _open();
    void _refresh();
    void _save();

    TextField& _name;
    Label& _error;
    std::string _answer;
    bool _is_pending = false;
};
