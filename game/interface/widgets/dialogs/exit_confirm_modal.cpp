/*
 * Asks before the game quits: the first button ends the program through the Device service, the
 * second just hides the dialog.
 */
#include "game/interface/widgets/dialogs/exit_confirm_modal.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"

ExitConfirmModal::ExitConfirmModal()
{
    lay_out(360).add<Label>("Le plateau t'attendra ici.", "BodyM").set_wrap(true);
    set_header("Quitter le jeu ?", false);
    set_actions("Quitter", "Annuler");
    tertiary_pressed.connect(this, &ExitConfirmModal::hide);
    primary_pressed.connect(this, [] { service<Device>().quit(); });
    primary_button()->set_name("QuitButton");
    tertiary_button()->set_name("CancelButton");
}

void ExitConfirmModal::open()
{
    show();
    // Focus goes to the cancel button, so a hasty confirm key doesn't quit the game.
    find<Button>("CancelButton")->grab_focus();
}
