/*
 * Keeps the player's latest economy view, answers balance and ownership from it, and saves it for
 * the next start. Requests go through `_ask` to the server or, without server authority, to the
 * local one. Replies and notifications carry views, which replace the stored one and are announced
 * by signals. An ad claim waits in `_asked_ads` while it runs and moves to `_unpaid_ads` if it has
 * to be tried again later.
 */
#include "game/belongings/economy/economy_manager.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/local_authority.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/shared/goods/good.h"

static constexpr char CACHE_PATH[] = "economy_cache.json";
static constexpr char LOCAL_PROFILE_PATH[] = "economy.json", MIGRATED_PROFILE_PATH[] = "economy.migrated.json";
static constexpr int MOST_TRIES = 3;
static constexpr double SECONDS_TO_NEXT_CLAIM = 30;

static std::set<std::string, std::less<>> _owned_in(const Json& view)
{
    std::set<std::string, std::less<>> owned;
    for (const Json& id : list_in(view, "inventory"))
        if (id.is_string())
            owned.insert(id.get<std::string>());
    return owned;
}

void EconomyManager::ready()
{
    // The saved view stands in until the server answers, also when the device is offline.
    if (const auto saved = user_folder().read_json(CACHE_PATH)) {
        _owner = text_in(*saved, "owner");
        _view = dictionary_in(*saved, "view");
        _owned = _owned_in(_view);
        _unpaid_ads = list_in(*saved, "unpaid_ads");
    }
    auto& transport = service<BackendTransport>();
    transport.player_changed.connect(this, &EconomyManager::_forget_previous_player);
    // Each new connection fetches the state again and retries the claims that were left over.
    transport.socket_connected.connect(this, [this] {
        refresh_async();
        _claim_unpaid_ads();
    });
    transport.received_notification.connect(this, &EconomyManager::_on_notification);
    _next_claim.timeout.connect(this, &EconomyManager::_claim_unpaid_ads);
}

void EconomyManager::set_local_authority(LocalAuthority* local)
{
    _local = local;
    _owner.clear();
    // Emptied so that the old revision can't make the next authority's view look outdated.
    _view = Json::object();
    _owned.clear();
    _set_grants(Json::array());
    refresh_async();
}

// ---------------------------------------------------------------------------------------------------------------------
// What the player has

int EconomyManager::_amount(std::string_view currency) const
{
    return int32_in(dictionary_in(_view, "wallet"), currency);
}

bool EconomyManager::owns(const std::string& item_id) const
{
    if (_owned.contains(item_id))
        return true;
    // Goods that are owned by default count even if the inventory doesn't list them.
    const Good* good = find_good(item_id);
    return good && good->is_default_owned();
}

/// Messages can overtake each other: a view with a lower revision is older, and so is everything that came with it.
void EconomyManager::_apply_message(const Json& message)
{
    const Json& view = dictionary_in(message, "economy");
    // With revision 7 stored, a message with 6 is dropped together with its grants, while another
    // 7 is applied. A message without a view has no revision to compare, so its grants are taken.
    if (!is_server_authority() || (!view.empty() && int_in(view, "revision") < int_in(_view, "revision")))
        return;
    if (!view.empty())
        _store_view(view);
    if (const auto grants = message.find("grants"); grants != message.end() && grants->is_array())
        _set_grants(*grants);
}

void EconomyManager::apply_server_view(const Json& view)
{
    _apply_message({{"economy", view}});
}

void EconomyManager::_store_view(const Json& view)
{
    const std::string player = service<BackendTransport>().get_user_id();
    // The same view for the same player isn't written again, but the signals below are sent in any
    // case.
    if (view != _view || player != _owner) {
        _owner = player;
        _view = view;
        _owned = _owned_in(_view);
        _save();
    }
    server_state_applied.emit(_view);
    balance_changed.emit(get_coins(), get_gems());
}

/// A local authority stores its state itself.
void EconomyManager::_save() const
{
    if (!is_server_authority())
        return;
    // Claims in progress are saved among the unpaid ones. If the game ends before the reply, they
    // are claimed again after the next start.
    Json unpaid_ads = _unpaid_ads;
    unpaid_ads.insert(unpaid_ads.end(), _asked_ads.begin(), _asked_ads.end());
    user_folder().write_json(
        CACHE_PATH, {{"version", 1}, {"owner", _owner}, {"view", _view}, {"unpaid_ads", std::move(unpaid_ads)}});
}

void EconomyManager::_set_grants(Json grants)
{
    _grants = std::move(grants);
    grants_changed.emit(_grants);
}

/// Deletes what the previous player had, because the next one must not see it.
void EconomyManager::_forget_previous_player()
{
    // Signing in again as the same player keeps everything. Without an owner there is no previous
    // player to forget.
    if (!is_server_authority() || _owner.empty() || _owner == service<BackendTransport>().get_user_id())
        return;
    user_folder().remove(CACHE_PATH);
    _owner.clear();
    _view = Json::object();
    _owned.clear();
    // Emptying `_asked_ads` is also how a claim that is still running learns that it belongs to
    // the previous player.
    _unpaid_ads = _asked_ads = Json::array();
    server_state_applied.emit(_view);
    balance_changed.emit(0, 0);
    _set_grants(Json::array());
}

// ---------------------------------------------------------------------------------------------------------------------
// Requests to the server

bool EconomyManager::is_lost(const Json& reply)
{
    const std::string error = text_in(reply, "error");
    return error == ERROR_OFFLINE || error == "network_error";
}

/// If another player has signed in meanwhile, the request isn't repeated and the reply isn't applied.
Task<Json> EconomyManager::_ask(std::string rpc, Json payload, int tries)
{
    if (!is_server_authority()) {
        // The local authority answers directly, so there is no sign-in, repetition or revision
        // check.
        Json reply = _local->answer(rpc, payload);
        if (const Json& view = dictionary_in(reply, "economy"); !view.empty())
            _store_view(view);
        co_return reply;
    }
    auto& transport = service<BackendTransport>();
    if (!co_await transport.ensure_authenticated_async())
        co_return Json{{"ok", false}, {"error", ERROR_OFFLINE}};
    const std::string player = transport.get_user_id();
    for (int tried = 1;; tried++) {
        Json reply = co_await transport.economy_rpc_async(rpc, payload);
        // Tells the caller that an earlier try got no reply, though the server may have carried it
        // out already.
        if (tried > 1)
            reply[std::string(ASKED_AGAIN)] = true;
        const bool is_lost = text_in(reply, "error") == "network_error";
        // With three tries the waits are 1 and 2 seconds. The player is compared after the wait,
        // so a sign-in during it counts too.
        if (is_lost && tried < tries)
            co_await seconds(tried, Pace::REAL);
        const bool is_same_player = player == transport.get_user_id();
        if (is_same_player)
            _apply_message(reply);
        if (!is_lost || tried == tries || !is_same_player)
            co_return reply;
    }
}

Task<Json> EconomyManager::call_server_async(std::string rpc, Json payload)
{
    return _ask(std::move(rpc), std::move(payload), MOST_TRIES);
}

/// Returns what a game without a server has stored on this device. The server decides what it takes over.
static Json _build_migration_payload(const Json& profile)
{
    const Json &wallet = dictionary_in(profile, "wallet"), &view = dictionary_in(profile, "view");
    return {{"coins", int_in(wallet, "coins")}, {"gems", int_in(wallet, "gems")},
        {"fragments", int_in(wallet, "fragments")}, {"items", list_in(view, "inventory")},
        {"missions_claimed", list_in(view, "missionsClaimed")}, {"events", dictionary_in(view, "events")},
        {"xp", int_in(view, "xp")}, {"premium", bool_in(view, "premium")},
        {"pass_claimed", dictionary_in(view, "passClaimed")}};
}

Task<Json> EconomyManager::refresh_async()
{
    const Json reply = co_await _ask("rpc_economy_state", Json::object(), 1); // repeated with the next connection
    // The profile on this device is offered only to a server that has answered and hasn't taken
    // one over yet.
    const bool awaits_profile =
        is_server_authority() && bool_in(reply, "ok") && !bool_in(dictionary_in(reply, "economy"), "migrated");
    const auto profile = awaits_profile ? user_folder().read_json(LOCAL_PROFILE_PATH) : std::nullopt;
    if (!profile)
        co_return reply;
    const Json taken_over = co_await _ask("rpc_economy_migrate", _build_migration_payload(*profile), 1);
    if (!bool_in(taken_over, "ok"))
        co_return reply;
    // Renamed only after the server has accepted it, so a failed takeover is tried again at a
    // later refresh.
    user_folder().rename(LOCAL_PROFILE_PATH, MIGRATED_PROFILE_PATH);
    co_return taken_over;
}

Task<Json> EconomyManager::claim_grant_async(std::string grant_id)
{
    return call_server_async("rpc_economy_claim_grant", {{"grant_id", grant_id}});
}

Task<Json> EconomyManager::claim_ad_reward_async(int coins)
{
    return _claim_ad({{"purpose", "COINS"}, {"amount", coins}});
}

Task<Json> EconomyManager::double_match_reward_async(std::string match_id)
{
    return _claim_ad({{"purpose", "MATCH_DOUBLE"}, {"match_id", match_id}});
}

/// The claim stays saved while it is in progress, because the game may end before the reply comes.
Task<Json> EconomyManager::_claim_ad(Json ad)
{
    const auto find = [this](const Json& ad) { return std::ranges::find(_asked_ads, ad); };
    _asked_ads.push_back(ad);
    _save();
    Json reply;
    // The claim has two steps: the first gets a nonce, the second hands it in. A claim that kept
    // its nonce from an earlier attempt goes straight to the second.
    if (!ad.contains("nonce")) {
        reply = co_await call_server_async("rpc_economy_ad_begin", ad);
        if (bool_in(reply, "ok")) {
            // Looked up before the nonce is added, because the search compares the whole claim.
            const auto saved = find(ad);
            ad["nonce"] = text_in(reply, "nonce");
            if (saved != _asked_ads.end())
                *saved = ad;
            _save();
        }
    }
    // If the first step failed, there is no nonce, and `reply` keeps the error of that step.
    if (ad.contains("nonce"))
        reply = co_await call_server_async("rpc_economy_ad_complete", ad);
    if (const auto saved = find(ad); saved != _asked_ads.end()) { // otherwise another player has signed in
        _asked_ads.erase(saved);
        // Only a lost or rate-limited claim is kept, to be tried again in 30 seconds; after
        // another answer it is dropped.
        if (is_lost(reply) || text_in(reply, "error") == "rate_limited") {
            _unpaid_ads.push_back(std::move(ad));
            _next_claim.start(SECONDS_TO_NEXT_CLAIM, false, Pace::REAL);
        }
        _save();
    }
    co_return reply;
}

Task<> EconomyManager::_claim_unpaid_ads()
{
    // The count is fixed at the start: if two claims both get lost, they return to the list, but
    // the loop ends after two instead of trying them over and over. The list can also be emptied
    // during a claim, when the player changes.
    for (std::size_t left = _unpaid_ads.size(); left > 0 && !_unpaid_ads.empty(); left--) {
        const Json ad = _unpaid_ads.front();
        // Removed first, because `_claim_ad` lists the claim again itself while it runs.
        _unpaid_ads.erase(0);
        if (ad.is_object())
            co_await _claim_ad(ad);
    }
}

void EconomyManager::_on_notification(const NotificationRecord& notification)
{
    if (notification.code == NotificationCode::REWARD)
        refresh_async();
    if (notification.code != NotificationCode::ECONOMY_UPDATED)
        return;
    const Json& content = notification.content;
    // The view is applied before the reward is announced, so that listeners can already read the
    // new balance.
    _apply_message(content);
    if (const std::string match_id = text_in(content, "matchId"); !match_id.empty())
        match_reward_received.emit({match_id, int32_in(content, "coins"), bool_in(content, "win"),
            int32_in(content, "eventPoints"), text_in(content, "eventSkipped"), int32_in(content, "eventSkippedLimit"),
            int32_in(content, "stake"), int32_in(content, "pot")});
}
