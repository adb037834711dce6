/*
 * Changes the player's balances for tests. Coins, gems and experience all go through _change(),
 * which asks the server and returns its reply as a task, while energy is changed directly in
 * EnergyManager.
 */
#include "tools/gallery/workshop/debug/debug_balances.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/energy_manager.h"

// The word in `how` becomes a key of the request: _change("coins", "add", 100) sends "currency" as
// "coins" and "add" as 100.
static Task<Json> _change(const char* currency, const char* how, int amount)
{
    return service<EconomyManager>().call_server_async("rpc_economy_debug", {{"currency", currency}, {how, amount}});
}

Task<Json> debug_add_coins(int amount)
{
    return _change("coins", "add", amount);
}

Task<Json> debug_set_coins(int amount)
{
    // A balance can't be set below 0, whereas debug_add_coins() accepts negative amounts in order
    // to take coins away.
    return _change("coins", "set", std::max(amount, 0));
}

Task<Json> debug_add_gems(int amount)
{
    return _change("gems", "add", amount);
}

Task<Json> debug_set_gems(int amount)
{
    return _change("gems", "set", std::max(amount, 0));
}

Task<Json> debug_add_xp(int amount)
{
    return _change("xp", "add", amount);
}

Task<Json> debug_set_xp(int amount)
{
    return _change("xp", "set", std::max(amount, 0));
}

void debug_set_energy(int wanted)
{
    auto& energy = service<EnergyManager>();
    wanted = std::clamp(wanted, 0, energy.get_max_energy());
    // Energy goes down match by match. The loop also ends when EnergyManager refuses, as it would
    // otherwise never stop.
    while (energy.get_energy() > wanted && energy.consume_for_match("")) { }
    // Only a shortfall is granted. The time in the text tells grants made at different moments
    // apart.
    if (const int missing = wanted - energy.get_energy(); missing > 0)
        energy.grant_energy(missing, fmt::format("debug {}", Tree::current().clock().microseconds()));
}
