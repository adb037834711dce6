#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

class TextField;

/// Asks for another name of a group. Whoever asks sends it, and shows here why it was refused.
class RenameGroupModal : public ModalBase {
public:
    RenameGroupModal();
    /// Without blanks at its ends; "" when the player gives none.
    Task<std::string> ask(std::string current_name);
    /// Shows the dialog again, as it was left, and owes a new answer.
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
