/*
 * Connects the season pass to the back end and answers the clients' calls about it. The handlers
 * check what was asked, leave the rules and the payments to `SeasonPass`, and then let `Economy`
 * form the answer. Refusals for rewards out of reach or too few gems carry the player's current
 * economy state.
 */
#include "server/season/open.h"
#include "server/season/season_pass.h"

namespace {

struct TierWish {
    bool all = false;
    int tier = 0;
    std::string track = "free";
    void read(Given& given)
    {
        // With "all", the other two fields aren't read, so a client may leave them out.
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

/// The rewards that a call has paid, in the form for clients.
static Json _as_json(const std::vector<PassReward>& rewards)
{
    // Starts as an array, so that a call that paid nothing still sends a list.
    Json claimed = Json::array();
    for (const auto& [tier, premium] : rewards)
        claimed.push_back({{"tier", tier->tier_index}, {"track", premium ? "premium" : "free"},
            {"coins", tier->reward(premium).coin_value}});
    return claimed;
}

static Reply _claim(Call& call, const TierWish& wish)
{
    auto& economy = call.back_end.part<Economy>();
    if (wish.all) {
        const Json claimed = _as_json(_pass(call).claim_all(call.user_id()));
        return economy.answer(call, {{"claimed", claimed}});
    }
    // A number can be within the range that was read and still name no tier.
    const PassTierDefinition* tier = PassTierCatalog::shared().find(wish.tier);
    if (!tier)
        return refuse("unknown_tier", 404);
    const bool premium = wish.track == "premium";
    const auto outcome = _pass(call).claim(call.user_id(), *tier, premium);
    if (outcome == SeasonPass::NOT_REACHED || outcome == SeasonPass::NOT_PREMIUM)
        return refuse(outcome == SeasonPass::NOT_REACHED ? "not_reached" : "premium_required", 409,
            economy.state(call.user_id()));
    // A repeated claim isn't refused, so a client that missed the first answer can ask again. It
    // gets "replayed": true and an empty list, as nothing was paid this time.
    const bool is_repeated = outcome == SeasonPass::REPEATED;
    return economy.answer(call,
        {{"replayed", is_repeated},
            {"claimed", _as_json(is_repeated ? std::vector<PassReward>() : std::vector{PassReward{tier, premium}})}});
}

// Answers in the same way if there was nothing to claim.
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
    // `SeasonPass` takes `Economy` in its constructor, so that part has to be there first.
    // Starting the pass can also end the former season.
    back_end.provide<EconomyViewPart>(back_end.start<SeasonPass>(back_end));
    back_end.calls.add("rpc_economy_claim_pass", _claim);
    back_end.calls.add("rpc_economy_claim_prestige", _claim_prestige);
    back_end.calls.add("rpc_economy_unlock_premium", _unlock_premium);
}
