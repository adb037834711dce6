/*
 * Turns a dialog into a question that can be awaited. The buttons record the answer in _current,
 * _dismiss() hides the dialog and emits it once, and ask() resumes with that value.
 */
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/hasty_tap.h"

ConfirmModal::ConfirmModal() : _message(lay_out().add<Label>("", "BodyM"))
{
    _message.set_name("MessageLabel");
    _message.set_wrap(true);
    primary_pressed.connect(this, [this] {
        // Must be set before the dialog closes, since _dismiss() emits _current.
        _current = CONFIRMED;
        dismiss();
    });
    tertiary_pressed.connect(this, [this] { _current = DECLINED; });
}

Task<ConfirmModal::Answer> ConfirmModal::ask(
    std::string question, std::string message, std::string confirm_text, std::string cancel_text, bool destructive)
{
    if (_is_pending)
        _dismiss(); // the previous question must not get the answer to this one
    // Closing without a button leaves this value in place as the answer.
    _current = DISMISSED;
    _is_pending = true;
    set_header(std::move(question));
    set_optional_text(_message, std::move(message));
    set_actions(std::move(confirm_text), std::move(cancel_text));
    primary_button()->set_variation(destructive ? "CtaDestructive" : "CtaPrimary");
    show();
    ignore_hasty_taps(*primary_button());
    co_return co_await answered;
}

void ConfirmModal::_dismiss()
{
    hide();
    // The flag falls before the signal, so a second call emits nothing and a listener may ask
    // again at once.
    if (std::exchange(_is_pending, false))
        answered.emit(_current);
}
