/*
 * Runs the claims and the purchase of the pass as coroutines that wait for `BattlePassManager`.
 * Each claim first locks the coin counter, and `_bring_coins` must follow on every path, even
 * without coins, since it is what unlocks the counter again. Successful claims then celebrate,
 * with the spotlight or else a sound, and let the coins fly from where the player pressed.
 * Spotlights go through a queue, so that rewards claimed in quick succession are revealed one by
 * one.
 */
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/cosmetics.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/wallet.h"
#include "game/interface/display/notices.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/prizes/pass/battle_pass_screen.h"
#include "game/prizes/pass/pass_texts.h"
#include "game/prizes/season/season_manager.h"
#include "game/shared/goods/good.h"

static void _notify(const std::string& title, const std::string& body, const char* kind = "REWARD")
{
    service<Notices>().notify_local(title, body, kind);
}

static void _notify_failure(const std::string& error)
{
    if (error == EconomyManager::ERROR_OFFLINE)
        _notify("Connexion requise", "Reconnecte-toi pour réclamer tes récompenses.", Notices::ERROR);
    else
        _notify("Récupération impossible", "Réessaie dans un instant.", Notices::ERROR);
}

static std::string _coins_text(int coins)
{
    return coins > 0 ? tr("+%d pièces", coins) : "";
}

void BattlePassScreen::_toggle_wish(PassRewardPlace reward)
{
    if (service<BattlePassManager>().toggle_wishlist(reward))
        Sounds::play("sfx_ui_confirm");
}

// ---------------------------------------------------------------------------------------------------------------------
// Flying coins

EconomyBar* BattlePassScreen::_counters() const
{
    // A bar can hold another kind of wallet or none. The result is then null, and there is no
    // counter to lock.
    const auto* wallet = dynamic_cast<const Wallet*>(_bar.wallet());
    return wallet ? &wallet->economy_bar() : nullptr;
}

void BattlePassScreen::_hold_coins()
{
    if (EconomyBar* counters = _counters())
        counters->lock_coin_display();
}

void BattlePassScreen::_bring_coins(Vec2 from, int coins, std::string title, std::string body)
{
    EconomyBar* counters = _counters();
    if (!counters)
        return _notify(title, body);
    // The counter grows with each share that arrives, and is unlocked at the end. An empty title
    // asks for the unlocking without a notice.
    _feedback.spawn_coin_reward(
        from, counters->get_coin_target_global_position(), coins,
        [counters](int share) { counters->bump_coin_display(share); },
        [counters, title, body] {
            counters->unlock_coin_display();
            if (!title.empty())
                _notify(title, body);
        });
}

// ---------------------------------------------------------------------------------------------------------------------
// Claiming rewards

/// Both rewards of a tier can be claimed at the same time.
Task<> BattlePassScreen::_claim(PassRewardPlace reward)
{
    // The tier must have a cell, as the result of the search is used unchecked. `_build_track`
    // creates one for each tier of the pass, and claims come from those cells.
    const auto cell = std::ranges::find(_cells, reward.tier_index, &PassTierCell::tier_index);
    RewardTile& tile = (*cell)->tile(reward.premium);
    tile.set_claim_in_progress(true);
    _hold_coins();
    const auto claim = co_await service<BattlePassManager>().claim_reward_async(reward);
    tile.set_claim_in_progress(false);
    // Nothing was gained, but the counter is still locked, hence the call without coins or title.
    // The player only hears of it if the claim failed.
    if (claim.claimed.empty()) {
        _bring_coins({}, 0, "", "");
        if (!claim.ok)
            _notify_failure(claim.error);
        co_return;
    }
    tile.celebrate();
    // This call also queues the spotlight. The sound is only for rewards that don't get one.
    if (!_offer_spotlight(reward))
        Sounds::play("sfx_reward_claim");
    _bring_coins(tile.center(), claim.coins, tr("Palier %d réclamé", reward.tier_index), _coins_text(claim.coins));
}

std::optional<PassRewardPlace> BattlePassScreen::best_spotlight_claim(const std::vector<PassRewardPlace>& claimed)
{
    const auto score = [](PassRewardPlace reward) {
        // Doubling the rarity leaves room for the milestone to decide between equals only: a
        // milestone of rarity 2 scores 5, and an ordinary reward of rarity 3 scores 6.
        return definition_of(reward).rarity() * 2 + PassTierCatalog::shared().find(reward.tier_index)->is_milestone;
    };
    std::optional<PassRewardPlace> best;
    // The strict comparison keeps the earlier of two equal scores.
    for (const PassRewardPlace reward : claimed)
        if (RewardSpotlightModal::should_spotlight(reward) && (!best || score(reward) > score(*best)))
            best = reward;
    return best;
}

Task<> BattlePassScreen::_claim_all()
{
    if (_is_claiming_all)
        co_return;
    // Taken before the claim, because the refresh afterwards hides the button if nothing is left
    // to claim.
    const Vec2 from = _all.center();
    Raised claiming(_is_claiming_all);
    _all.set_disabled(true);
    _hold_coins();
    const auto claim = co_await service<BattlePassManager>().claim_all_rewards_async();
    // Must come before `_refresh`, which does nothing while the flag is raised.
    claiming.lower();
    _refresh();
    // Doesn't return, as some rewards may have been claimed before the connection was lost. Those
    // are still celebrated below.
    if (claim.error == EconomyManager::ERROR_OFFLINE)
        _notify_failure(claim.error);
    if (claim.claimed.empty()) {
        _bring_coins({}, 0, "", "");
        if (!claim.failed.empty())
            _notify_failure("");
        co_return;
    }
    const auto best = best_spotlight_claim(claim.claimed);
    // Only the best reward is revealed, even if several deserve it. The notice sums up the whole
    // claim.
    if (!best || !_offer_spotlight(*best))
        Sounds::play("sfx_reward_claim");
    _bring_coins(from, claim.coins, claim_all_title(claim.claimed.size()), claim_all_summary(claim));
}

Task<> BattlePassScreen::_claim_prestige()
{
    if (_is_claiming_prestige)
        co_return;
    const Vec2 from = _prestige.claim_button().center();
    Raised claiming(_is_claiming_prestige);
    // Shows the claim as in progress. `_refresh` passes the same flag, so a balance change in the
    // meantime doesn't undo this.
    _prestige.refresh(true);
    _hold_coins();
    const auto claim = co_await service<BattlePassManager>().claim_prestige_async();
    claiming.lower();
    _prestige.refresh(false);
    // The coins decide whether there is something to celebrate, and `ok` only whether to report a
    // failure.
    if (claim.coins == 0) {
        _bring_coins({}, 0, "", "");
        if (!claim.ok)
            _notify_failure(claim.error);
        co_return;
    }
    Sounds::play("sfx_reward_claim");
    // The level is read after the claim, so it is the one reached by now. Three steps worth 150
    // coins give "3 lots · +150 pièces".
    _bring_coins(from, claim.coins, tr("Prestige %d", service<BattlePassManager>().get_prestige_state().level),
        (claim.steps == 1 ? tr("1 lot") : tr("%d lots", claim.steps)) + " · " + _coins_text(claim.coins));
}

Task<> BattlePassScreen::_buy_premium()
{
    const int price = service<SeasonManager>().season().premium_price_gems;
    if (!co_await _question.ask_to_pay("Pass Premium", 0, price))
        co_return;
    // Raised only after the player has agreed, so declining leaves the button as it was. It is
    // lowered before `_refresh`, which otherwise would keep the button disabled.
    Raised buying(_is_buying);
    _refresh_buttons();
    const auto unlock = co_await service<BattlePassManager>().unlock_premium_async();
    buying.lower();
    _refresh();
    // A lost connection is checked before the balance, so that it isn't taken for a lack of gems.
    // The shortfall uses the balance after the attempt: at a price of 500 and with 420 gems, 80
    // are missing.
    if (unlock.ok) {
        Sounds::play("sfx_ui_confirm");
        _notify("Pass Premium débloqué", "");
    } else if (unlock.error == EconomyManager::ERROR_OFFLINE)
        _notify_failure(unlock.error);
    else if (const int missing = price - service<EconomyManager>().get_gems(); missing > 0)
        co_await _shortfall.open_gems_shortfall(missing);
    else
        _notify("Achat impossible", "Réessaie dans un instant.", Notices::ERROR);
}

// ---------------------------------------------------------------------------------------------------------------------
// Revealing rewards

bool BattlePassScreen::_offer_spotlight(PassRewardPlace reward)
{
    if (!RewardSpotlightModal::should_spotlight(reward))
        return false;
    _spotlight_queue.push_back(reward);
    // If a reward is already on show, this one waits until the `closed` signal of the modal opens
    // the next.
    if (!_spotlight.is_visible())
        _open_next_spotlight();
    return true;
}

void BattlePassScreen::_open_next_spotlight()
{
    // Comes before the reward is taken from the queue, so the hero card stays paused while the
    // last one is on show. The call after that finds the queue empty and resumes it.
    _hero.set_paused(!_spotlight_queue.empty());
    if (_spotlight_queue.empty())
        return;
    const PassRewardPlace reward = _spotlight_queue.front();
    _spotlight_queue.pop_front();
    _spotlight.open_reward(reward);
}

void BattlePassScreen::_equip(const std::string& item_id)
{
    if (!CosmeticEquipService::equip(item_id))
        return;
    Sounds::play("sfx_ui_confirm");
    // An item that could be equipped must be known to `find_good`, as its result is used
    // unchecked.
    _notify("Équipé", find_good(item_id)->display_name);
}
