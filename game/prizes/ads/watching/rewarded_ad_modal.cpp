/*
 * Takes one advertisement from the request to the reward. `watch` first rules out requests that
 * couldn't be paid, then tries the game's own campaigns, and offers a network video only if none
 * of those could be shown. Coins for `COINS_TOPUP` are claimed here; for the other rewards, the
 * returned bool merely tells the caller what the player has earned. `_chosen` carries the answer
 * to the offer: true from the main button, false when the dialog is dismissed.
 */
#include "game/prizes/ads/watching/rewarded_ad_modal.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/scene/within.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/display/notices.h"
#include "game/interface/widgets/dialogs/scrim.h"
#include "game/interface/widgets/kit/circular_progress.h"
#include "game/interface/widgets/kit/part.h"
#include "game/prizes/ads/campaigns/house_ad_manager.h"
#include "game/prizes/ads/watching/house_ad_view.h"
#include "game/prizes/ads/watching/rewarded_ad_broker.h"
#include "game/shared/goods/economy_config.h"
#include "game/table/feedback/feedback_layer.h"
#include "game/table/victory/match_rewards.h"

static Label& _add_text(Box& column)
{
    auto& text = add_part<Label>(column, "RewardLabel", "", "BodyM");
    text.set_text_align(HorizontalAlign::CENTER);
    text.set_wrap(true);
    return text;
}

static Control& _add_loading(Box& column)
{
    constexpr float SIDE = 32;
    auto& ring = add_part<CircularProgress>(column, "LoadingLabel");
    ring.set_minimum_size(Vec2(SIDE));
    ring.set_horizontal(Align::CENTER);
    ring.set_value(0.25);
    return ring;
}

// Members are initialised in the order in which the class declares them, so `lay_out` runs for
// `_text` before `content_box` is dereferenced for `_loading`. Keep those two fields in this
// order.
RewardedAdModal::RewardedAdModal()
    : _text(_add_text(lay_out())),
      _loading(_add_loading(*content_box())),
      _view(add_part<HouseAdView>(*this, "HouseAdView")),
      _coins(add<FeedbackLayer>()),
      _broker(add<RewardedAdBroker>())
{
    _view.place(anchors::FULL);
    _view.hide();
    _coins.place(anchors::FULL);
    set_header("Une petite pub ?", false);
    set_actions("Regarder", "Annuler", "play");
    primary_pressed.connect(this, [this] { _chosen.emit(true); });
    // Waiting for `shown` keeps campaigns that fail to load from counting as impressions.
    _view.shown.connect(this, [this] { service<HouseAdManager>().record_impression(_campaign->campaign_id); });
    _view.clicked.connect(this, &RewardedAdModal::_open_page);
}

void RewardedAdModal::ready()
{
    tree().scene_changed.connect(this, &RewardedAdModal::_screen_changed);
}

/// For example, a match has begun.
void RewardedAdModal::_screen_changed()
{
    // A `watch` that is still waiting for `_why_not` then finds its `screen` outdated and gives up
    // without a notice.
    _screens.end_all();
    _view.request_close();
    if (is_visible() && can_dismiss_on_outside_click())
        dismiss();
}

bool RewardedAdModal::can_dismiss_on_outside_click() const
{
    // `_offer_network_ad` disables the tertiary button once the player accepts a video, so a press
    // outside can't close the dialog during the video or while the coins are claimed.
    return !_view.is_presenting() && !tertiary_button()->is_disabled();
}

/// Returns how many coins the next advertisement brings, according to the back end. The first one of a day brings most.
static int _next_coins(const Clock& clock)
{
    constexpr std::int64_t DAY = 86'400;
    // `day` counts whole days since 1970 in UTC: second 86,399 still belongs to day 0, second
    // 86,400 to day 1. An amount for another day is outdated, and a missing day reads as -1, which
    // never matches; both lead to the standard amount.
    const Json& next = dictionary_in(service<EconomyManager>().get_server_view(), "nextAd");
    return int_in(next, "day", -1) == clock.unix_seconds() / DAY ? int32_in(next, "coins") : AdPay::shared().coins;
}

static void _notify(const std::string& title, const std::string& text, const char* kind)
{
    if (auto* notices = find_service<Notices>())
        notices->notify_local(title, text, kind);
}

static void _notify_failure(const std::string& error)
{
    // Any other code, including "offline" and an empty one, leads to the notice about the
    // connection.
    if (error == "daily_limit")
        _notify("À demain !", "Tu as vu toutes les pubs du jour.", "");
    else
        _notify("Pas de connexion", "Les pièces arrivent quand tu es en ligne.", Notices::ERROR);
}

/// Checked before the advertisement, so that nobody watches one for nothing.
Task<std::string> RewardedAdModal::_why_not(Reward reward)
{
    // `ENERGY_TOPUP` and `WHEEL_SPIN` skip the connection check, so they can be offered offline.
    const bool is_paid_by_back_end = reward == COINS_TOPUP || reward == MATCH_DOUBLE;
    if (is_paid_by_back_end && !co_await service<BackendTransport>().ensure_online_ready_async())
        co_return "offline";
    // An amount of 0 for today means that the daily limit has been reached.
    const bool is_enough = reward == COINS_TOPUP && _next_coins(tree().clock()) == 0;
    co_return is_enough ? "daily_limit" : "";
}

Task<bool> RewardedAdModal::watch(Reward reward)
{
    if (_is_open)
        co_return false;
    // Stays raised until the coroutine ends, so that every early return lowers it again.
    const Raised open(_is_open);
    service<HouseAdManager>().notify_screen_opened();
    const auto screen = _screens.now();
    const std::string reason = co_await _why_not(reward);
    if (!screen.is_current())
        co_return false;
    if (!reason.empty()) {
        _notify_failure(reason);
        co_return false;
    }
    const auto outcome = co_await _show_house_ad(reward);
    // False is final: a player who closed the game's own advertisement early isn't offered
    // another. Only nullopt leads to the network.
    const bool has_earned = outcome ? *outcome : co_await _offer_network_ad(reward);
    hide();
    co_return has_earned;
}

/// Claims the coins for an advertisement that was watched. Returns how many there were.
static Task<int> _claim_coins(RewardedAdModal&, int coins)
{
    // `coins` is just the amount asked for. What counts, and what callers display, is the amount
    // in the reply.
    const Json reply = co_await service<EconomyManager>().claim_ad_reward_async(coins);
    if (!bool_in(reply, "ok"))
        _notify_failure(text_in(reply, "error"));
    co_return int32_in(reply, "coins");
}

// ---------------------------------------------------------------------------------------------------------------------
// The game's own advertisements

Task<std::optional<bool>> RewardedAdModal::_show_house_ad(Reward reward)
{
    Campaign campaign = service<HouseAdManager>().select_campaign_for_request();
    auto outcome = co_await _present(campaign);
    // A campaign that can't be shown is replaced once by the built-in one. If that was the one
    // that failed, there is nothing left to try and nullopt goes back to `watch`.
    if (!outcome && !HouseAdManager::is_builtin(campaign)) {
        campaign = HouseAdManager::builtin_campaign();
        outcome = co_await _present(campaign);
    }
    if (outcome.value_or(false) && reward == COINS_TOPUP) {
        hide();
        if (const int coins = co_await _claim_coins(*this, campaign->reward_amount); coins > 0)
            _notify("Récompense obtenue", tr(coins > 1 ? "+%d pièces" : "+%d pièce", coins), "REWARD");
    }
    co_return outcome;
}

Task<std::optional<bool>> RewardedAdModal::_present(Campaign campaign)
{
    auto& ads = service<HouseAdManager>();
    const bool is_builtin = HouseAdManager::is_builtin(campaign);
    const HouseAdView::Media media{
        .local_path = is_builtin ? ads.builtin_picture() : ads.get_cached_media_path(campaign),
        .address = ads.address_of(campaign->media_url),
        .fit_whole_image = is_builtin};
    // Has to be set before the view starts, because the handlers of `shown` and `clicked` read the
    // campaign from here.
    _campaign = campaign;
    _has_clicked = false;
    ads.begin_video_attempt(campaign);
    // Hides only the question. The view is a child of this dialog, so the dialog itself has to be
    // visible.
    _set_offered(false);
    _view.show();
    show();
    const auto outcome = co_await _view.present(campaign, media);
    _view.hide();
    if (!outcome) {
        ads.report_failure(campaign);
        co_return outcome;
    }
    ads.end_video_attempt(true);
    // Watch time is recorded even if the player left early, a completion only if the reward was
    // earned.
    ads.record_watch_time(campaign->campaign_id, _view.watched_seconds());
    if (*outcome)
        ads.record_completion(campaign->campaign_id);
    co_return outcome;
}

/// `open_address` only opens web pages, whatever the campaign contains.
void RewardedAdModal::_open_page()
{
    // Only the first click of each presentation is recorded, and it counts even if no page opens
    // below.
    if (!std::exchange(_has_clicked, true))
        service<HouseAdManager>().record_click(_campaign->campaign_id);
    const std::string page = trimmed(_campaign->click_url);
    const std::int64_t now = tree().clock().milliseconds();
    // After a page opened at 10,000 ms, a press at 11,199 is ignored and one at 11,200 opens the
    // page again. Ignored presses don't prolong the wait, since the time is only stored when a
    // page is opened. The value 0 means that none has been opened yet.
    const bool is_hasty = _page_opened_at > 0 && now - _page_opened_at < CLICK_THROTTLE_MS;
    if (page.empty() || is_hasty)
        return;
    _page_opened_at = now;
    if (auto* device = find_service<Device>())
        device->open_address(page);
}

// ---------------------------------------------------------------------------------------------------------------------
// The network's advertisements

void RewardedAdModal::_set_offered(bool offered)
{
    find("Scrim")->set_visible(offered);
    panel()->set_visible(offered);
}

static std::string _offer_of(RewardedAds::Reward reward, const Clock& clock)
{
    const auto* match = find_service<MatchRewards>();
    switch (reward) {
    case RewardedAds::MATCH_DOUBLE:
        return tr(
            "Regarde une pub pour DOUBLER ta récompense (+%d pièces)", match ? match->get_double_bonus_coins() : 0);
    case RewardedAds::ENERGY_TOPUP:
        return tr("Regarde une pub pour récupérer +1 énergie");
    case RewardedAds::WHEEL_SPIN:
        return tr("Regarde une vidéo pour gagner un tour de roue en plus");
    case RewardedAds::COINS_TOPUP:
        break;
    }
    return tr("Regarde une pub pour gagner %d pièces", _next_coins(clock));
}

Task<bool> RewardedAdModal::_offer_network_ad(Reward reward)
{
    constexpr double LONGEST_AD = 180, REST = 0.15;
    const auto set_waiting = [this](bool is_waiting) {
        _loading.set_visible(is_waiting);
        primary_button()->set_visible(!is_waiting);
        tertiary_button()->set_disabled(is_waiting);
    };
    // Undoes the waiting state in which an earlier offer may have left the buttons.
    set_waiting(false);
    _text.set_text(_offer_of(reward, tree().clock()));
    _set_offered(true);
    show();
    if (!co_await _chosen)
        co_return false;
    set_waiting(true);
    auto ad = _broker.request_ad();
    // The player must not be stuck if a network never reports how the video ended.
    const std::optional<bool> outcome = (co_await within(LONGEST_AD, ad, Pace::REAL)).value_or(std::nullopt);
    ad.cancel(); // otherwise, the broker would refuse all further requests
    const bool has_earned = outcome.value_or(false);
    // Here, nullopt means either that there was no video or that 180 seconds passed without a
    // result. A video that was closed early gives false, and no notice.
    if (!outcome)
        _notify("Aucune vidéo disponible", "Réessaie plus tard.", Notices::ERROR);
    if (has_earned && reward == COINS_TOPUP)
        if (const int coins = co_await _claim_coins(*this, AdPay::shared().coins); coins > 0) {
            _loading.hide();
            _text.set_text(tr("+%d pièces gagnées !", coins));
            const Vec2 from = _text.center();
            // `watch` hides the dialog as soon as this returns, so it waits for the duration that
            // `spawn_coin_reward` returns and a short rest.
            co_await seconds(_coins.spawn_coin_reward(from, from - Vec2(0, 48), coins) + REST, Pace::REAL);
        }
    co_return has_earned;
}
