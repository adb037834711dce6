#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

class TextField;

/// Asks for the name that other players see. The caller has to save it.
class DisplayNameModal : public ModalBase {
public:
    static constexpr int MIN_LENGTH = 3, MAX_LENGTH = 20;

    DisplayNameModal();
    void open();
    /// Opens the dialog and returns the name, or "" if the player cancels.
    Task<std::string> ask();

    Signal<std::string> confirmed; ///< without spaces at its ends
    Signal<> cancelled;

protected:
    void _dismiss() override;

private:
    void _confirm();

    TextField* _name_field = nullptr;
    Label* _error = nullptr;
    std::string _confirmed_name; ///< until the dialog has closed
    Signal<std::string> _answered;
};
