/*
 * Asks a question with two or three buttons and turns the answer into one signal, which _answer()
 * sends once the dialog is hidden.
 */
#include "game/table/pause/quit_confirm_dialog.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/part.h"

// Members are initialized in the order of their declaration, so lay_out() runs for `_message`
// before find() looks for the row of actions.
QuitConfirmDialog::QuitConfirmDialog()
    : _message(lay_out(620).add<Label>("La partie en cours sera perdue si tu retournes au menu maintenant.", "BodyM")),
      _quit_unsaved(add_part<Button>(*find(ACTIONS_NODE), "QuitUnsavedButton", "Quitter sans sauvegarder"))
{
    set_name("QuitConfirmDialog");
    _message.set_wrap(true);
    set_header("Quitter la partie ?", false);
    _quit_unsaved.parent()->move_child(_quit_unsaved, 0);
    _quit_unsaved.pressed.connect(this, [this] { _answer(confirmed); });
    // The main button saves only while the other button is offered. That is checked before
    // _answer() hides the dialog.
    primary_pressed.connect(this, [this] { _answer(_quit_unsaved.is_visible() ? save_requested : confirmed); });
}

void QuitConfirmDialog::open(bool can_offer_save, bool is_lost)
{
    _quit_unsaved.set_visible(can_offer_save);
    _message.set_visible(is_lost);
    set_actions(can_offer_save ? "Sauvegarder et quitter" : "Quitter", "Annuler");
    show();
    tertiary_button()->grab_focus();
}

void QuitConfirmDialog::_answer(Signal<>& answer)
{
    hide();
    answer.emit();
}

void QuitConfirmDialog::_dismiss()
{
    _answer(cancelled);
}
