/*
 * Keeps one player's events, progress and leaderboards, and tells the interface when they change.
 * The list of events comes from the saved file at first, then from `refresh_remote_async`, which
 * hands it to `apply_remote_list` to be stored, saved and timed. Progress takes another path: it
 * comes with the economy's server view and is replaced as a whole by `_apply_server_view`.
 * `_owner` ties the list to a player, and replies that arrive after a change of player are fetched
 * again or not cached. A timer, armed again after each new list and each change, announces when
 * events begin or end.
 */
#include "game/prizes/events/event_manager.h"
#include "engine/base/flow.h"
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/files/assets.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/calls/reading.h"
#include "game/connections/online/remote_config.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/prizes/events/event_catalog.h"
#include "game/prizes/events/event_pictures.h"
#include "game/prizes/events/remote_event_parser.h"
#include "game/prizes/season/battle_pass_manager.h"

static constexpr char REMOTE_CACHE_PATH[] = "events_remote.json";

using Status = EventDefinition::Status;

EventManager::EventManager() : _pictures(add<EventPictures>())
{
    // A picture that arrives changes what `banner_of` and `sponsors` return, so listeners are told
    // to ask again.
    _pictures.arrived.connect(this, [this] { events_updated.emit(); });
}

void EventManager::ready()
{
    auto& transport = service<BackendTransport>();
    // The saved list is shown without waiting for a connection. It goes through the same parser as
    // a fresh reply, and `_change_player` drops it when another player than `owner` is reported.
    if (const auto saved = user_folder().read_json(REMOTE_CACHE_PATH)) {
        _owner = text_in(*saved, "owner");
        _events = RemoteEventParser::to_definitions(list_in(*saved, "events"));
    }
    transport.player_changed.connect(this, &EventManager::_change_player);
    transport.online_ready.connect(this, [this](bool success) {
        if (success)
            refresh_remote_async();
    });
    _next_change.timeout.connect(this, &EventManager::_announce_change);
    _wait_for_change();
    auto& economy = service<EconomyManager>();
    economy.server_state_applied.connect(this, &EventManager::_apply_server_view);
    // The signal only reports later states, so the view that is already there has to be applied
    // once by hand.
    _apply_server_view(economy.get_server_view());
}

/// Forgets the previous player's events: their invitations are nobody else's business.
void EventManager::_change_player()
{
    // The same player keeps the list, for example after connecting again. An empty `_owner` means
    // that no list has been attributed to anybody.
    if (_owner == service<BackendTransport>().get_user_id() || _owner.empty())
        return;
    _owner.clear();
    _events.clear();
    _leaderboards.clear();
    user_folder().remove(REMOTE_CACHE_PATH);
    events_updated.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// Events

const EventDefinition* EventManager::get_event(const std::string& event_id) const
{
    const auto found = std::ranges::find(_events, event_id, &EventDefinition::id);
    return found == _events.end() ? nullptr : &*found;
}

Status EventManager::get_status(const std::string& event_id) const
{
    const EventDefinition* event = get_event(event_id);
    // The status is computed from the clock on each call and isn't stored, so it can't lag behind
    // the timer.
    return event ? EventCatalog::compute_status(*event, tree().clock().unix_seconds()) : Status::ENDED;
}

std::vector<const EventDefinition*> EventManager::get_events(Status status) const
{
    std::vector<const EventDefinition*> found;
    for (const EventDefinition& event : _events)
        if (EventCatalog::compute_status(event, tree().clock().unix_seconds()) == status)
            found.push_back(&event);
    return found;
}

bool EventManager::has_recently_ended_events() const
{
    return std::ranges::any_of(_events, [now = tree().clock().unix_seconds()](const EventDefinition& event) {
        return EventCatalog::is_recently_ended(event, now);
    });
}

Task<std::string> EventManager::refresh_remote_async()
{
    if (_is_refreshing)
        co_return "busy";
    auto& transport = service<BackendTransport>();
    if (!transport.is_authenticated())
        co_return std::string(EconomyManager::ERROR_OFFLINE);
    Raised refreshing(_is_refreshing);
    // Copied before the request, since the player can change while the coroutine is suspended.
    const std::string player = transport.get_user_id();
    const Json reply = co_await transport.economy_rpc_async("rpc_events_list");
    // Has to come before the call below: with the flag still up, that call would return "busy" and
    // the new player would get no list.
    refreshing.lower();
    if (player != transport.get_user_id()) // the reply is for another player, and the current one was told "busy"
        co_return co_await refresh_remote_async();
    // On failure, the events in memory and the saved file stay as they were.
    if (!bool_in(reply, "ok"))
        co_return text_in(reply, "error");
    apply_remote_list(list_in(reply, "events"));
    co_return "";
}

void EventManager::apply_remote_list(Json events)
{
    _owner = service<BackendTransport>().get_user_id();
    _events = RemoteEventParser::to_definitions(events);
    // Faults are only logged; the event stays in the list.
    for (const EventDefinition& event : _events)
        for (const std::string& fault : event.validate())
            log_warning("EventManager (serveur): {}", fault);
    // Saves the events as received, not the parsed definitions, so that `ready` can parse them
    // again. `events` is moved from here, so it must not be used below.
    user_folder().write_json(REMOTE_CACHE_PATH,
        {{"version", 1}, {"saved_at", tree().clock().unix_seconds()}, {"owner", _owner},
            {"events", std::move(events)}});
    _wait_for_change();
    events_updated.emit();
}

void EventManager::_wait_for_change()
{
    // Finds the nearest moment after now at which an event begins or ends. With now = 1000 and an
    // event from 1600 to 4600, the candidates are 1600 and 4601, so the timer runs for 600
    // seconds; at 1600 the next wait is for 4601. The comparison is strict, so that the moment
    // just announced isn't chosen again. Without a change within a day, the timer still fires
    // after 24 hours and is armed anew.
    const std::int64_t now = tree().clock().unix_seconds();
    _next_change_at = now + 24 * 3600;
    for (const EventDefinition& event : _events)
        for (const std::int64_t moment : {event.starts_at, event.ends_at + 1})
            if (moment > now)
                _next_change_at = std::min(_next_change_at, moment);
    _next_change.start(double(_next_change_at - now), false, Pace::REAL);
}

/// Doesn't play a sound during a match, or for tournaments of others. For these, nothing is fetched either: some begin
/// all the time, and all players who know of one would send a request at once.
void EventManager::_announce_change()
{
    bool has_begun = false, is_member = false;
    for (const EventDefinition& event : _events) {
        // Compares with the planned moment and not with the clock, so a timer that fires late
        // still finds its events. The `+ 1` has to match the one in `_wait_for_change`, or endings
        // would go unnoticed.
        const bool begins = event.starts_at == _next_change_at, ends = event.ends_at + 1 == _next_change_at;
        has_begun |= begins && (!event.is_community() || event.is_community_member());
        is_member |= (begins || ends) && event.is_community_member();
    }
    if (is_member) // only now does the back end know the length of the rounds, or the podium
        refresh_remote_async();
    if (has_begun && service<NavStack>().current_scene_path() != NavStack::MATCH_SCENE)
        Sounds::play("sfx_event_opens");
    events_updated.emit();
    // Comes after the loop because it overwrites `_next_change_at`, which the loop compares with.
    _wait_for_change();
}

std::shared_ptr<Texture> EventManager::banner_of(const EventDefinition& event)
{
    std::string address = event.banner_url;
    // Used only if the event has no banner of its own: takes the first non-empty banner among the
    // primary sponsors. Sponsors of other tiers are passed over.
    for (const EventSponsorDefinition& sponsor : event.sponsors)
        if (address.empty() && sponsor.tier == EventSponsorDefinition::PRIMARY)
            address = sponsor.banner_url;
    // This is null for an empty address, but also while the banner is loading. The arena's picture
    // then fills in, until `events_updated` makes the caller ask again.
    if (auto banner = _pictures.picture_at(address))
        return banner;
    // Checked first because `picture_at` forgets failed pictures, so a missing file would be tried
    // again on later calls.
    const std::string own = fmt::format("pictures/events/{}.png", event.arena_skin_id);
    return assets::exists(own) ? _pictures.picture_at(own) : nullptr;
}

// ---------------------------------------------------------------------------------------------------------------------
// Taking part

bool EventManager::Participation::has_claimed(const std::string& tier_id) const
{
    return std::ranges::find(claimed_tier_ids, tier_id) != claimed_tier_ids.end();
}

EventManager::Participation EventManager::get_participation(const std::string& event_id) const
{
    const auto found = _participation.find(event_id);
    return found == _participation.end() ? Participation() : found->second;
}

void EventManager::_apply_server_view(const Json& view)
{
    // The former progress is set aside, so that events missing from the new view disappear and
    // scores can be compared.
    auto former = std::exchange(_participation, {});
    for (const auto& [id, entry] : dictionary_in(view, "events").items())
        _participation[id] = {
            int32_in(entry, "score"), int32_in(entry, "played"), int32_in(entry, "wins"), texts_in(entry, "claimed")};
    // An event without former progress counts as having had 0 points, since `former[id]` creates
    // an empty entry. Going from 30 to 45 emits 45, a new event with 10 points emits 10, and a new
    // one with 0 emits nothing.
    for (const auto& [id, now] : _participation)
        if (now.score != former[id].score)
            event_score_changed.emit(id, now.score);
    events_updated.emit();
}

std::vector<std::string> EventManager::get_ineligibility_reasons(const std::string& event_id) const
{
    const EventDefinition* event = get_event(event_id);
    if (!event)
        return {tr("Événement inconnu.")};
    std::vector<std::string> reasons;
    // The minimum itself is enough: a rule that asks for 100 coins is met with 100 and gives a
    // reason at 99. Rule types other than these two add no reason.
    for (const EventAccessRule& rule : event->access_rules)
        if ((rule.rule_type == "MIN_BATTLE_PASS_TIER"
                && service<BattlePassManager>().get_current_tier_index() < rule.int_param)
            || (rule.rule_type == "MIN_COINS_BALANCE" && service<EconomyManager>().get_coins() < rule.int_param))
            reasons.push_back(rule.resolved_label());
    return reasons;
}

bool EventManager::start_event_match(const std::string& event_id)
{
    // The conditions are evaluated from left to right, so the remote guard is only consulted once
    // the event is known, active, open to the player and, for a community event, joined.
    const EventDefinition* event = get_event(event_id);
    if (!event || get_status(event_id) != Status::ACTIVE || !get_ineligibility_reasons(event_id).empty()
        || (event->is_community() && !event->is_community_member()) || !service<RemoteConfig>().guard("events"))
        return false;
    sponsors(event_id); // starts loading the logos, so that they are there when the match begins
    // Set before the push, which is given only the scene's path: these two statics carry the event
    // and the party size.
    ModeSelectOnline::pending_event_id = event_id;
    ModeSelectOnline::pending_auto_search_size = event->match_party_size;
    service<NavStack>().push(std::string(ModeSelectOnline::SCENE));
    return true;
}

Task<EventManager::Claim> EventManager::claim_event_reward_async(std::string event_id, std::string tier_id)
{
    const Json reply = co_await service<EconomyManager>().call_server_async(
        "rpc_economy_claim_event", {{"event_id", event_id}, {"tier_id", tier_id}});
    if (!bool_in(reply, "ok"))
        co_return Claim{false, text_in(reply, "error")};
    // A replayed reply is still a success, but it is announced only if it is also marked
    // `ASKED_AGAIN`. Otherwise, the same reward would be presented twice. `_participation` isn't
    // changed here; only `_apply_server_view` writes it.
    if (!bool_in(reply, "replayed") || bool_in(reply, EconomyManager::ASKED_AGAIN))
        event_reward_claimed.emit(event_id, tier_id, int32_in(reply, "coins"), int32_in(reply, "xp"));
    co_return Claim{true};
}

// ---------------------------------------------------------------------------------------------------------------------
// Leaderboard

static EventLeaderboard::Row _row_in(const Json& row)
{
    return {text_in(row, "userId"), trimmed(text_in(row, "displayName")), int32_in(row, "rank"), int32_in(row, "score"),
        int32_in(row, "wins")};
}

Task<EventLeaderboard> EventManager::fetch_leaderboard_async(std::string event_id, int limit)
{
    auto& transport = service<BackendTransport>();
    const std::string player = transport.get_user_id();
    const Json reply =
        co_await transport.economy_rpc_async("rpc_event_leaderboard", {{"event_id", event_id}, {"limit", limit}});
    EventLeaderboard leaderboard{.ok = bool_in(reply, "ok"), .error = text_in(reply, "error")};
    if (!leaderboard.ok) {
        if (const EventLeaderboard* cached = get_cached_leaderboard(event_id)) {
            // Replaces the error as well. Only successful replies are cached, so the caller gets
            // `ok` = true with `stale` = true, and has to look at `stale` to know that the request
            // failed.
            leaderboard = *cached;
            leaderboard.stale = true;
        }
        co_return leaderboard;
    }
    leaderboard.entries = records_in(reply, "entries", _row_in);
    if (const Json& me = dictionary_in(reply, "me"); !me.empty())
        leaderboard.me = _row_in(me);
    // A reply to the former player's request is returned to its caller but not kept, as it may
    // contain that player's own row in `me`.
    if (player == transport.get_user_id())
        _leaderboards[event_id] = leaderboard;
    co_return leaderboard;
}

const EventLeaderboard* EventManager::get_cached_leaderboard(const std::string& event_id) const
{
    const auto found = _leaderboards.find(event_id);
    return found == _leaderboards.end() ? nullptr : &found->second;
}

// ---------------------------------------------------------------------------------------------------------------------
// Used by lower modules

int EventManager::match_party_size(const std::string& event_id) const
{
    const EventDefinition* event = get_event(event_id);
    return event ? event->match_party_size : 0;
}

/// True for tournaments that are played in rounds.
bool EventManager::calls_players(const std::string& event_id) const
{
    const EventDefinition* event = get_event(event_id);
    // An unknown event gives an empty format and therefore false.
    const std::string format = event ? text_in(event->community, "format") : "";
    return format == "ELIMINATION" || format == "SWISS";
}

std::string EventManager::arena_skin_id(const std::string& event_id) const
{
    const EventDefinition* event = get_event(event_id);
    return event ? event->arena_skin_id : "";
}

std::vector<std::shared_ptr<Texture>> EventManager::sponsors(const std::string& event_id) const
{
    std::vector<std::shared_ptr<Texture>> pictures;
    const EventDefinition* event = get_event(event_id);
    if (!event)
        return pictures;
    // Pictures that aren't loaded yet are left out, so the result can be shorter than the list of
    // sponsors. Asking for them also starts the loading, which makes a later call return more.
    for (const EventSponsorDefinition& sponsor : event->sponsors)
        if (auto picture = _pictures.picture_at(sponsor.logo_url.empty() ? sponsor.banner_url : sponsor.logo_url))
            pictures.push_back(std::move(picture));
    return pictures;
}
