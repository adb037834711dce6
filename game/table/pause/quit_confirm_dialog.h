#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

/// Asks whether to leave the match, and offers to save it first.
class QuitConfirmDialog : public ModalBase {
public:
    QuitConfirmDialog();
    /// `is_lost`: there is something in the match that nobody will get back.
    void open(bool can_offer_save = false, bool is_lost = true);

    // One of them, once the dialog is gone
    Signal<> confirmed; ///< leave without saving
    Signal<> save_requested; ///< save, then leave
    Signal<> cancelled;

private:
    void _dismiss() override;
    void _answer(Signal<>& answer);

    Label& _message;
    Button& _quit_unsaved;
};
