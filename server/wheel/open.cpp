/*
 * Opens the wheel's calls to clients and turns their JSON into calls on `FortuneWheel`. For a call
 * with arguments, a `...Wish` or `WheelClaims` struct reads and checks them in `read`; the handler
 * then acts for the user of the call. The rules of spins, prizes and advertisements are kept by
 * the `FortuneWheel` part, which answers with an empty refusal on success or with a key that is
 * passed on to the client. Handlers that change the wheel describe it again afterwards, so that
 * the reply shows the new state.
 */
#include "server/wheel/open.h"
#include "engine/base/text.h"
#include "server/wheel/fortune_wheel.h"
#include "server/wheel/wheel_luck.h"

namespace {

/// There is only one wheel.
struct WheelWish {
    std::string wheel_id;
    // A request that names another wheel is refused here, so the handlers don't compare the id
    // again.
    void read(Given& given)
    {
        given.id("wheel_id", wheel_id);
        if (wheel_id != WheelRules::shared().id)
            given.refuse("wheel_not_active");
    }
};

// `read` isn't virtual: this one hides that of `WheelWish`, which must be called explicitly or the
// wheel's id would go unchecked.
struct SpinWish : WheelWish {
    std::string request_id, forced;
    void read(Given& given)
    {
        WheelWish::read(given);
        given.id("request_id", request_id);
        // Read in every environment, but `_spin` drops it outside development.
        given.text("debug_force", forced, 0, 20);
    }
};

struct WheelClaims {
    std::vector<std::string> ids;
    void read(Given& given)
    {
        // A longer list doesn't fit into one request, which bounds the work of `_claim`.
        constexpr int MOST = 20;
        Json claims = Json::array();
        given.list("claims", claims, MOST);
        for (const Json& claim : claims) // clients also send whether the player owned the item, which is known here
            ids.push_back(text_in(claim, "transaction_id"));
    }
};

struct WheelAdWish : WheelWish {
    std::string nonce;
    void read(Given& given)
    {
        WheelWish::read(given);
        given.id("nonce", nonce);
    }
};

// The defaults describe 1 spin from the source "EVENT" and a simulation without the guarantee.
struct WheelDebugWish {
    std::string action, source = "EVENT";
    int count = 1;
    bool with_pity = false;
    void read(Given& given)
    {
        constexpr int MOST = 100'000;
        given.choice("action", action, {"grant_spins", "reset", "simulate"});
        given.choice("source", source, {"FREE", "PASS", "AD", "EVENT"});
        given.number("count", count, 1, MOST);
        given.flag("with_pity", with_pity);
    }
};

}

static FortuneWheel& _wheel(const Call& call)
{
    return call.back_end.part<FortuneWheel>();
}

static Reply _state(Call& call)
{
    return {{"serverTimeMs", call.now()}, {"debug", call.back_end.settings.is_development},
        {"wheels", Json::array({_wheel(call).describe(call.user_id())})},
        {"pending", _wheel(call).unclaimed(call.user_id())}};
}

// The request's id is handed on with the spin, and `replayed` tells the client whether the result
// is that of an earlier request.
static Reply _spin(Call& call, const SpinWish& wish)
{
    // Outside development an empty text is passed, which means that no result is forced.
    const bool can_force = call.back_end.settings.is_development;
    auto [refusal, result, is_replayed] =
        _wheel(call).spin(call.user_id(), wish.request_id, can_force ? wish.forced : "");
    if (!refusal.empty())
        return refuse(refusal);
    return {{"transaction", std::move(result)}, {"wheel", _wheel(call).describe(call.user_id())},
        {"replayed", is_replayed}};
}

static Reply _claim(Call& call, const WheelClaims& wish)
{
    // The value returned by `claim` is used as an index, so the order must stay the same as in the
    // enumeration.
    constexpr std::array NAMES{"claimed", "alreadyClaimed", "unknown"}; // as in `FortuneWheel::Claim`
    // The three lists exist from the start, so a client finds each of them even if it is empty.
    Json results{{NAMES[0], Json::array()}, {NAMES[1], Json::array()}, {NAMES[2], Json::array()}};
    for (const std::string& id : wish.ids)
        results[NAMES[_wheel(call).claim(call.user_id(), id)]].push_back(id);
    return call.back_end.part<Economy>().answer(call, results);
}

// The wish isn't used here, but its type makes `read` check the wheel's id.
static Reply _begin_ad(Call& call, const WheelWish&)
{
    std::string nonce = _wheel(call).begin_ad(call.user_id());
    // An empty nonce is how `begin_ad` reports that no further advertisement is allowed.
    if (nonce.empty())
        return refuse("ad_limit_reached");
    // The client gets the shortest watching time from the same constant as the server, and sends
    // the nonce back to `_complete_ad`.
    return {{"nonce", std::move(nonce)}, {"minWatchSec", FortuneWheel::LEAST_SECONDS_WATCHED}};
}

static Reply _complete_ad(Call& call, const WheelAdWish& wish)
{
    const std::string refusal = _wheel(call).complete_ad(call.user_id(), wish.nonce);
    if (!refusal.empty())
        return refuse(refusal);
    return {{"wheel", _wheel(call).describe(call.user_id())}};
}

static Reply _debug(Call& call, const WheelDebugWish& wish)
{
    // Returns before anything of the player is touched: a simulation has its own luck and gives
    // nothing.
    if (wish.action == "simulate")
        return {{"report", simulate_wheel(wish.count, wish.with_pity)}};
    if (wish.action == "reset")
        _wheel(call).reset(call.user_id());
    // `i` becomes a `Source`, so `SOURCES` must have the order of that enumeration. Its names are
    // compared in upper case, as the request spells them. After "reset" the loop's condition is
    // false at once.
    for (std::size_t i = 0; wish.action == "grant_spins" && i < FortuneWheel::SOURCES.size(); i++)
        if (upper(FortuneWheel::SOURCES[i]) == wish.source)
            _wheel(call).give_spins(call.user_id(), FortuneWheel::Source(i), wish.count);
    return {{"wheel", _wheel(call).describe(call.user_id())}};
}

void open_wheel(BackEnd& back_end)
{
    // The handlers look this part up, so it is started before they are added.
    back_end.start<FortuneWheel>(back_end);
    Calls& calls = back_end.calls;
    calls.add("rpc_fortune_wheel_state", _state, {.is_loud = true});
    calls.add("rpc_fortune_wheel_spin", _spin, {.feature = "fortune_wheel", .is_loud = true});
    calls.add("rpc_fortune_wheel_claim", _claim, {.is_loud = true});
    calls.add(
        "rpc_fortune_wheel_ad_begin", _begin_ad, {.feature = "fortune_wheel", .rate = {0.01, 10}, .is_loud = true});
    calls.add("rpc_fortune_wheel_ad_complete", _complete_ad, {.is_loud = true});
    // Elsewhere the call doesn't exist at all, as it can give spins and reset a player.
    if (back_end.settings.is_development)
        calls.add("rpc_fortune_wheel_debug", _debug, {.is_loud = true});
}
