#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

/// Asks a question and waits for the answer:
///
///     if (co_await _question.ask("Quitter le salon ?", "", "Quitter") == ConfirmModal::CONFIRMED) …
class ConfirmModal : public ModalBase {
public:
    /// DISMISSED: closed without an answer.
    enum Answer { CONFIRMED, DECLINED, DISMISSED };

    ConfirmModal();

    /// An empty `cancel_text` leaves out the second button. `destructive` warns by the colour of the first. A question
    /// that is still open is closed and gets the answer DISMISSED.
    Task<Answer> ask(std::string question, std::string message, std::string confirm_text,
        std::string cancel_text = "Annuler", bool destructive = false);
    Signal<Answer> answered;

protected:
    void _dismiss() override;

private:
    Label& _message;
    Answer _current = DISMISSED;
    bool _is_pending = false;
};
