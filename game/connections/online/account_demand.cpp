#include "game/connections/online/account_demand.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"

static constexpr char TRY_AGAIN[] = "Réessayer";

EmptyWords AccountDemand::words(std::string what_for, std::string way, std::string title)
{
    if (service<BackendTransport>().has_account())
        return {"antenna", "Pas de connexion", "Vérifie ta connexion, puis réessaie.", TRY_AGAIN};
    return {"lock", std::move(title), std::move(what_for), is_open<AccountDoor>() ? std::move(way) : ""};
}

Task<> AccountDemand::answer(EmptyState& empty)
{
    constexpr double SEEN = 0.5; // without any network it fails at once
    auto& transport = service<BackendTransport>();
    if (!transport.has_account())
        co_return service<NavStack>().push(std::string(AccountDoor::SCENE));
    empty.set_action_text("Connexion…");
    co_await seconds(SEEN, Pace::REAL);
    if (!co_await transport.ensure_online_ready_async())
        empty.set_action_text(TRY_AGAIN);
}
