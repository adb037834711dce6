/*
 * Keeps a saved copy of the player's wheels and results in step with the back end and hands over
 * each reward when its result is revealed. A refresh replaces all wheels and compares the journal
 * with the pending results; a spin or a watched advertisement updates one wheel. A result enters
 * the journal, `finalize` fixes its outcome and grants it, and `_acknowledge` then reports it.
 * Requests overlap, so `_changes` exposes outdated replies, and the user id is compared again
 * after waiting.
 */
#include "game/prizes/wheel/fortune_wheel_manager.h"
#include "engine/base/secrets.h"
#include "engine/base/translation.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/connections/online/analytics_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/remote_config.h"
#include "game/ludo/match/game_events.h"
#include "game/prizes/season/battle_pass_manager.h"

static constexpr char SAVE_PATH[] = "fortune_wheel.json";

static BackendTransport& _transport()
{
    return service<BackendTransport>();
}

void FortuneWheelManager::ready()
{
    // Loading comes first, so that `_forget_other_player` has the saved owner to compare with.
    _load();
    _transport().player_changed.connect(this, &FortuneWheelManager::_forget_other_player);
    _transport().online_ready.connect(this, [this](bool is_ready) {
        if (is_ready)
            refresh_async();
    });
    service<GameEvents>().net_line_waiting.connect(this, [this](bool is_waiting) {
        if (!is_waiting && !_is_online) // the old connection was resumed, which doesn't emit `online_ready`
            refresh_async();
    });
    _next_try.timeout.connect(this, &FortuneWheelManager::refresh_async);
}

void FortuneWheelManager::track(std::string_view event, const Json& params) const
{
    if (auto* analytics = find_service<AnalyticsManager>())
        analytics->log_event(event, params);
}

// ---------------------------------------------------------------------------------------------------------------------
// Saved on this device

void FortuneWheelManager::_load()
{
    const auto saved = user_folder().read_json(SAVE_PATH);
    if (!saved)
        return;
    _owner = text_in(*saved, "owner");
    _journal.read(list_in(*saved, "journal"));
    _watched_ads = dictionary_in(*saved, "watched_ads");
    const Json& cache = dictionary_in(*saved, "cache");
    // `_synced_at_ms` stays 0, so the saved time stands still until a reply sets the clock. The
    // saved wheels can be shown, but `_is_online` is still false, so their spins can't be used
    // yet.
    _server_ms = int_in(cache, "server_time_ms");
    for (const Json& wheel : list_in(cache, "wheels"))
        _apply_wheel(wheel);
}

void FortuneWheelManager::_save() const
{
    Json wheels = Json::array();
    for (const WheelPtr& wheel : _wheels)
        wheels.push_back(wheel->raw);
    // Saves the current server time, not the one last received, so that the time played since then
    // isn't lost.
    user_folder().write_json(SAVE_PATH,
        {{"version", 1}, {"owner", _owner}, {"journal", _journal.to_json()}, {"watched_ads", _watched_ads},
            {"cache", {{"server_time_ms", _server_now_ms()}, {"wheels", std::move(wheels)}}}});
}

/// Forgets another player's data. Results that they haven't seen yet are sent by the back end when they sign in again.
void FortuneWheelManager::_forget_other_player()
{
    _go_offline();
    // An empty owner means that no refresh has succeeded yet. If the same player signs in again,
    // the saved data stays.
    if (_owner.empty() || _owner == _transport().get_user_id())
        return;
    user_folder().remove(SAVE_PATH);
    _owner.clear();
    _wheels.clear();
    _journal = {};
    _watched_ads.clear();
    state_changed.emit();
    unrevealed_changed.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// The wheel

WheelPtr FortuneWheelManager::get_wheel(std::string_view wheel_id) const
{
    for (const WheelPtr& wheel : _wheels)
        if (wheel->id == wheel_id)
            return wheel;
    return wheel_id == DEFAULT_WHEEL_ID && !_wheels.empty() ? _wheels.front() : nullptr;
}

bool FortuneWheelManager::has_spin_available(std::string_view wheel_id) const
{
    const WheelPtr wheel = get_wheel(wheel_id);
    return _is_online && wheel && wheel->total_spins() > 0;
}

bool FortuneWheelManager::has_free_spin_available() const
{
    const WheelPtr wheel = get_wheel();
    return _is_online && wheel && wheel->spins_of("free") > 0;
}

/// Tries again later, but only if the player is still signed in: otherwise, that would sign them in again.
void FortuneWheelManager::_go_offline()
{
    constexpr double SECONDS_TO_NEXT_TRY = 30;
    if (_transport().is_authenticated())
        _next_try.start(SECONDS_TO_NEXT_TRY, false, Pace::REAL);
    else
        _next_try.stop();
    // Emits only on the change from online to offline, so failed tries in a row don't notify the
    // listeners again.
    if (std::exchange(_is_online, false))
        state_changed.emit();
}

void FortuneWheelManager::_sync_clock(std::int64_t server_ms)
{
    // A reply without a valid time leaves the clock as it was.
    if (server_ms <= 0)
        return;
    _server_ms = server_ms;
    _synced_at_ms = tree().clock().milliseconds();
}

std::int64_t FortuneWheelManager::_server_now_ms() const
{
    // If the server's time was 1,000,000 when the local clock showed 5,000, it is 1,002,500 when
    // the local clock shows 7,500.
    return _synced_at_ms == 0 ? _server_ms : _server_ms + tree().clock().milliseconds() - _synced_at_ms;
}

int FortuneWheelManager::seconds_until(std::int64_t server_ms) const
{
    const std::int64_t left = server_ms - _server_now_ms();
    // Rounds up, so that a countdown shows 0 only once the time has come: 1 ms and 1000 ms give 1,
    // 1001 ms gives 2.
    return server_ms <= 0 || left <= 0 ? 0 : int((left + 999) / 1000);
}

static bool _has_premium()
{
    return service<BattlePassManager>().is_premium_unlocked();
}

Task<bool> FortuneWheelManager::refresh_async()
{
    co_return co_await _refreshing.join([this] { return _refresh(); });
}

Task<bool> FortuneWheelManager::_refresh()
{
    if (!co_await _transport().ensure_authenticated_async()) {
        _go_offline();
        co_return false;
    }
    const std::string player = _transport().get_user_id();
    // This count and the unseen results are noted before the request. A result that arrives during
    // the wait is therefore not in `unseen` and can't be mistaken for one seen elsewhere.
    const int changes = _changes;
    std::vector<std::string> unseen;
    for (const auto& entry : _journal.entries())
        if (!entry.is_granted)
            unseen.push_back(entry.result.transaction_id);
    const Json reply = co_await _transport().fortune_wheel_state_async(_has_premium());
    if (player != _transport().get_user_id())
        co_return false;
    if (!bool_in(reply, "ok")) {
        _go_offline();
        co_return false;
    }
    if (changes != _changes) // the reply may be older than the latest spin
        co_return co_await _refresh();
    // Set only now that the reply is known to belong to this player; `_apply_state` saves it.
    _owner = player;
    _apply_state(reply, std::move(unseen));
    // Neither this nor the claims are awaited, so callers get their result without waiting for
    // further requests.
    flush_acks_async();
    _claim_watched_ads();
    co_return true;
}

/// `unseen`: the results that the player hadn't seen on this device at the time of the request.
void FortuneWheelManager::_apply_state(const Json& reply, std::vector<std::string> unseen)
{
    _sync_clock(int_in(reply, "serverTimeMs"));
    _is_debug_server = bool_in(reply, "debug");
    // Starts from an empty list, so that wheels the back end no longer reports disappear. The
    // former ones only serve to notice a new day.
    const auto former = std::exchange(_wheels, {});
    for (const Json& wheel : list_in(reply, "wheels"))
        _apply_wheel(wheel);
    for (const WheelPtr& wheel : former)
        if (const WheelPtr now = get_wheel(wheel->id); now && now->wheel_day != wheel->wheel_day)
            track("wheel_reset");

    const std::size_t waited = _journal.unrevealed().size();
    for (const Json& transaction : list_in(reply, "pending")) {
        // With A and B unseen and B and C pending, B and C go to the journal and only A is left to
        // forget.
        std::erase(unseen, text_in(transaction, "transactionId"));
        _journal.take_in(transaction);
    }
    _journal.forget(unseen); // the others have been seen on another device
    _save();
    // Set before the signal, so that listeners who ask for available spins already get the new
    // answer.
    _is_online = true;
    _next_try.stop();
    state_changed.emit();
    // Also emits if the last waiting result has just gone, so that listeners can clear their
    // display.
    if (const std::size_t waits = _journal.unrevealed().size(); waits > 0 || waited > 0)
        unrevealed_changed.emit();
}

void FortuneWheelManager::_apply_wheel(const Json& description)
{
    if (!description.is_object())
        return;
    auto wheel = std::make_shared<const FortuneWheelDefinition>(FortuneWheelDefinition::from_dict(description));
    const auto found = std::ranges::find(_wheels, wheel->id, [](const WheelPtr& other) { return other->id; });
    if (found == _wheels.end())
        _wheels.push_back(std::move(wheel));
    else
        *found = std::move(wheel);
}

// ---------------------------------------------------------------------------------------------------------------------
// Spinning

Task<Json> FortuneWheelManager::_with_retries(std::function<Task<Json>()> ask)
{
    // Sends up to three requests, 0.8 seconds apart. Only NETWORK_ERROR is tried again; other
    // replies go straight back. `ask` must send the same ids each time, or a request whose reply
    // was lost could be carried out twice.
    const std::string player = _transport().get_user_id();
    for (int retries = 0;; retries++) {
        Json reply = co_await ask();
        // A reply meant for the former player must not reach the data of the new one.
        if (player != _transport().get_user_id())
            co_return Json{{"ok", false}, {"error", "NOT_AUTHENTICATED"}};
        if (text_in(reply, "error") != "NETWORK_ERROR" || retries == SPIN_NETWORK_RETRIES)
            co_return reply;
        co_await seconds(SPIN_RETRY_DELAY_SEC, Pace::REAL);
    }
}

static std::string _error_of(const Json& reply, std::string_view otherwise)
{
    const std::string error = text_in(reply, "error");
    if (error == RemoteConfig::FEATURE_DISABLED_ERROR)
        service<RemoteConfig>().note_server_refusal(reply); // the reply contains the reason
    // `ok` decides: a reply with it gives "" even if it has an error text. A refusal without a
    // code gives `otherwise`.
    return bool_in(reply, "ok") ? "" : error.empty() ? std::string(otherwise) : error;
}

Task<FortuneWheelManager::Spin> FortuneWheelManager::spin_async(std::string wheel_id)
{
    if (_is_spin_in_flight)
        co_return Spin{"SPIN_IN_PROGRESS"};
    const WheelPtr wheel = get_wheel(wheel_id);
    track("wheel_spin_clicked");
    if (!_is_online || !wheel) {
        track("wheel_spin_rejected");
        co_return Spin{"NETWORK_ERROR"};
    }
    // Raised only after the checks, and held until this call ends, so that a second spin meanwhile
    // gets SPIN_IN_PROGRESS.
    const Raised spinning(_is_spin_in_flight);
    // The request id is made once, outside the lambda's body, so that all retries carry the same
    // one. `wheel->id` is sent because the default id may stand for another wheel. Taking
    // `debug_force_next` clears it, so it applies to a single spin.
    const Json reply =
        co_await _with_retries([id = wheel->id, request = secrets::make_id(), has_premium = _has_premium(),
                                   forced = std::exchange(debug_force_next, "")] {
            return _transport().fortune_wheel_spin_async(id, request, has_premium, forced);
        });

    if (const std::string error = _error_of(reply, "SERVER_ERROR"); !error.empty()) {
        track("wheel_spin_rejected");
        if (error == "NETWORK_ERROR" || error == "NOT_AUTHENTICATED")
            _go_offline();
        // These refusals show that the local spins, wheel or results differ from the back end's,
        // so they are fetched again.
        if (error == "NO_SPINS" || error == "WHEEL_NOT_ACTIVE" || error == "PENDING_LIMIT")
            refresh_async();
        co_return Spin{error};
    }
    const Json& transaction = dictionary_in(reply, "transaction");
    _journal.take_in(transaction);
    // Makes a refresh that is still waiting drop its reply and ask again, as that reply may lack
    // this spin.
    _changes++;
    _apply_wheel(dictionary_in(reply, "wheel"));
    // Saved before anyone is told, so that the result is still there if the game closes before it
    // is revealed. Nothing is paid here; that is up to `finalize`.
    _save();
    state_changed.emit();
    const WheelResult result = WheelResult::from_dict(transaction);
    track("wheel_spin_result", {{"source", result.spin_source}});
    if (bool_in(transaction, "pityTriggered"))
        track("wheel_pity_progress", {{"source", "guarantee"}});
    spin_resolved.emit(result);
    co_return Spin{"", result};
}

Task<FortuneWheelManager::AdSpin> FortuneWheelManager::begin_ad_spin_async(std::string wheel_id)
{
    track("wheel_ad_requested");
    const Json reply = co_await _transport().fortune_wheel_ad_begin_async(std::move(wheel_id));
    // Kept in local time: if the clock shows 10,000 and the minimum is 15 seconds, the
    // advertisement counts from 25,000.
    _ad_counts_from_ms = tree().clock().milliseconds() + int_in(reply, "minWatchSec") * 1000;
    co_return AdSpin{_error_of(reply, "AD_NOT_AVAILABLE"), text_in(reply, "nonce")};
}

Task<std::string> FortuneWheelManager::watch_ad_async(std::string wheel_id, std::string nonce)
{
    const bool has_earned = co_await service<RewardedAds>().watch(RewardedAds::WHEEL_SPIN);
    // An advertisement that wasn't watched to the end also returns "", so "" alone doesn't prove
    // that a spin was added.
    co_return has_earned ? co_await complete_ad_spin_async(wheel_id, nonce) : "";
}

Task<std::string> FortuneWheelManager::complete_ad_spin_async(std::string wheel_id, std::string nonce)
{
    _watched_ads[nonce] = wheel_id;
    _save(); // so that the player gets the spin whatever happens now
    const auto ask = [wheel_id, nonce, has_premium = _has_premium()] {
        return _transport().fortune_wheel_ad_complete_async(wheel_id, nonce, has_premium);
    };
    Json reply = co_await _with_retries(ask);
    if (text_in(reply, "error") == "AD_TOO_FAST") {
        // Waits for the rest of the minimum time plus a margin: 2 seconds left give 2.3. The time
        // isn't saved, so after a restart `left` is negative and the wait is 0.2 seconds. A second
        // refusal is returned to the caller.
        const double left = double(_ad_counts_from_ms - tree().clock().milliseconds()) / 1000;
        co_await seconds(std::max(0.2, left + 0.3), Pace::REAL);
        reply = co_await _with_retries(ask);
    }
    const std::string error = _error_of(reply, "SERVER_ERROR");
    // After these errors the nonce stays in `_watched_ads`, and the next successful refresh claims
    // it again.
    if (error == "NETWORK_ERROR" || error == "NOT_AUTHENTICATED") {
        if (_watched_ads.contains(nonce)) // otherwise, another player has signed in
            _go_offline();
        co_return error;
    }
    // Any other reply settles the matter, even a refusal: the nonce is dropped and won't be
    // claimed again.
    _watched_ads.erase(nonce);
    _changes++;
    if (error.empty())
        _apply_wheel(dictionary_in(reply, "wheel"));
    _save();
    if (error.empty()) {
        state_changed.emit();
        track("wheel_ad_completed", {{"source", "AD"}});
    }
    co_return error;
}

/// Reports watched advertisements that the back end doesn't know of yet.
Task<> FortuneWheelManager::_claim_watched_ads()
{
    // Loops over a copy, as each completed claim removes its nonce from `_watched_ads`.
    const Json watched = _watched_ads;
    for (const auto& [nonce, wheel_id] : watched.items())
        co_await complete_ad_spin_async(text_in(watched, nonce), nonce);
}

std::string FortuneWheelManager::error_message(const std::string& code)
{
    static const std::map<std::string, const char*, std::less<>> TEXTS{
        {"NO_SPINS", "Plus de tour disponible.\nReviens demain !"},
        {"WHEEL_NOT_ACTIVE", "Cette roue n'est plus disponible."},
        {"COOLDOWN_ACTIVE", "Encore un peu de patience avant la prochaine vidéo."},
        {"NETWORK_ERROR", "Connexion impossible.\nVérifie ton réseau et réessaie."},
        {"NOT_AUTHENTICATED", "Connexion impossible.\nVérifie ton réseau et réessaie."},
        {"SERVER_ERROR", "Le serveur n'a pas pu répondre.\nRéessaie dans un instant."},
        {"REWARD_ERROR", "Cette récompense demande une mise à jour du jeu.\nElle t'attend, elle ne sera pas perdue."},
        {"INVENTORY_ERROR", "Ta récompense n'a pas pu être rangée.\nElle t'attend : réessaie."},
        {"AD_NOT_AVAILABLE", "Aucune vidéo disponible.\nRéessaie plus tard."},
        {"AD_LIMIT_REACHED", "Tu as déjà regardé toutes les vidéos du jour.\nReviens demain !"},
        {"AD_TOO_FAST", "La vidéo n'a pas pu être validée.\nRéessaie."},
        {"AD_INVALID_TOKEN", "La vidéo n'a pas pu être validée.\nRéessaie."},
        {"TRANSACTION_ALREADY_PROCESSED", "Cette récompense a déjà été traitée."},
        {"PENDING_LIMIT", "Récupère d'abord tes récompenses en attente."},
        {"SPIN_IN_PROGRESS", "La roue tourne déjà !"},
    };
    // This message depends on the reason that `_error_of` has passed on to the remote
    // configuration, so it can't be in the table.
    if (code == RemoteConfig::FEATURE_DISABLED_ERROR)
        return service<RemoteConfig>().disabled_message("fortune_wheel");
    const auto text = TEXTS.find(code);
    // Codes without an entry, such as TRANSACTION_UNKNOWN, get the general message.
    return tr(text == TEXTS.end() ? "Une erreur est survenue.\nRéessaie." : text->second);
}

// ---------------------------------------------------------------------------------------------------------------------
// Results

std::optional<WheelResult> FortuneWheelManager::describe_transaction(const std::string& transaction_id)
{
    const auto* entry = _journal.find(transaction_id);
    return entry ? std::optional(entry->result) : std::nullopt;
}

FortuneWheelManager::Grant FortuneWheelManager::finalize(const std::string& transaction_id)
{
    auto* entry = _journal.find(transaction_id);
    if (!entry)
        return {"TRANSACTION_UNKNOWN"};
    // Reads the entry when called, not here, so that the later call sees the outcome decided in
    // between.
    const auto as_grant = [&] { return Grant{"", entry->result, entry->given(), entry->is_duplicate()}; };
    if (entry->is_granted)
        return as_grant();
    // The entry stays in the journal without being granted, so a later call can still pay it.
    if (WheelJournal::is_blocked(*entry)) {
        unrevealed_changed.emit();
        return {"REWARD_ERROR"};
    }
    // If an earlier call chose the outcome but couldn't grant it, that choice stands. Deciding
    // again could find the item already owned and turn it into a duplicate.
    if (entry->outcome.empty()) {
        const WheelReward& won = entry->result.reward;
        const bool is_duplicate = WheelRewardGranter::is_owned(won) || _journal.has_given(won.item_id);
        entry->outcome = is_duplicate ? WheelJournal::OUTCOME_DUPLICATE : WheelJournal::OUTCOME_ITEM;
        _save(); // from now on, the outcome can't change
    }
    // On failure `is_granted` stays false, so calling again retries with the same outcome and
    // transaction id.
    if (!WheelRewardGranter::grant(entry->given(), transaction_id))
        return {"INVENTORY_ERROR"};
    entry->is_granted = true;
    _save();

    const Grant grant = as_grant();
    const Json source{{"source", grant.result.spin_source}};
    track("wheel_reward_granted", source);
    if (grant.is_duplicate)
        track("wheel_duplicate", source);
    if (grant.result.jackpot)
        track("wheel_jackpot", source);
    reward_granted.emit(transaction_id, grant.reward, entry->outcome);
    unrevealed_changed.emit();
    // Not awaited: the player has the reward already, and the report can wait for the network.
    flush_acks_async();
    return grant;
}

Task<> FortuneWheelManager::flush_acks_async()
{
    co_await _acknowledging.join([this] { return _acknowledge(); });
}

/// Continues until the back end knows all results that the player has seen.
Task<> FortuneWheelManager::_acknowledge()
{
    const std::string player = _transport().get_user_id();
    for (Json claims = _journal.claims(); !claims.empty();) {
        const Json reply = co_await _with_retries([claims] { return _transport().fortune_wheel_claim_async(claims); });
        // Claims that weren't acknowledged stay in the journal, and the next successful refresh
        // sends them again.
        if (!bool_in(reply, "ok") || player != _transport().get_user_id())
            co_return;
        // Results that the back end has already settled or doesn't know are ticked off as well, or
        // they would be sent again and again.
        for (const char* field : {"claimed", "alreadyClaimed", "unknown"})
            _journal.acknowledge(list_in(reply, field));
        _save();
        if (const Json& economy = dictionary_in(reply, "economy"); !economy.empty())
            service<EconomyManager>().apply_server_view(economy);
        // A flush started during the request only joins this run, so the loop has to pick up its
        // results: if A was sent and B granted meanwhile, B is left for another round. An
        // unchanged list means no progress, and repeating it would never end.
        const Json left = _journal.claims();
        if (left == claims)
            co_return; // the back end doesn't understand them
        claims = left;
    }
}
