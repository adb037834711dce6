#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

/// Asks the player to accept the terms of use. Only an answer closes the dialog, which is then deleted.
class TermsAcceptanceModal : public ModalBase {
public:
    TermsAcceptanceModal();
    void open() { show(); }
    bool can_dismiss_on_outside_click() const override { return false; }

    /// Emitted after the answer was saved.
    Signal<> accepted;
    Signal<> declined;

protected:
    void _dismiss() override;
};
