/*
 * Plays the part of the economy server on the device: it answers the economy requests of the
 * services from a wallet, a ledger and a view, saved together in one file. take_over loads or
 * creates this profile and then registers as the local authority. All payments go through _move,
 * which books each reference once and saves immediately, while changes to the view are saved by
 * answer or by the handlers of signals. Those handlers pay for finished matches and wheel prizes,
 * and do nothing while the server has authority.
 */
#include "tools/gallery/belongings/purse/local_economy.h"
#include "engine/base/log.h"
#include "engine/base/secrets.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/calls/reading.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/prizes/events/event_manager.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/prizes/wheel/fortune_wheel_manager.h"
#include "game/shared/goods/economy_config.h"
#include "game/shared/goods/looks.h"
#include "game/shared/goods/mission_definition.h"
#include "game/shared/goods/season_definition.h"
#include "game/shared/goods/worn.h"
#include "game/table/victory/match_rewards.h"

static constexpr char SAVE_PATH[] = "economy.json";

using enum TransactionLedger::TxType;
using enum TransactionLedger::TxReason;
using enum WalletService::Currency;

// The key "error" is what makes answer set "ok" to false.
static Json _refused(std::string_view error)
{
    return {{"error", error}};
}

void LocalEconomy::ready()
{
    // Both connections are made whoever has authority; the handlers ask for it each time they are
    // called.
    service<GameEvents>().match_context_ended.connect(this, [this](const Seats&, int place) { _pay_match(place); });
    service<FortuneWheelManager>().reward_granted.connect(this, &LocalEconomy::_take_prize);
}

void LocalEconomy::take_over()
{
    // A missing file, or one that holds no object, leads to a fresh profile, which is saved at
    // once.
    const auto saved = user_folder().read_json(SAVE_PATH);
    if (saved && saved->is_object())
        _load(*saved);
    else
        reset();
    // Comes last, so that the profile is filled before the first request arrives.
    service<EconomyManager>().set_local_authority(this);
}

void LocalEconomy::reset()
{
    const auto& config = EconomyConfig::shared();
    // Goes through _load with nothing but a wallet, so that the ledger and the view are emptied
    // too.
    _load({{"wallet", {{"coins", config.starting_coins}, {"gems", config.starting_gems}}}});
    _save();
}

void LocalEconomy::_load(const Json& profile)
{
    _wallet.load_from_dict(dictionary_in(profile, "wallet"));
    _ledger.load_from_array(list_in(profile, "ledger"));
    const Json &view = dictionary_in(profile, "view"), &pass = dictionary_in(view, "passClaimed");
    // Builds the view key by key instead of copying it, so the handlers find these keys even after
    // an old or incomplete file. A new key that should outlast a restart must be added here as
    // well.
    _view = {{"inventory", list_in(view, "inventory")}, {"xp", int_in(view, "xp")},
        {"premium", bool_in(view, "premium")}, {"prestigeClaimed", int32_in(view, "prestigeClaimed")},
        {"passClaimed", {{"free", list_in(pass, "free")}, {"premium", list_in(pass, "premium")}}},
        {"missionsClaimed", list_in(view, "missionsClaimed")}, {"missionsDay", int_in(view, "missionsDay")},
        {"events", dictionary_in(view, "events")}};
}

// Writes the whole profile every time, so money, ledger and view in the file always belong
// together. _move undoes its booking if this returns false.
bool LocalEconomy::_save() const
{
    return user_folder().write_json(
        SAVE_PATH, {{"version", 1}, {"wallet", _wallet.to_dict()}, {"ledger", _ledger.get_entries()}, {"view", _view}});
}

// ---------------------------------------------------------------------------------------------------------------------
// Transactions

bool LocalEconomy::_move(Movement movement)
{
    const auto& [type, reason, currency, amount, reference_id, metadata] = movement;
    if (service<EconomyManager>().is_server_authority()) {
        log_warning("EconomyManager: mouvement local refusé en autorité serveur ({}).", reference_id);
        return false;
    }
    // Without a reference, a repeated movement could not be recognised.
    if (reference_id.empty()) {
        log_warning("EconomyManager: reference_id vide refusé (E5).");
        return false;
    }
    // A repeat counts as success but moves nothing. So a caller whose payment went through, but
    // who never got as far as handing over the goods, can try again without paying twice.
    if (_ledger.has_reference(reference_id))
        return true;
    // Needed for the ledger and, if saving fails, for the way back.
    const std::int64_t before = _wallet.get_balance(currency);
    // A debit that the wallet refuses ends here, before anything is recorded.
    if (type == CREDIT)
        _wallet.credit(amount, currency);
    else if (!_wallet.debit(amount, currency))
        return false;
    const LocalTime now = tree().clock().local();
    _ledger.record({{"reference_id", reference_id}, {"type", TransactionLedger::name_of(type)},
        {"reason", TransactionLedger::name_of(reason)}, {"currency", WalletService::key_of(currency)},
        {"amount", amount}, {"balance_before", before}, {"balance_after", _wallet.get_balance(currency)},
        {"metadata", metadata},
        {"timestamp",
            fmt::format(
                "{:04}-{:02}-{:02}T{:02}:{:02}:{:02}", now.year, now.month, now.day, now.hour, now.minute, now.second)},
        {"status", "JOURNALISEE"}});
    if (_save())
        return true;
    // Puts the difference back: after a debit of 30 from 100 this adds 100 - 70 = 30. The entry
    // just recorded is removed as well, or its reference would make the next attempt look already
    // booked.
    _wallet.adjust_raw(currency, before - _wallet.get_balance(currency));
    _ledger.rollback_last();
    return false;
}

bool LocalEconomy::credit_mission_reward(const std::string& mission_id, int coins, const std::string& reference_id)
{
    return _move({CREDIT, MISSION_REWARD, COINS, coins, reference_id, {{"mission_id", mission_id}}});
}

bool LocalEconomy::credit_match_reward(const std::string& match_id, int coins, const std::string& reference_id)
{
    return _move({CREDIT, MATCH_REWARD, COINS, coins, reference_id, {{"match_id", match_id}}});
}

bool LocalEconomy::charge_shop_purchase(
    const std::string& item_id, int cost, const std::string& reference_id, Currency currency)
{
    return _move({DEBIT, SHOP_PURCHASE, currency, cost, reference_id, {{"item_id", item_id}}});
}

bool LocalEconomy::credit_battle_pass_reward(int tier_index, int coins, const std::string& reference_id)
{
    return _move({CREDIT, BATTLE_PASS_REWARD, COINS, coins, reference_id, {{"tier_index", tier_index}}});
}

bool LocalEconomy::credit_event_reward(const std::string& event_id, int coins, const std::string& reference_id)
{
    return _move({CREDIT, EVENT_REWARD, COINS, coins, reference_id, {{"event_id", event_id}}});
}

bool LocalEconomy::credit_wheel_reward(Currency currency, int amount, const std::string& reference_id, Json metadata)
{
    // A prize without an amount is turned away before it can leave an entry in the ledger.
    return amount > 0 && _move({CREDIT, WHEEL_REWARD, currency, amount, reference_id, std::move(metadata)});
}

bool LocalEconomy::charge_battle_pass_premium(int gems, const std::string& reference_id)
{
    return _move({DEBIT, BATTLE_PASS_PREMIUM_UNLOCK, GEMS, gems, reference_id});
}

bool LocalEconomy::credit_rewarded_ad(int coins, const std::string& reference_id)
{
    return _move({CREDIT, REWARDED_AD, COINS, coins, reference_id});
}

bool LocalEconomy::adjust(Currency currency, std::int64_t delta)
{
    // Takes away no more than there is: -80 with a balance of 50 becomes a debit of 50.
    const std::int64_t amount = delta > 0 ? delta : std::min(-delta, _wallet.get_balance(currency));
    // Nothing to move counts as success and leaves no entry. The random id gives each adjustment
    // its own reference; with a fixed one, _move would take the second for a repeat of the first.
    return amount == 0
        || _move({delta > 0 ? CREDIT : DEBIT, DEBUG_ADJUSTMENT, currency, amount,
            fmt::format("debug_adjustment:{}:{}", WalletService::key_of(currency), secrets::make_id())});
}

/// Adds experience and an item. The caller saves them.
void LocalEconomy::_give(std::int64_t xp, const std::string& item_id)
{
    // Experience is added even if the item is unknown or already owned, because the return below
    // concerns only the item.
    _view["xp"] = int_in(_view, "xp") + xp;
    const Good* good = find_good(item_id);
    if (!good || service<EconomyManager>().owns(item_id))
        return;
    // Some goods bring a second one along, whose id is empty for the others.
    for (const std::string& id : {good->id, good->goes_with})
        if (!id.empty())
            _view["inventory"].push_back(id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Requests of the services

Json LocalEconomy::answer(const std::string& rpc, const Json& payload)
{
    static const std::map<std::string, Json (LocalEconomy::*)(const Json&)> HANDLERS{
        {"rpc_economy_state", &LocalEconomy::_get_state}, {"rpc_economy_purchase", &LocalEconomy::_purchase},
        {"rpc_economy_claim_mission", &LocalEconomy::_claim_mission},
        {"rpc_economy_claim_pass", &LocalEconomy::_claim_pass},
        {"rpc_economy_claim_prestige", &LocalEconomy::_claim_prestige},
        {"rpc_economy_unlock_premium", &LocalEconomy::_unlock_premium},
        {"rpc_economy_claim_event", &LocalEconomy::_claim_event}, {"rpc_economy_ad_begin", &LocalEconomy::_begin_ad},
        {"rpc_economy_ad_complete", &LocalEconomy::_complete_ad}, {"rpc_economy_debug", &LocalEconomy::_debug}};
    const auto handler = HANDLERS.find(rpc);
    // An unknown request is answered as if there were no connection, and without the state of the
    // economy.
    if (handler == HANDLERS.end())
        return {{"ok", false}, {"error", EconomyManager::ERROR_OFFLINE}};
    // Must run before the handler, which relies on the day and the claimed missions being up to
    // date.
    _begin_day();
    // Copied after _begin_day, so a new day alone is not saved. That loses nothing, as it is
    // worked out again from the saved day.
    const Json before = _view;
    Json reply = (this->*handler->second)(payload);
    if (_view != before)
        _save();
    // Set here for all handlers, so an empty reply means success.
    reply["ok"] = !reply.contains("error");
    reply["economy"] = _view;
    // The view holds no wallet of its own; the balances are put in only for the reply.
    reply["economy"]["wallet"] = _wallet.to_dict();
    return reply;
}

Json LocalEconomy::_purchase(const Json& wish)
{
    const Good* good = find_good(text_in(wish, "item_id"));
    if (!good || !good->is_for_sale())
        return _refused("unknown_item");
    // The reference holds only the kind and the id of the good, without a time, so a good is
    // charged once per profile.
    const char* kind = worn_place(good->id) == "yard" ? "yard_skin_purchase:" : "shop_purchase:";
    // A price in gems goes first; coins are only asked for if there is none.
    const bool is_paid = good->price_gems > 0 ? charge_shop_purchase(good->id, good->price_gems, kind + good->id, GEMS)
                                              : charge_shop_purchase(good->id, good->price_coins, kind + good->id);
    if (!is_paid)
        return _refused("insufficient_funds");
    // Only after the payment. answer then saves the item, since the view has changed.
    _give(0, good->id);
    return {};
}

/// Makes missions of a former day or week available again. Matches are not counted here: there are always enough for
/// any mission.
void LocalEconomy::_begin_day()
{
    constexpr int DAY = 24 * 3600, ENOUGH = 1000;
    const Clock& clock = tree().clock();
    const std::int64_t before = int_in(_view, "missionsDay");
    // Counts days that change at local midnight. In a zone of +120 minutes, 22:30 UTC is 81000 +
    // 7200 = 88200 seconds into the day, which is past 86400 and so already the next one.
    const std::int64_t today = (clock.unix_seconds() + clock.zone_minutes() * 60) / DAY;
    if (today == before)
        return;
    Json claimed = Json::array();
    // A claim stays if its mission's period has the same key on both days: a daily one goes
    // overnight, a weekly one stays until the week is over. Ids that the catalogue no longer knows
    // are dropped.
    for (const std::string& id : texts_in(_view, "missionsClaimed"))
        if (const auto* mission = MissionCatalog::shared().find(id);
            mission && period_key(mission->period, before, "") == period_key(mission->period, today, ""))
            claimed.push_back(id);
    _view["missionsClaimed"] = std::move(claimed);
    _view["missionsMatches"] = std::vector<int>(MissionDefinition::PERMANENT + 1, ENOUGH);
    _view["missionsDay"] = today;
}

Json LocalEconomy::_claim_mission(const Json& wish)
{
    const MissionDefinition* mission = MissionCatalog::shared().find(text_in(wish, "mission_id"));
    if (!mission)
        return _refused("unknown_mission");
    // The day is part of the reference, so a daily mission can be paid again tomorrow. _begin_day
    // has already set it to today.
    const std::string day = period_key(MissionDefinition::DAILY, int_in(_view, "missionsDay"), "");
    // Paid before anything is given, so after a failure the mission is still unclaimed.
    if (!credit_mission_reward(
            mission->id, mission->reward_coins, fmt::format("mission_reward:{}:{}", day, mission->id)))
        return _refused("server_error");
    _give(mission->reward_xp, mission->reward_item_id);
    _view["missionsClaimed"].push_back(mission->id);
    return {};
}

Json LocalEconomy::_claim_pass(const Json& wish)
{
    Json claimed = Json::array();
    const auto& pass = service<BattlePassManager>();
    for (const PassRewardPlace& place : pass.get_claimable_rewards()) {
        const std::string track = place.premium ? "premium" : "free";
        // Without "all", only the one place with this tier and track is taken; a tier can have a
        // reward on both tracks.
        if (!bool_in(wish, "all") && (int_in(wish, "tier") != place.tier_index || text_in(wish, "track") != track))
            continue;
        const PassRewardDefinition& reward = PassTierCatalog::shared().find(place.tier_index)->reward(place.premium);
        // Rewards without coins need no payment. If a payment fails, this place stays unclaimed
        // and the others still get their turn.
        if (reward.coin_value > 0
            && !credit_battle_pass_reward(
                place.tier_index, reward.coin_value, fmt::format("battle_pass_reward:{}:{}", track, place.tier_index)))
            continue;
        _give(0, reward.item_id);
        _view["passClaimed"][track].push_back(place.tier_index);
        claimed.push_back({{"tier", place.tier_index}, {"track", track}, {"coins", reward.coin_value}});
    }
    // Also the answer if the wanted place was not among the claimable ones.
    return claimed.empty() ? _refused("not_reached") : Json{{"claimed", std::move(claimed)}};
}

Json LocalEconomy::_claim_prestige(const Json&)
{
    const SeasonDefinition& season = SeasonDefinition::shared();
    const int reached =
        season.get_prestige_steps_reached(int_in(_view, "xp"), PassTierCatalog::shared().get_max_tier_xp());
    // Pays each step under its own reference. With 2 claimed and 4 reached, steps 3 and 4 are
    // paid.
    for (int step = int32_in(_view, "prestigeClaimed") + 1; step <= reached; step++) {
        // Stops at the first failure, because only the highest paid step is remembered: going on
        // would skip the failed one for good.
        if (!credit_battle_pass_reward(
                0, season.prestige_reward_coins, fmt::format("battle_pass_prestige:{}:{}", season.id, step)))
            break;
        _view["prestigeClaimed"] = step;
    }
    return {};
}

Json LocalEconomy::_unlock_premium(const Json&)
{
    // The reference is the same each time, so a repeated request sets the flag again without a
    // second charge.
    if (!charge_battle_pass_premium(SeasonDefinition::shared().premium_price_gems, "battle_pass_premium_unlock"))
        return _refused("insufficient_funds");
    _view["premium"] = true;
    return {};
}

Json LocalEconomy::_claim_event(const Json& wish)
{
    const std::string event_id = text_in(wish, "event_id"), tier_id = text_in(wish, "tier_id");
    const EventDefinition* event = service<EventManager>().get_event(event_id);
    if (!event)
        return _refused("unknown_event");
    const auto reward = std::ranges::find(event->rewards, tier_id, &EventRewardDefinition::tier_id);
    const auto reached = service<EventManager>().get_participation(event_id);
    // The test for the end must come first, since the others look into the reward.
    if (reward == event->rewards.end() || reached.score < reward->points_required || reached.has_claimed(tier_id))
        return _refused("not_reached");
    // Coins are either the reward itself or a bonus beside it: 50 experience with 20 bonus coins
    // gives 20 coins and 50 experience.
    const int coins = reward->kind == EventRewardDefinition::COINS ? reward->amount : reward->bonus_coins;
    const int xp = reward->kind == EventRewardDefinition::XP ? reward->amount : 0;
    if (coins > 0 && !credit_event_reward(event_id, coins, fmt::format("event_reward:{}:{}", event_id, tier_id)))
        return _refused("server_error");
    _give(xp, reward->item_id);
    _view["events"][event_id]["claimed"].push_back(tier_id);
    return {{"coins", coins}, {"xp", xp}};
}

Json LocalEconomy::_begin_ad(const Json&)
{
    // The caller sends this id back when the advertisement is over, where it becomes part of the
    // payment's reference.
    return {{"nonce", secrets::make_id()}};
}

Json LocalEconomy::_complete_ad(const Json& ad)
{
    const std::string match_id = text_in(ad, "match_id");
    const int amount = int32_in(ad, "amount");
    // A match id means that the match's coins are doubled. Otherwise the amount in the request
    // counts, or the usual pay if that is not above 0.
    const int coins = !match_id.empty() ? service<MatchRewards>().get_double_bonus_coins()
        : amount > 0                    ? amount
                                        : AdPay::shared().coins;
    // The beginning of the reference differs from that in _pay_match, so the bonus and the normal
    // reward of one match are both booked.
    const bool is_paid = match_id.empty() ? credit_rewarded_ad(coins, "rewarded_ad:" + text_in(ad, "nonce"))
                                          : credit_match_reward(match_id, coins, "match_reward_bonus:" + match_id);
    return is_paid ? Json{{"coins", coins}} : _refused("server_error");
}

Json LocalEconomy::_debug(const Json& wish)
{
    const std::string key = text_in(wish, "currency");
    if (key == "identity") {
        const auto& all = CustomizationCatalog::shared();
        Json others = Json::array();
        // Keeps only what is not in the customization catalogue, then adds the whole catalogue if
        // asked to. Removing first means that no item ends up in the list twice.
        for (const std::string& id : texts_in(_view, "inventory"))
            if (!all.find(id))
                others.push_back(id);
        if (int_in(wish, "add") > 0)
            for (const CosmeticItemDefinition& item : all.all())
                others.push_back(item.id);
        _view["inventory"] = std::move(others);
        return {};
    }
    const Currency currency = WalletService::currency_of(key);
    const std::int64_t has = key == "xp" ? int_in(_view, "xp") : _wallet.get_balance(currency);
    // "set" wins over "add", and the result never falls below 0: with 50 and an "add" of -80, the
    // goal is 0 and adjust gets -50.
    const std::int64_t wanted = std::max<std::int64_t>(0, int_in(wish, "set", has + int_in(wish, "add")));
    if (key == "xp")
        _view["xp"] = wanted;
    else
        adjust(currency, wanted - has);
    return {};
}

// ---------------------------------------------------------------------------------------------------------------------
// Reactions to the game's signals

void LocalEconomy::_pay_match(int place)
{
    auto& economy = service<EconomyManager>();
    const auto& setup = service<GameSetup>();
    if (economy.is_server_authority() || !setup.missions_count_this_match())
        return;
    const auto& network = service<NetworkManager>();
    const auto& config = EconomyConfig::shared();
    const Json stake = network.get_match_stake();
    const bool has_won = place == 1;
    MatchRewardInfo reward{text_in(network.last_match_start(), "match_id")};
    // Without an id from the network, the time in seconds serves as one, since the reward needs a
    // reference of its own.
    if (reward.match_id.empty())
        reward.match_id = fmt::format("match_{}", tree().clock().unix_seconds());
    reward.win = has_won;
    reward.stake = int32_in(stake, "amount");
    reward.pot = int32_in(stake, "pot");
    reward.coins = has_won ? config.win_coin_reward : config.loss_coin_reward;
    // A stake replaces the usual reward: the winner gets the payout and the others nothing.
    if (reward.stake > 0)
        reward.coins = has_won ? int32_in(stake, "payout") : 0;
    // If the booking fails, the message to the player must not promise coins that are not in the
    // wallet.
    if (reward.coins > 0 && !credit_match_reward(reward.match_id, reward.coins, "match_reward:" + reward.match_id))
        reward.coins = 0;
    reward.event_points = _score(setup.active_event_id, has_won);
    economy.refresh_async();
    economy.match_reward_received.emit(reward);
}

int LocalEconomy::_score(const std::string& event_id, bool has_won)
{
    const EventDefinition* event = service<EventManager>().get_event(event_id);
    if (!event)
        return 0;
    const int points = has_won ? event->points_per_win : event->points_per_participation;
    // A copy, because the next statement replaces the entry from which it is read.
    const Json before = dictionary_in(_view["events"], event_id);
    // has_won counts as 1 or 0. The claimed tiers are carried over, or they could be claimed again
    // after each match.
    _view["events"][event_id] = {{"score", int_in(before, "score") + points}, {"played", int_in(before, "played") + 1},
        {"wins", int_in(before, "wins") + has_won}, {"claimed", list_in(before, "claimed")}};
    // This runs on a signal, outside answer, so nobody else would save the view.
    _save();
    return points;
}

/// Pays out the prize, except for energy, which the player already has.
void LocalEconomy::_take_prize(const std::string& transaction_id, const WheelReward& reward, const std::string& outcome)
{
    if (service<EconomyManager>().is_server_authority())
        return;
    // If the spin is not found, the prize is still paid, only with empty details in the ledger.
    const WheelResult spin =
        service<FortuneWheelManager>().describe_transaction(transaction_id).value_or(WheelResult());
    const Json metadata{{"wheel_id", spin.wheel_id}, {"segment_id", spin.segment_id},
        {"rarity", Rarity::key(spin.rarity)}, {"source", spin.spin_source}, {"outcome", outcome}};
    // At most one of the three types matches; other prizes, such as experience or items, move no
    // money.
    for (const auto& [type, currency] :
        {std::pair(WheelReward::COINS, COINS), {WheelReward::GEMS, GEMS}, {WheelReward::FRAGMENT, FRAGMENTS}})
        if (reward.type == type)
            credit_wheel_reward(currency, reward.quantity, WheelRewardGranter::reference_for(transaction_id), metadata);
    _give(reward.type == WheelReward::XP ? reward.quantity : 0, reward.item_id);
    // _move has saved the money, but not what _give has just added to the view.
    _save();
    service<EconomyManager>().refresh_async();
}
