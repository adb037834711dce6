/*
 * Mirrors the pass as the server reports it and answers questions about it by combining that with
 * the tier definitions. XP, premium access and claimed rewards change only in _apply_server_view.
 * The requests send a call, wait, and then compare the mirror with what was asked to tell what
 * came of it, so the view has to be applied before the call returns. The wishlist is separate: it
 * is changed here, saved in the user's folder and tied to one season.
 */
#include "game/prizes/season/battle_pass_manager.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/shared/goods/season_definition.h"

static constexpr char SAVE_PATH[] = "battle_pass.json";

void BattlePassManager::ready()
{
    const auto saved = user_folder().read_json(SAVE_PATH);
    if (saved && text_in(*saved, "season") == SeasonDefinition::shared().id) // other seasons have other rewards
        for (const Json& wish : list_in(*saved, "wishlist"))
            _wishlist.push_back({int32_in(wish, "tier"), bool_in(wish, "premium")});
    auto& economy = service<EconomyManager>();
    // The signal is connected first, then a view that had arrived earlier is applied by hand. An
    // empty view is skipped here because _apply_server_view takes it for a sign-out and would
    // delete the wishes just loaded.
    economy.server_state_applied.connect(this, &BattlePassManager::_apply_server_view);
    if (const Json& view = economy.get_server_view(); !view.empty())
        _apply_server_view(view);
}

void BattlePassManager::_apply_server_view(const Json& view)
{
    // The view lists all claimed rewards, so the set is rebuilt rather than added to.
    _claimed.clear();
    for (const bool premium : {false, true})
        for (const int tier : ints_in(dictionary_in(view, "passClaimed"), premium ? "premium" : "free"))
            _claimed.insert({tier, premium});
    _prestige_claimed = int32_in(view, "prestigeClaimed");
    // The old values are kept for comparison, and the signals wait until the end. Listeners that
    // ask the manager then find all fields up to date. A view that changes nothing but the claimed
    // rewards emits neither signal.
    const std::int64_t xp = std::exchange(_xp, int_in(view, "xp"));
    const bool was_premium = std::exchange(_premium_unlocked, bool_in(view, "premium"));
    if (view.empty()) { // the player has signed out
        _wishlist.clear();
        user_folder().remove(SAVE_PATH);
    }
    if (xp != _xp)
        xp_changed.emit(_xp);
    if (was_premium != _premium_unlocked)
        premium_state_changed.emit(_premium_unlocked);
}

// ---------------------------------------------------------------------------------------------------------------------
// Rewards

bool BattlePassManager::is_reached(int tier_index) const
{
    const PassTierDefinition* tier = _tiers().find(tier_index);
    // A tier that the catalog doesn't have counts as not reached, so is_claimable is false for it
    // as well.
    return tier && _xp >= tier->xp_required;
}

bool BattlePassManager::is_claimable(PassRewardPlace reward) const
{
    return is_reached(reward.tier_index) && !is_claimed(reward) && (_premium_unlocked || !reward.premium);
}

std::vector<PassRewardPlace> BattlePassManager::get_claimable_rewards() const
{
    std::vector<PassRewardPlace> claimable;
    // The rewards come in the order of the catalog, with the free one of a tier before the premium
    // one.
    for (const PassTierDefinition& tier : get_tiers())
        for (const bool premium : {false, true})
            if (const PassRewardPlace reward{tier.tier_index, premium}; is_claimable(reward))
                claimable.push_back(reward);
    return claimable;
}

static bool _contains(const Json& claimed, const PassRewardPlace& reward)
{
    return std::ranges::any_of(claimed, [&](const Json& entry) {
        // An entry whose track is anything but "premium" counts as free.
        return int_in(entry, "tier") == reward.tier_index && (text_in(entry, "track") == "premium") == reward.premium;
    });
}

/// Doesn't report rewards that another device has claimed in the meantime. But if the first reply got lost and the
/// request was repeated, the reply can't tell them apart, so all claimed rewards are reported.
Task<BattlePassManager::Claim> BattlePassManager::_claim(std::vector<PassRewardPlace> rewards, Json wish)
{
    const Json reply = co_await service<EconomyManager>().call_server_async("rpc_economy_claim_pass", std::move(wish));
    Claim claim{bool_in(reply, "ok"), text_in(reply, "error")};
    const bool reports_all = bool_in(reply, EconomyManager::ASKED_AGAIN);
    // Say A, B and C were asked for, the view now has A and B as claimed, and the reply lists only
    // A. Then A is reported with its coins, C has failed, and B is left out because it was claimed
    // elsewhere. If the request was repeated, B is reported too.
    for (const PassRewardPlace& reward : rewards) {
        if (!claim.ok || !is_claimed(reward)) {
            claim.failed.push_back(reward);
            continue;
        }
        if (!reports_all && !_contains(list_in(reply, "claimed"), reward))
            continue;
        claim.claimed.push_back(reward);
        // The amount comes from the local definition, not from the reply.
        const int coins = _tiers().find(reward.tier_index)->reward(reward.premium).coin_value;
        claim.coins += coins;
        tier_reward_claimed.emit(reward.tier_index, coins);
    }
    co_return claim;
}

Task<BattlePassManager::Claim> BattlePassManager::claim_reward_async(PassRewardPlace reward)
{
    return _claim({reward}, {{"tier", reward.tier_index}, {"track", reward.premium ? "premium" : "free"}});
}

Task<BattlePassManager::Claim> BattlePassManager::claim_all_rewards_async()
{
    // The list is drawn up before the request goes out. A reward that becomes claimable while
    // waiting is not reported, even if the server includes it.
    return _claim(get_claimable_rewards(), {{"all", true}});
}

Task<BattlePassManager::Unlock> BattlePassManager::unlock_premium_async()
{
    // Success doesn't set _premium_unlocked here. That happens when the server's view is applied,
    // which also emits the signal.
    const Json reply = co_await service<EconomyManager>().call_server_async("rpc_economy_unlock_premium");
    co_return Unlock{bool_in(reply, "ok"), text_in(reply, "error")};
}

// ---------------------------------------------------------------------------------------------------------------------
// Beyond the last tier

BattlePassManager::Prestige BattlePassManager::get_prestige_state() const
{
    const SeasonDefinition& season = SeasonDefinition::shared();
    const int step = season.prestige_xp_step;
    // Returning early also protects the divisions by step below. The default state has `enabled`
    // false.
    if (step == 0 || season.prestige_reward_coins == 0)
        return {};
    // Take a last tier at 10000 XP and steps of 500. With 11200 XP, 1200 are beyond it: 200 into
    // the current step, 300 to go, ratio 0.4. With 9700 XP, beyond is -300, so 800 are missing for
    // the first step and the ratio stays 0.
    const std::int64_t beyond = _xp - _tiers().get_max_tier_xp();
    const int into = beyond >= 0 ? int(beyond % step) : 0;
    return {.enabled = true,
        .unlocked = beyond >= 0,
        .level = _prestige_claimed,
        .claimable =
            std::max(0, season.get_prestige_steps_reached(_xp, _tiers().get_max_tier_xp()) - _prestige_claimed),
        .coins_per_step = season.prestige_reward_coins,
        .xp_to_next = beyond >= 0 ? step - into : int(step - beyond),
        .next_ratio = double(into) / step};
}

Task<BattlePassManager::PrestigeClaim> BattlePassManager::claim_prestige_async()
{
    // The number of steps paid is the growth of this counter across the wait: from 2 to 5 means 3
    // steps. It must be read before the call, because the view replaces it in the meantime.
    const int before = _prestige_claimed;
    const Json reply = co_await service<EconomyManager>().call_server_async("rpc_economy_claim_prestige");
    PrestigeClaim claim{bool_in(reply, "ok"), text_in(reply, "error")};
    claim.steps = std::max(0, _prestige_claimed - before);
    claim.coins = claim.steps * SeasonDefinition::shared().prestige_reward_coins;
    if (claim.steps > 0)
        prestige_claimed.emit(claim.steps, claim.coins);
    co_return claim;
}

// ---------------------------------------------------------------------------------------------------------------------
// Wishlist

bool BattlePassManager::is_wishlisted(PassRewardPlace reward) const
{
    // This looks at the stored list, which may still hold a wish that has been claimed and that
    // get_wishlist leaves out.
    return std::ranges::find(_wishlist, reward) != _wishlist.end();
}

bool BattlePassManager::toggle_wishlist(PassRewardPlace reward)
{
    // If something was erased, the reward was on the list and the toggle is done. Otherwise it is
    // to be added, which needs a known tier and an unclaimed reward.
    if (std::erase(_wishlist, reward) == 0) {
        if (!_tiers().find(reward.tier_index) || is_claimed(reward))
            return false;
        // Claimed wishes go first so that they don't cost a live one its place. With A, claimed B
        // and C on the list, adding D gives A, C, D. Otherwise the full list would drop A.
        std::erase_if(_wishlist, [this](const PassRewardPlace& wish) { return is_claimed(wish); });
        if (_wishlist.size() >= WISHLIST_MAX)
            _wishlist.erase(_wishlist.begin());
        _wishlist.push_back(reward);
    }
    _save();
    wishlist_changed.emit();
    return true;
}

std::vector<PassRewardPlace> BattlePassManager::get_wishlist() const
{
    std::vector<PassRewardPlace> wishes;
    // Works on a copy, so the stored list keeps its order by age, which toggle_wishlist needs to
    // find the oldest.
    std::ranges::copy_if(_wishlist, std::back_inserter(wishes),
        [this](const PassRewardPlace& wish) { return _tiers().find(wish.tier_index) && !is_claimed(wish); });
    // Sorts by tier, then free before premium, following the order of the fields in
    // PassRewardPlace.
    std::ranges::sort(wishes);
    return wishes;
}

std::optional<BattlePassManager::WishlistTarget> BattlePassManager::get_wishlist_target() const
{
    const auto wishes = get_wishlist();
    if (wishes.empty())
        return {};
    const PassRewardPlace& wish = wishes.front();
    // get_wishlist has already left out unknown tiers, so the lookup finds one.
    const PassTierDefinition& tier = *_tiers().find(wish.tier_index);
    const PassRewardDefinition& reward = tier.reward(wish.premium);
    // A tier at 900 XP is 150 away for a player with 750. Once it is reached, the distance stays
    // at 0 instead of turning negative.
    return WishlistTarget{wish, reward.resolved_label(), reward.rarity(),
        int(std::max<std::int64_t>(0, tier.xp_required - _xp)), wish.premium && !_premium_unlocked, is_claimable(wish)};
}

void BattlePassManager::_save() const
{
    Json wishes = Json::array();
    for (const PassRewardPlace& wish : _wishlist)
        wishes.push_back({{"tier", wish.tier_index}, {"premium", wish.premium}});
    // The whole file is written anew each time. The season's id goes with it so that ready can
    // ignore the wishes once another season has begun.
    user_folder().write_json(
        SAVE_PATH, {{"version", 1}, {"season", SeasonDefinition::shared().id}, {"wishlist", std::move(wishes)}});
}
