/*
 * Chooses between asking for an account and reporting a missing network. The account is checked
 * again when the button is pressed, so the answer follows the current state and not the text on
 * screen.
 */
#include "game/connections/online/account_demand.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"

static constexpr char TRY_AGAIN[] = "Réessayer";

EmptyWords AccountDemand::words(std::string what_for, std::string button)
{
    if (service<BackendTransport>().has_account())
        return no_network();
    // Without an open account screen there is nowhere to lead, so the button's text stays empty.
    return {"lock", "Un compte est requis", std::move(what_for), is_open<AccountDoor>() ? std::move(button) : ""};
}

Task<> AccountDemand::answer(EmptyState& empty)
{
    if (service<BackendTransport>().has_account())
        return try_again(empty);
    service<NavStack>().push(std::string(AccountDoor::SCENE));
    return {};
}

EmptyWords AccountDemand::no_network()
{
    return {"antenna", "Pas de connexion", "Vérifie ta connexion, puis réessaie.", TRY_AGAIN};
}

Task<> AccountDemand::try_again(EmptyState& empty)
{
    constexpr double SEEN = 0.5; // the text stays readable: without a network, the attempt fails at once
    empty.set_action_text("Connexion…");
    co_await seconds(SEEN, Pace::REAL);
    // Only a failure restores the button's text. `empty` must still exist after both waits.
    if (!co_await service<BackendTransport>().ensure_online_ready_async())
        empty.set_action_text(TRY_AGAIN);
}
