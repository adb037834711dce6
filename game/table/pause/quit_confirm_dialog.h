#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

/// Asks whether to leave the match, and offers to save it first.
class QuitConfirmDialog : public ModalBase {
public:
    QuitConfirmDialog();
    /// `is_lost` adds a warning that the match will be lost.
    void open(bool can_offer_save = false, bool is_lost = true);

    // One of these is emitted after the dialog has closed
    Signal<> confirmed; ///< leave without saving
    Signal<> save_requested; ///< save, then leave
    Signal<> cancelled;

private:
    void _dismiss() override;
    void _answer(Signal<>& answer);

    Label& _message;
    Button& _quit_unsaved;
};
