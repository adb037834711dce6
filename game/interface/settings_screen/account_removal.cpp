/*
 * Runs the removal of an account as one coroutine: ask the server, wipe the local data, tell the
 * player, restart. It uses its own dialog on its own layer, so it doesn't depend on the settings
 * screen staying open. A refusal changes nothing on the device and allows another attempt.
 */
#include "game/interface/settings_screen/account_removal.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/platform/own_arguments.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/settings_screen/settings_offers.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"

AccountRemoval::AccountRemoval() : _notice(add<Layer>(NavStack::LAYER).add<ConfirmModal>()) { }

void AccountRemoval::begin()
{
    if (!_is_running)
        _remove();
}

void AccountRemoval::_set_running(bool is_running)
{
    _is_running = is_running;
    running_changed.emit();
}

Task<> AccountRemoval::_remove()
{
    // Set before the first co_await, so that a second begin() does nothing while the answer is
    // pending.
    _set_running(true);
    const auto& offers = service<SettingsOffers>();
    const SettingsOffers::Answer answer = co_await offers.delete_account();
    if (!answer.ok) {
        _set_running(false);
        co_await _notice.ask("Suppression impossible", answer.error, "OK", "");
        co_return;
    }
    // Wiped before the dialog, so the data is gone even if the player never presses "OK".
    offers.wipe_local_profile();
    auto& device = service<Device>();
    const bool restarts = !device.facts().is_phone;
    co_await _notice.ask("Compte supprimé",
        tr("Ton compte et ses données ont été effacés. ")
            + tr(restarts ? "Le jeu va redémarrer." : "Le jeu va se fermer ; rouvre-le pour repartir de zéro."),
        "OK", "");
    offers.wipe_local_profile(); // again, for data written meanwhile
    device.restart(own_arguments());
}
