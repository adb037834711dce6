/*
 * Counts the player's progress in missions, saves it for each player and claims the rewards.
 * Signals about statistics, steps and the start and end of a match reach _add, _step, _begin_match
 * and _end_match, which all change counts through _set. For this, _entry_of creates an entry or
 * restarts one whose period is over, whereas _find_entry only reads and treats such an entry as
 * missing. _progress_of combines the entry with the matches that the back end has counted, and
 * callers see that result. _change then brings about a deferred signal and a delayed write.
 */
#include "game/prizes/missions/mission_manager.h"
#include "engine/base/secrets.h"
#include "engine/files/folder.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/calls/reading.h"
#include "game/prizes/missions/mission_evaluator.h"
#include "game/prizes/missions/mission_event_tracker.h"
#include "game/prizes/season/season_manager.h"

static constexpr char SAVE_PATH[] = "missions.json";
static constexpr std::int64_t DAY = 24 * 3600;

using Scope = MissionDefinition::Scope;

static const std::vector<MissionDefinition>& _all()
{
    return MissionCatalog::shared().all();
}

void MissionManager::ready()
{
    for (const MissionDefinition& mission : _all())
        if (std::string key = MissionEvaluator::stat_key_for(mission); !key.empty())
            _counted_by.emplace(std::move(key), &mission);
    // Has to come before _await_progress, as loading replaces `_entries` and would discard the
    // entries created there.
    _load();
    _await_progress();
    service<BackendTransport>().player_changed.connect(this, &MissionManager::_change_player);
    auto& economy = service<EconomyManager>();
    economy.server_state_applied.connect(this, &MissionManager::_apply_server_view);
    if (const Json& view = economy.get_server_view(); !view.empty())
        _apply_server_view(view);
    auto& tracker = service<MissionEventTracker>();
    tracker.stat_changed.connect(this, [this](const std::string& stat, int, int more) { _add(stat, more); });
    tracker.stepped.connect(this, &MissionManager::_step);
    auto& events = service<GameEvents>();
    events.match_context_started.connect(this, [this] { _begin_match(); });
    events.match_context_ended.connect(this, [this](const Seats&, int place, int pawns_lost, int captures, int turns) {
        _end_match(place, pawns_lost, captures, turns);
    });
    _saving.timeout.connect(this, &MissionManager::_save);
    if (auto* device = find_service<Device>())
        device->paused.connect(this, &MissionManager::leave); // a phone may end the game without further notice
    _next_refresh.timeout.connect(this, &MissionManager::_follow_calendar);
    _follow_calendar();
}

// ---------------------------------------------------------------------------------------------------------------------
// Progress

std::int64_t MissionManager::_today() const
{
    const Clock& clock = tree().clock();
    // The day changes at local midnight: at 23:00 UTC in a zone of +120 minutes, 82,800 + 7,200 =
    // 90,000 seconds already fall into the next day.
    return (clock.unix_seconds() + clock.zone_minutes() * 60) / DAY;
}

std::string MissionManager::_period_of(const MissionDefinition& mission) const
{
    return period_key(mission.period, _today(), service<SeasonManager>().get_current_season_id());
}

bool MissionManager::_is_active(const MissionDefinition& mission) const
{
    return mission.is_active(service<SeasonManager>().get_current_season_id(), tree().clock().unix_seconds());
}

/// Missions that depend on luck. Their target falls by one after each PITY_CATCHUP_THRESHOLD_DAYS without progress.
static constexpr std::array PITY_ELIGIBLE_KINDS{MissionDefinition::DICE_DOUBLE_SIX, MissionDefinition::DOOR_BROKEN};
static constexpr int PITY_CATCHUP_THRESHOLD_DAYS = 7;

static bool _depends_on_luck(const MissionDefinition& mission)
{
    return std::ranges::find(PITY_ELIGIBLE_KINDS, mission.kind) != PITY_ELIGIBLE_KINDS.end();
}

int MissionManager::_target_of(const MissionDefinition& mission, const Entry* entry) const
{
    if (!entry || !_depends_on_luck(mission))
        return mission.target_count;
    // A clock that was set back counts as no waiting. After 15 days, a target of 3 falls by 15 / 7
    // = 2 to 1; after 22 days it would reach 0 but stays at 1.
    const std::int64_t days = std::max<std::int64_t>(0, tree().clock().unix_seconds() - entry->last_progress_at) / DAY;
    return int(std::max<std::int64_t>(1, mission.target_count - days / PITY_CATCHUP_THRESHOLD_DAYS));
}

/// True if the mission counts matches, each of them at most once, when it is over.
static bool _counts_matches(const MissionDefinition& mission)
{
    using Kind = MissionDefinition::Kind;
    return mission.kind == Kind::PLAY_MATCH || mission.kind == Kind::WIN_MATCH || mission.kind == Kind::CONDITIONAL_WIN;
}

/// Returns null if there is no entry for the current period.
const MissionManager::Entry* MissionManager::_find_entry(const MissionDefinition& mission) const
{
    const auto found = _entries.find(mission.id);
    // An entry of a former period stays in the map until _entry_of restarts it.
    return found != _entries.end() && found->second.period == _period_of(mission) ? &found->second : nullptr;
}

MissionManager::Progress MissionManager::_progress_of(const MissionDefinition& mission) const
{
    const Entry* entry = _find_entry(mission);
    const int target = _target_of(mission, entry), matches = _matches[std::size_t(mission.period)];
    // Missions that count matches can't run ahead of the back end: with 3 wins here and 2 matches
    // counted there, the result is 2. Limiting the count to `target` matters when bad luck has
    // lowered the target.
    const int count = entry ? std::min({entry->count, target, _counts_matches(mission) ? matches : target}) : 0;
    return {&mission, count, target, entry && entry->claimed, std::max(0, mission.least_matches() - matches)};
}

std::vector<MissionManager::Progress> MissionManager::get_active_missions() const
{
    std::vector<Progress> active;
    for (const MissionDefinition& mission : _all())
        if (_is_active(mission))
            active.push_back(_progress_of(mission));
    return active;
}

bool MissionManager::is_claimable(const std::string& mission_id) const
{
    const MissionDefinition* mission = MissionCatalog::shared().find(mission_id);
    return mission && _is_active(*mission) && _progress_of(*mission).is_claimable();
}

std::string MissionManager::get_suggested_alternative(const std::string& mission_id) const
{
    constexpr int STAGNATION_THRESHOLD_DAYS = 3;
    const MissionDefinition* mission = MissionCatalog::shared().find(mission_id);
    const MissionDefinition* easier = mission ? MissionCatalog::shared().find(mission->alt_mission_id) : nullptr;
    if (!easier || easier == mission || !easier->enabled || !_is_active(*easier) || !_is_active(*mission))
        return "";
    const Entry* entry = _find_entry(*mission);
    // _await_progress has created an entry even for a mission without progress, so its wait can be
    // measured. If the count last changed 72 hours ago, the player is stuck; after 71 hours, not
    // yet.
    const bool is_stuck = entry && !entry->claimed && entry->count < _target_of(*mission, entry)
        && tree().clock().unix_seconds() - entry->last_progress_at >= STAGNATION_THRESHOLD_DAYS * DAY;
    return is_stuck ? easier->id : "";
}

std::vector<MatchMissions::Mission> MissionManager::active_missions() const
{
    std::vector<Mission> missions;
    for (const Progress& progress : get_active_missions())
        missions.push_back(
            {progress.mission->id, progress.mission->display_name, Period(progress.mission->period), progress.count,
                progress.target_count, progress.claimed, MissionEvaluator::where_caption(*progress.mission)});
    return missions;
}

/// Shows the new missions when a day begins. This checks the date at least once a minute, as timers stop while the
/// device sleeps.
void MissionManager::_follow_calendar()
{
    constexpr std::int64_t MINUTE = 60;
    const Clock& clock = tree().clock();
    const std::int64_t today = _today(), former = std::exchange(_day, today);
    // At 23:59:30 this waits 30 seconds instead of 60, so that the new day shows at once. The wait
    // can't be 0: at midnight the remainder is 0, which gives a full minute.
    _next_refresh.start(
        double(std::min(MINUTE, DAY - (clock.unix_seconds() + clock.zone_minutes() * 60) % DAY)), false, Pace::REAL);
    if (former == today)
        return;
    _matches[MissionDefinition::DAILY] = 0; // until the back end sends those of the new day
    if (monday_of(former) != monday_of(today))
        _matches[MissionDefinition::WEEKLY] = 0;
    // The entries need no change, as _find_entry ignores those whose period is over. Listeners
    // only have to fetch the missions again.
    missions_updated.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// Counting

MissionManager::Entry& MissionManager::_entry_of(const MissionDefinition& mission)
{
    Entry& entry = _entries[mission.id];
    // A time of 0 marks an entry that was just inserted or was read without a valid time. The new
    // time is the present, although there is no progress yet, because waiting is measured from it.
    // The reference stays valid when other entries are added, as std::map doesn't move its
    // elements.
    if (std::string period = _period_of(mission); entry.last_progress_at == 0 || entry.period != period) {
        entry = {std::move(period), 0, false, tree().clock().unix_seconds()};
        _save_soon();
    }
    return entry;
}

/// Creates entries for missions without progress, too, so that the player's waiting time is known: after a while,
/// missions of luck get easier, and others have an easier alternative.
void MissionManager::_await_progress()
{
    for (const MissionDefinition& mission : _all())
        if ((_depends_on_luck(mission) || !mission.alt_mission_id.empty()) && _is_active(mission))
            _entry_of(mission);
}

void MissionManager::_set(const MissionDefinition& mission, int count)
{
    Entry& entry = _entry_of(mission);
    count = std::min(count, mission.target_count);
    // An unchanged count must not renew `last_progress_at`, or the reset to 0 before each match
    // would keep restarting the player's waiting time.
    if (entry.claimed || entry.count == count)
        return;
    entry.count = count;
    entry.last_progress_at = tree().clock().unix_seconds();
    _change();
}

void MissionManager::_add(const std::string& stat, int amount)
{
    const auto [first, last] = _counted_by.equal_range(stat);
    for (auto counted = first; counted != last; ++counted) {
        const MissionDefinition& mission = *counted->second;
        if (!_is_active(mission))
            continue;
        const Entry& entry = _entry_of(mission);
        if (entry.count >= _target_of(mission, &entry)) // progress would raise a target that bad luck has lowered
            continue;
        // A mission within one match can only be completed at its end.
        const int most = mission.target_count - (mission.scope == Scope::PER_MATCH);
        // With a target of 5, a count of 3 and an amount of 4, a mission within one match stops at
        // 4, while others reach 5. The outer maximum keeps a negative amount from lowering the
        // count.
        _set(mission, std::max(entry.count, std::min(entry.count + amount, most)));
    }
}

/// Only the pawn that has begun a sequence can continue it.
void MissionManager::_step(int pawn_id, const std::string& step)
{
    for (const MissionDefinition& mission : _all()) {
        if (mission.scope != Scope::SEQUENCE || !OnlineMatchType::accepts(mission.match_type, _match_type)
            || !_is_active(mission) || is_claimable(mission.id))
            continue;
        Sequence& sequence = _sequences[mission.id];
        // The size is checked first, as a finished sequence has no next step to look up. A step
        // that doesn't fit is ignored without a reset: if pawn 3 has taken the first step, pawn 2
        // can't take the second, but pawn 3 still can later.
        if (sequence.done == mission.sequence.size() || mission.sequence[sequence.done] != step
            || (sequence.pawn_id >= 0 && sequence.pawn_id != pawn_id))
            continue;
        sequence = {pawn_id, sequence.done + 1};
        _set(mission, int(sequence.done));
    }
}

/// Resets the missions that have to be completed within one match, unless their reward has been earned but not
/// claimed yet.
void MissionManager::_begin_match()
{
    const auto& setup = service<GameSetup>();
    _match_type = setup.missions_count_this_match() ? setup.current_online_match_type() : OnlineMatchType::NOT_ONLINE;
    _sequences.clear();
    for (const MissionDefinition& mission : _all())
        if (mission.scope != Scope::CUMULATIVE && OnlineMatchType::accepts(mission.match_type, _match_type)
            && !is_claimable(mission.id))
            _set(mission, 0);
}

void MissionManager::_end_match(int place, int pawns_lost, int captures, int turns)
{
    const MatchRecord match{place == 1, captures, pawns_lost, turns};
    // As _add stops one short of the target, such missions are completed here. If the condition
    // isn't met, the count gathered during the match goes back to 0.
    for (const MissionDefinition& mission : _all())
        if (mission.scope == Scope::PER_MATCH && OnlineMatchType::accepts(mission.match_type, _match_type)
            && _is_active(mission) && !is_claimable(mission.id))
            _set(mission, MissionEvaluator::evaluate_match_end(mission, match) ? mission.target_count : 0);
}

/// Emits `missions_updated` once for all changes of a frame.
void MissionManager::_change()
{
    tree().defer_once(*this, "change", [this] { missions_updated.emit(); });
    _save_soon();
}

/// Waits before writing to the disk, as a match changes something every few seconds.
void MissionManager::_save_soon()
{
    constexpr double PATIENCE = 10;
    // A wait that is already running is left alone, so the first unsaved change decides when the
    // file is written.
    if (!_saving.is_running())
        _saving.start(PATIENCE, false, Pace::REAL);
}

void MissionManager::leave()
{
    // This also runs when the device pauses and after a logout. Without a pending change there is
    // nothing to write, and the timer is stopped here because _save doesn't do so.
    if (_saving.is_running())
        _save();
    _saving.stop();
}

// ---------------------------------------------------------------------------------------------------------------------
// Claiming rewards

Task<MissionManager::Claim> MissionManager::claim_reward_async(std::string mission_id)
{
    if (!is_claimable(mission_id))
        co_return Claim{false, "not_eligible"};
    const MissionDefinition& mission = *MissionCatalog::shared().find(mission_id);
    // Both can change while the call is under way, so they are noted before it. `mission_id` is
    // passed by value since a reference might not stay valid during the wait.
    const std::string period = _period_of(mission), player = _player;
    const Json reply =
        co_await service<EconomyManager>().call_server_async("rpc_economy_claim_mission", {{"mission_id", mission_id}});
    Claim claim{bool_in(reply, "ok"), text_in(reply, "error")};
    // The player must still be the same, unless nobody was signed in at the start. A replayed
    // reply only counts as new if it is also marked with ASKED_AGAIN.
    claim.is_new = claim.ok && (player.empty() || player == _player)
        && (!bool_in(reply, "replayed") || bool_in(reply, EconomyManager::ASKED_AGAIN));
    // If a new period has begun meanwhile, its entry must not be marked for a claim of the old
    // one. The exchange comes last, so it sets the flag only if the other conditions hold; if the
    // flag was already set, no change is announced.
    if (Entry& entry = _entry_of(mission);
        claim.is_new && entry.period == period && !std::exchange(entry.claimed, true))
        _change();
    co_return claim;
}

/// Takes over from the back end which missions have been claimed in its current day, week and season. Near midnight,
/// its day can differ from that of this device.
void MissionManager::_apply_server_view(const Json& view)
{
    // Moves `_day` on first. Otherwise, the next calendar check could clear match counts that have
    // just arrived for the new day.
    _follow_calendar();
    std::vector<int> matches = ints_in(view, "missionsMatches");
    // `_matches` is indexed by period, so its size has to stay the same. Periods that the view
    // lacks count as 0.
    matches.resize(_matches.size());
    if (matches != _matches) {
        _matches = std::move(matches);
        _change();
    }
    if (view.empty()) // the player has signed out
        return;
    const std::vector<std::string> claimed = texts_in(view, "missionsClaimed");
    const std::string& season = service<SeasonManager>().get_current_season_id();
    for (const MissionDefinition& mission : _all()) {
        // If the two days differ, a mission is skipped when that gives it another period, and
        // taken over when its period is the same on both sides.
        if (period_key(mission.period, int_in(view, "missionsDay"), season) != _period_of(mission))
            continue;
        const bool is_claimed = std::ranges::find(claimed, mission.id) != claimed.end();
        // Reading through _progress_of creates no entry, so unclaimed missions without one stay
        // that way.
        if (_progress_of(mission).claimed == is_claimed)
            continue;
        _entry_of(mission).claimed = is_claimed;
        _change();
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Saving

/// Returns a key that doesn't reveal who the player is.
static std::string _key_of(const std::string& player)
{
    return player.empty() ? "" : secrets::fingerprint(player);
}

/// Each player finds their own progress on this device. Progress made before anyone had signed in goes to the first
/// player who does.
void MissionManager::_change_player()
{
    const std::string player = _key_of(service<BackendTransport>().get_user_id());
    const std::string former = std::exchange(_player, player);
    if (former == player)
        return;
    // Has to happen before `_entries` is replaced, or the former player's progress would be lost.
    if (!former.empty())
        _others[former] = _to_json();
    const auto found = _others.find(player);
    // The entries are kept only if nobody was signed in before and the new player has no state
    // here. A returning player gets their own state back, which replaces anything counted while
    // nobody was signed in.
    if (!former.empty() || found != _others.end()) {
        _entries = _read(dictionary_in(_others, player));
        _sequences.clear();
    }
    // `_entries` now holds this player's state, and a second copy would become outdated.
    if (found != _others.end())
        _others.erase(found);
    _await_progress();
    _change();
    if (player.empty())
        leave(); // a logout clears the device right after; nothing may be written then
}

std::map<std::string, MissionManager::Entry> MissionManager::_read(const Json& missions)
{
    constexpr int MOST = 1'000'000; // more than any mission needs
    std::map<std::string, Entry> entries;
    for (const auto& [id, entry] : missions.items()) {
        const std::int64_t last_progress_at =
            int_in(entry, "last_progress_at", int_in(entry, "moved_at")); // "moved_at" in older files
        // Limits what a damaged file can bring in: no negative count, and none near the range's
        // end, where adding to it might overflow. A time of 0 makes _entry_of restart the entry.
        entries[id] = {text_in(entry, "period"), std::clamp(int32_in(entry, "count"), 0, MOST),
            bool_in(entry, "claimed"), std::max<std::int64_t>(0, last_progress_at)};
    }
    return entries;
}

Json MissionManager::_to_json() const
{
    Json missions = Json::object();
    for (const auto& [id, entry] : _entries)
        missions[id] = {{"period", entry.period}, {"count", entry.count}, {"claimed", entry.claimed},
            {"last_progress_at", entry.last_progress_at}};
    return missions;
}

void MissionManager::_load()
{
    const auto saved = user_folder().read_json(SAVE_PATH);
    if (!saved)
        return;
    // If the same player signs in again, _change_player finds no difference and keeps the loaded
    // entries.
    _player = text_in(*saved, "player");
    _entries = _read(dictionary_in(*saved, "missions"));
    // Stays in JSON form; _change_player reads a player's part when they return.
    _others = dictionary_in(*saved, "others");
}

void MissionManager::_save()
{
    user_folder().write_json(
        SAVE_PATH, {{"version", 1}, {"player", _player}, {"missions", _to_json()}, {"others", _others}});
}
