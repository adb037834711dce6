/*
 * Stores the player's energy as an amount and the moment when its next unit began to grow, and
 * derives the current amount from these two and the clock. _now() only calculates, while _settle()
 * stores the result. Matches, grants, advertisements and a new maximum settle first, so that past
 * time counts under the old values. Each change is saved before its signals go out. A timer and
 * the return from sleep lead to _tick(), which handles a new day and regained energy.
 */
#include "game/belongings/economy/energy_manager.h"
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/shared/goods/economy_config.h"

static constexpr char SAVE_PATH[] = "energy.json";

static int _max_energy()
{
    const auto& config = EconomyConfig::shared();
    const bool has_premium = bool_in(service<EconomyManager>().get_server_view(), "premium");
    return has_premium ? config.pass_max_energy : config.free_max_energy;
}

void EnergyManager::ready()
{
    // Comes before _load(), which falls back to the maximum if the file has no amount.
    _maximum = _max_energy();
    if (!_load())
        _charge = {_maximum, tree().clock().unix_seconds()};
    // A new player has no day stored yet, so this also writes the first file.
    _roll_day();
    _settle();
    service<EconomyManager>().server_state_applied.connect(this, &EnergyManager::_apply_maximum);
    _ticker.timeout.connect(this, &EnergyManager::_tick);
    _ticker.start(60, true, Pace::REAL);
    if (auto* device = find_service<Device>()) // timers don't run while a phone sleeps
        device->resumed.connect(this, [this] {
            tree().defer(*this, [this] { _tick(); }); // the clock is only corrected with the next frame
        });
}

void EnergyManager::_tick()
{
    _roll_day();
    const int before = _charge.energy;
    _settle();
    // If the amount did change, _recharge() has already emitted this signal. Otherwise it is
    // emitted here, so that displays can update the remaining time.
    if (_charge.energy == before)
        energy_changed.emit(before, _maximum);
}

// ---------------------------------------------------------------------------------------------------------------------
// How much there is

/// Returns the energy with what has come back by now: nothing if it was full or if the clock was set back.
EnergyManager::Charge EnergyManager::_now() const
{
    const std::int64_t now = tree().clock().unix_seconds();
    if (now < _charge.since || _charge.energy >= _maximum)
        return {_charge.energy, now};
    const int interval = EconomyConfig::shared().energy_regen_interval_seconds;
    // Only whole units count, and `since` moves by just their time, so the started unit keeps its
    // progress. With an interval of 600 seconds, 1500 seconds give 2 units, `since` moves by 1200,
    // and 300 seconds stay counted.
    const std::int64_t gained = (now - _charge.since) / interval;
    if (_charge.energy + gained >= _maximum)
        return {_maximum, now};
    return {_charge.energy + int(gained), _charge.since + gained * interval};
}

int EnergyManager::seconds_until_next_energy() const
{
    const Charge charge = _now();
    if (charge.energy >= _maximum)
        return 0;
    // After _now(), less than one interval has passed since `since`, so the result lies between 1
    // and the interval.
    return EconomyConfig::shared().energy_regen_interval_seconds - int(tree().clock().unix_seconds() - charge.since);
}

bool EnergyManager::has_energy_for_match() const
{
    return get_energy() >= EconomyConfig::shared().energy_cost_per_online_match;
}

void EnergyManager::_settle()
{
    const Charge before = std::exchange(_charge, _now());
    if (_charge.energy != before.energy)
        _recharge(_charge.energy, "regen");
    else if (_charge.since < before.since)
        _save(); // the clock was set back: the next run must not wait for the old time
}

// `energy` is the new total, not the amount added. Callers change their own fields first, so that
// this one save stores them too.
void EnergyManager::_recharge(int energy, const std::string& source)
{
    _charge.energy = energy;
    _save();
    energy_recharged.emit(energy, source);
    energy_changed.emit(energy, _maximum);
}

/// Applies a new maximum, which the premium pass raises. The energy that has come back until now is kept.
void EnergyManager::_apply_maximum()
{
    if (_max_energy() == _maximum)
        return;
    // Still uses the old maximum. If the energy was full, `since` moves to now, and the time spent
    // full doesn't turn into energy under a higher maximum.
    _settle();
    _maximum = _max_energy();
    _save(); // energy grows from now on, also for the next run
    max_energy_changed.emit(_maximum);
    energy_changed.emit(_charge.energy, _maximum);
}

// ---------------------------------------------------------------------------------------------------------------------
// Matches, advertisements, rewards

bool EnergyManager::consume_for_match(const std::string& match_id)
{
    // Regained energy has to count before the check. From a full charge, this also sets `since` to
    // now, so the next unit starts to grow with this match.
    _settle();
    // Only the last id is remembered, but it is saved, so a repeat after a restart costs nothing
    // either. Without an id, each call counts as a new match.
    if (!match_id.empty() && match_id == _last_match_id)
        return true;
    const int cost = EconomyConfig::shared().energy_cost_per_online_match;
    const bool is_enough = _charge.energy >= cost;
    if (is_enough)
        _charge.energy -= cost;
    if (!match_id.empty())
        _last_match_id = match_id;
    _save();
    if (is_enough) {
        energy_consumed.emit(_charge.energy);
        energy_changed.emit(_charge.energy, _maximum);
    }
    return is_enough;
}

bool EnergyManager::has_granted_reference(const std::string& reference_id) const
{
    return std::ranges::find(_granted, reference_id) != _granted.end();
}

bool EnergyManager::grant_energy(int amount, const std::string& reference_id, const std::string& source)
{
    if (reference_id.empty() || amount <= 0) {
        log_warning("EnergyManager: grant_energy() refusé (reference_id vide ou montant <= 0).");
        return false;
    }
    _settle();
    if (has_granted_reference(reference_id))
        return true;
    _granted.push_back(reference_id);
    if (_granted.size() > GRANT_REFERENCE_MEMORY)
        _granted.pop_front();
    // Isn't capped: 4 of 5 plus 3 gives 7, and nothing comes back by itself until the amount is
    // below the maximum again.
    _recharge(_charge.energy + amount, source);
    return true;
}

std::string EnergyManager::_today() const
{
    const LocalTime today = tree().clock().local();
    return fmt::format("{:04}-{:02}-{:02}", today.year, today.month, today.day);
}

int EnergyManager::get_daily_ad_recharges_left() const
{
    // Compares the day itself, so the result is right after midnight even before _roll_day() has
    // run.
    const int watched = _ads_day == _today() ? _ads_watched : 0;
    return std::max(0, EconomyConfig::shared().max_daily_energy_ads - watched);
}

/// Resets the count of watched advertisements on a new day.
void EnergyManager::_roll_day()
{
    const std::string today = _today();
    if (std::exchange(_ads_day, today) == today)
        return;
    _ads_watched = 0;
    _save();
    daily_ad_count_changed.emit(get_daily_ad_recharges_left());
}

bool EnergyManager::claim_energy_from_ad(const std::string& reference_id)
{
    if (reference_id.empty()) {
        log_warning("EnergyManager: claim_energy_from_ad() reference_id vide refusé.");
        return false;
    }
    _roll_day();
    _settle();
    // Comes before the limit check, so a repeat of the day's last advertisement still returns
    // true.
    if (reference_id == _last_ad_reference)
        return true;
    if (!can_recharge_via_ad())
        return false;
    _last_ad_reference = reference_id;
    _ads_watched++;
    // Stops at the maximum, unlike grant_energy(): 4 of 5 plus 3 gives 5. This can't cut energy
    // above the maximum, because can_recharge_via_ad() is false then.
    _recharge(std::min(_charge.energy + EconomyConfig::shared().energy_ad_reward, _maximum), "ad");
    daily_ad_count_changed.emit(get_daily_ad_recharges_left());
    return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// On this device

/// Returns false if nothing was saved. New players start with full energy.
bool EnergyManager::_load()
{
    const auto saved = user_folder().read_json(SAVE_PATH);
    if (!saved || !saved->is_object())
        return false;
    const std::int64_t now = tree().clock().unix_seconds(), since = int_in(*saved, "last_regen_unix", now);
    // Keeps an amount above the maximum, since rewards can lead there. A negative amount becomes
    // 0, and a start time that isn't positive becomes now.
    _charge = {std::max(0, int32_in(*saved, "current_energy", _maximum)), since > 0 ? since : now};
    _ads_watched = std::max(0, int32_in(*saved, "daily_ad_count"));
    _ads_day = text_in(*saved, "daily_ad_reset_date", _today());
    _last_match_id = text_in(*saved, "last_consumed_match_id");
    for (const Json& reference : list_in(*saved, "granted_reference_ids"))
        if (reference.is_string())
            _granted.push_back(reference.get<std::string>());
    return true;
}

void EnergyManager::_save() const
{
    user_folder().write_json(SAVE_PATH,
        {{"version", 1}, {"current_energy", _charge.energy}, {"last_regen_unix", _charge.since},
            {"daily_ad_count", _ads_watched}, {"daily_ad_reset_date", _ads_day},
            {"last_consumed_match_id", _last_match_id}, {"granted_reference_ids", _granted}});
}
