/*
 * Starts the parts of the economy and connects the client calls to them. A handler gets its input
 * already read into a wish, lets `Economy` move the money, and replies with the player's new
 * state. Refused purchases carry the state as well where the client's own picture may be out of
 * date.
 */
#include "server/economy/open.h"
#include "engine/base/secrets.h"
#include "game/shared/goods/looks.h"
#include "server/economy/ad_calls.h"
#include "server/economy/winnings.h"

namespace {

struct PurchaseWish {
    std::string item;
    void read(Given& given) { given.id("item_id", item); }
};

struct GrantWish {
    std::string grant_id;
    void read(Given& given) { given.id("grant_id", grant_id); }
};

struct DebugWish {
    std::string currency;
    // A `set` of -1 means that none is wanted, and `add` counts. 0 is a real value and empties the
    // balance.
    std::int64_t add = 0, set = -1;
    void read(Given& given)
    {
        constexpr std::int64_t MOST = 1'000'000'000;
        given.choice("currency", currency, {"coins", "gems", "fragments", "xp", "identity"});
        given.number("add", add, -MOST, MOST);
        given.number("set", set, -1, MOST);
    }
};

}

static Economy& _economy(const Call& call)
{
    return call.back_end.part<Economy>();
}

static Reply _state(Call& call)
{
    return _economy(call).state(call.user_id());
}

static Reply _purchase(Call& call, const PurchaseWish& wish)
{
    const Good* good = find_good(wish.item);
    // Developers can buy goods that players don't see yet.
    if (!good || !good->has_price() || !(good->is_drawn || call.back_end.settings.is_development))
        return refuse("unknown_item", 404);
    // Both times are compared as text, which gives the order in time as long as they are written
    // in the same form. A good without `expires_at` doesn't expire.
    if (!good->expires_at.empty() && iso_time(call.now()) >= good->expires_at)
        return refuse("expired");
    // The state tells the client whether the purchase was made, if the reply to an earlier call got lost.
    if (_economy(call).owns(call.user_id(), good->id))
        return refuse("already_owned", 409, _economy(call).state(call.user_id()));
    const Worth price{.coins = good->price_coins, .gems = good->price_gems, .item = good->id};
    // With the good's id as reference, the shop can charge a player only once for it. REPEATED
    // passes as success.
    if (_economy(call).charge(call.user_id(), price, "shop", good->id) == Economy::REFUSED)
        return refuse("insufficient_funds", 409, _economy(call).state(call.user_id()));
    return _economy(call).answer(call);
}

static Reply _claim_grant(Call& call, const GrantWish& wish)
{
    const auto reward = _economy(call).claim_grant(call.user_id(), wish.grant_id);
    return reward ? _economy(call).answer(call, {{"reward", as_json(*reward)}}) : refuse("expired", 404);
}

/// Gives the player all decorations for player cards. If `gives` is false, takes away those that were given like this.
static Reply _debug_identity(Call& call, bool gives)
{
    // Touches only rows from "debug", so goods bought in the shop stay. The loop below then does
    // nothing.
    if (!gives)
        _economy(call).take_back_items(call.user_id(), "debug");
    for (const CosmeticItemDefinition& item : CustomizationCatalog::shared().all())
        if (gives && !_economy(call).owns(call.user_id(), item.id))
            _economy(call).pay(call.user_id(), {.item = item.id}, "debug", item.id);
    return _economy(call).answer(call);
}

static Reply _debug(Call& call, const DebugWish& wish)
{
    if (wish.currency == "identity")
        return _debug_identity(call, wish.add > 0);
    const std::map<std::string, std::int64_t Worth::*> currencies{
        {"coins", &Worth::coins}, {"gems", &Worth::gems}, {"fragments", &Worth::fragments}, {"xp", &Worth::xp}};
    const auto currency = currencies.at(wish.currency);
    const std::int64_t has = _economy(call).purse(call.user_id()).*currency;
    // Never takes more than the player has, as `charge` would refuse that. With 300 coins, `set`
    // 100 gives -200, and `add` -500 gives -300, which leaves 0.
    const std::int64_t change = std::max(wish.set >= 0 ? wish.set - has : wish.add, -has);
    Worth worth;
    worth.*currency = std::abs(change);
    // A new id each time makes each call an event of its own. With a fixed reference, the second
    // one would change nothing.
    if (change >= 0)
        _economy(call).pay(call.user_id(), worth, "debug", secrets::make_id());
    else
        _economy(call).charge(call.user_id(), worth, "debug", secrets::make_id());
    return _economy(call).answer(call);
}

void open_economy(BackEnd& back_end)
{
    back_end.start<Economy>(back_end);
    // Offered as a `MatchExtra`, the interface through which `Winnings` hears that a match has
    // ended.
    back_end.provide<MatchExtra>(back_end.start<Winnings>(back_end));
    add_ad_calls(back_end);

    Calls& calls = back_end.calls;
    calls.add("rpc_economy_state", _state);
    calls.add("rpc_economy_migrate", _state); // there is no older game with data to take over
    calls.add("rpc_economy_purchase", _purchase, {.feature = "shop"});
    calls.add("rpc_economy_claim_grant", _claim_grant);
    // Outside development this call doesn't exist, since it hands out money on request.
    if (back_end.settings.is_development)
        calls.add("rpc_economy_debug", _debug);
}
