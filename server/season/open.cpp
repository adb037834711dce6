#include "server/season/open.h"
#include "server/season/season_pass.h"

namespace {

struct TierWish {
    bool all = false;
    int tier = 0;
    std::string track = "free";
    void read(Given& given)
    {
        given.flag("all", all);
        if (all)
            return;
        given.number("tier", tier, 1, 1000);
        given.choice("track", track, {"free", "premium"});
    }
};

}

static SeasonPass& _pass(const Call& call)
{
    return call.back_end.part<SeasonPass>();
}

static Reply _claim(Call& call, const TierWish& wish)
{
    auto& economy = call.back_end.part<Economy>();
    if (wish.all) {
        _pass(call).claim_all(call.user_id());
        return economy.answer(call);
    }
    const PassTierDefinition* tier = PassTierCatalog::shared().find(wish.tier);
    if (!tier)
        return refuse("unknown_tier", 404);
    const auto outcome = _pass(call).claim(call.user_id(), *tier, wish.track == "premium");
    if (outcome == SeasonPass::NOT_REACHED || outcome == SeasonPass::NOT_PREMIUM)
        return refuse(outcome == SeasonPass::NOT_REACHED ? "not_reached" : "premium_required", 409,
            economy.state(call.user_id()));
    return economy.answer(call, {{"replayed", outcome == SeasonPass::REPEATED}});
}

static Reply _claim_prestige(Call& call)
{
    _pass(call).claim_prestige(call.user_id());
    return call.back_end.part<Economy>().answer(call);
}

static Reply _unlock_premium(Call& call)
{
    auto& economy = call.back_end.part<Economy>();
    return _pass(call).unlock_premium(call.user_id())
        ? economy.answer(call)
        : refuse("insufficient_funds", 409, economy.state(call.user_id()));
}

void open_season(BackEnd& back_end)
{
    back_end.provide<EconomyViewPart>(back_end.start<SeasonPass>(back_end));
    back_end.calls.add("rpc_economy_claim_pass", _claim);
    back_end.calls.add("rpc_economy_claim_prestige", _claim_prestige);
    back_end.calls.add("rpc_economy_unlock_premium", _unlock_premium);
}
