/*
 * Keeps the server's latest report of a match reward and answers the victory screen's questions
 * from it. The report can arrive for a match that was played elsewhere, so the getters first
 * compare its id with that of the last match started here and return nothing on a mismatch.
 * Claiming the doubled reward runs through an advertisement and then a server call, and remembers
 * the match id so that the offer isn't repeated. Analytics events are logged along the way.
 */
#include "game/belongings/economy/match_reward_manager.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/connections/online/analytics_manager.h"
#include "game/interface/display/notices.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_server.h"
#include "game/shared/goods/economy_config.h"
#include "game/shared/goods/event_plan.h"

static void _log(std::string_view event, const Json& about = Json::object())
{
    // Without an analytics service, the event is dropped silently, so callers needn't check.
    if (auto* analytics = find_service<AnalyticsManager>())
        analytics->log_event(event, about);
}

void MatchRewardManager::ready()
{
    service<EconomyManager>().match_reward_received.connect(this, [this](const MatchRewardInfo& info) {
        _info = info;
        if (info.coins > 0)
            _log("coins_earned", {{"source", "match_reward"}});
        // The signal comes after `_info` is stored, because event_skip_reason_text() reads the
        // reason from there.
        if (!info.event_skipped.empty())
            event_skip_known.emit();
    });
    service<GameEvents>().match_context_ended.connect(this, [](const Seats&, int place) {
        if (!service<GameSetup>().missions_count_this_match())
            return;
        _log("match_completed");
        _log(place == 1 ? "match_won" : "match_lost");
    });
}

/// True if the reported reward is for the match on this device. The player may also play on another one.
bool MatchRewardManager::_is_for_this_match() const
{
    const auto* server = find_service<MatchServer>();
    return server && !_info.match_id.empty() && text_in(server->last_match_start(), "match_id") == _info.match_id;
}

std::optional<MatchRewards::Reward> MatchRewardManager::get_pending_reward() const
{
    if (!_is_for_this_match())
        return {};
    return Reward{_info.coins, _info.win, _info.stake, _info.event_points};
}

int MatchRewardManager::get_double_bonus_coins() const
{
    // There is no offer for matches with a stake, for a match that was already doubled, or without
    // a provider of advertisements.
    if (!_is_for_this_match() || _info.stake > 0 || _info.match_id == _doubled_match || !find_service<RewardedAds>())
        return 0;
    // The base reward has already been paid, so only the part above it counts. With 25 coins and a
    // multiplier of 1.5, 25 × 0.5 = 12.5 is rounded to 13.
    return int(std::lround(_info.coins * (EconomyConfig::shared().win_reward_ad_multiplier - 1)));
}

Task<bool> MatchRewardManager::claim_doubled_reward_async()
{
    // The id is copied because another report may replace `_info` while the advertisement or the
    // server call is running.
    const std::string match_id = _info.match_id;
    if (!co_await service<RewardedAds>().watch(RewardedAds::MATCH_DOUBLE))
        co_return false;
    const Json reply = co_await service<EconomyManager>().double_match_reward_async(match_id);
    // "already_claimed" counts as success: the coins for this match were paid by an earlier call.
    const bool is_paid = bool_in(reply, "ok") || text_in(reply, "error") == "already_claimed";
    const bool is_late = EconomyManager::is_lost(reply);
    // A lost reply also marks the match as doubled, which ends the offer, but the method still
    // returns false and logs no coins.
    if (is_paid || is_late)
        _doubled_match = match_id;
    if (auto* notices = find_service<Notices>(); notices && is_late)
        notices->notify_local("Pas de connexion", "Les pièces arrivent quand tu es en ligne.", Notices::ERROR);
    if (is_paid) {
        _log("reward_double_ad_claimed");
        _log("coins_earned", {{"source", "match_reward_double"}});
    }
    co_return is_paid;
}

std::string MatchRewardManager::event_skip_reason_text() const
{
    const std::string& reason = _info.event_skipped;
    const int limit = _info.event_skipped_limit;
    if (!_is_for_this_match() || reason.empty())
        return "";
    if (reason == SKIPPED_TOO_FEW_HUMANS)
        return limit > 0 ? tr("Il faut au moins %d joueurs humains à la table.", limit)
                         : tr("Il n'y avait pas assez de joueurs humains à la table.");
    if (reason == SKIPPED_DAILY_CAP)
        return limit > 0
            ? tr("Tu as atteint le plafond de %d parties comptées aujourd'hui. Le compteur repart à 00:00 GMT.", limit)
            : tr("Tu as atteint le plafond de parties comptées aujourd'hui. Le compteur repart à 00:00 GMT.");
    // Without a limit there is no number to put into this sentence, so the general text below is
    // used, as for unknown reasons.
    if (reason == SKIPPED_HARDLY_PLAYED && limit > 0)
        return tr("La partie était trop courte : il faut y jouer au moins %d tours.", limit);
    return tr("Tes points de cette partie n'ont pas été retenus.");
}
