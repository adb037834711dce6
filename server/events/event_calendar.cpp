/*
 * Brings together events from the game's plans, from the operator's configuration and from the
 * `events` table. An event is stored once it has begun, so that it can be shown and settled after
 * the plans have moved on. `events` keeps a merged list for a few seconds, and `find` also reaches
 * older stored events. A regular check stores what has begun and emits `over` for what has ended,
 * after a delay for late matches.
 */
#include "server/events/event_calendar.h"
#include "engine/base/log.h"
#include "game/shared/goods/event_plan.h"
#include "game/shared/goods/good.h"
#include "server/configuration/configuration.h"
#include "server/matches/match_ends.h"

static constexpr std::int64_t DAY = 24 * 3600;
static constexpr double SECONDS_BETWEEN = 60;

EventCalendar::EventCalendar(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    _database.lay_out("events", {R"(
        CREATE TABLE events (
            id TEXT PRIMARY KEY,
            ends_at BIGINT NOT NULL,
            is_over BIGINT NOT NULL,
            record TEXT NOT NULL);
        CREATE INDEX events_by_end ON events (ends_at);)"});
    // Makes the first check due at once, without the usual wait of SECONDS_BETWEEN.
    _next_check.set(0);
}

// ---------------------------------------------------------------------------------------------------------------------
// In the form for clients

static Json _as_json(const EventPlan::Tier& tier)
{
    // The points serve as id unless the tier has a known good: 100 points give "100". A good comes
    // before experience, and experience before coins. Only a tier with a good can show coins
    // beside its main reward, as `bonus_coins`.
    Json json{{"tier_id", std::to_string(tier.points)}, {"points_required", tier.points}};
    const Good* good = find_good(tier.item);
    if (good) // clients show the label as its name, and the id once it is claimed
        json.update({{"tier_id", good->display_name}, {"kind", "COSMETIC"}, {"item_id", good->id},
            {"bonus_coins", tier.coins}, {"label", good->display_name}, {"rarity", good->rarity}});
    else if (tier.xp > 0)
        json.update({{"kind", "XP"}, {"amount", tier.xp}});
    else
        json.update({{"kind", "COINS"}, {"amount", tier.coins}});
    return json;
}

static Json _as_json(const PlannedEvent& event)
{
    const EventPlan& plan = *event.plan;
    Json rewards = Json::array(), prizes = Json::array();
    for (const EventPlan::Tier& tier : plan.tiers)
        rewards.push_back(_as_json(tier));
    for (const EventPlan::Prize& prize : plan.ranks)
        prizes.push_back({{"rank_from", prize.from}, {"rank_to", prize.to}, {"reward", {{"gems", prize.gems}}}});
    // The type follows from the plan's length: `days` above 0 means SEASONAL, otherwise
    // TOURNAMENT. `plan` and `id` must be there, since `_with_additions` looks up the operator's
    // entries by them.
    return {{"id", event.id()}, {"plan", plan.id}, {"display_name", plan.display_name},
        {"description", plan.description}, {"event_type", plan.days > 0 ? "SEASONAL" : "TOURNAMENT"},
        {"starts_at", event.starts_at}, {"ends_at", event.ends_at}, {"theme_color", plan.theme_color},
        {"arena_skin_id", event.arena}, {"match_party_size", plan.match_party_size},
        {"points_per_win", plan.points_per_win}, {"points_per_participation", plan.points_per_participation},
        {"max_counted_matches_per_day", plan.max_counted_matches_per_day}, {"people", plan.people},
        {"rewards", std::move(rewards)}, {"rank_rewards", std::move(prizes)}};
}

/// What the operator has written about events.
const Json& EventCalendar::_operator_events() const
{
    // Static because the method returns a reference, which has to outlive the call.
    static const Json NOTHING = Json::object();
    const auto* configuration = _back_end.find<Configuration>();
    return configuration ? dictionary_in(configuration->document(), "events") : NOTHING;
}

/// Adds what the operator has written about this event or its plan, such as sponsors or a banner. Its dates can't be
/// changed.
Json EventCalendar::_with_additions(Json event) const
{
    // The plan comes first, so that an entry for a single event replaces what is written for its
    // plan. If both have a banner, the one under the event's id is shown.
    for (const std::string& name : {text_in(event, "plan"), text_in(event, "id")})
        for (const auto& [key, value] : dictionary_in(_operator_events(), name).items())
            if (key != "id" && key != "plan" && key != "starts_at" && key != "ends_at")
                event[key] = value;
    return event;
}

/// Returns the events that run at some time between the two.
std::vector<Json> EventCalendar::_planned(std::int64_t from, std::int64_t to) const
{
    std::vector<Json> planned;
    for (const PlannedEvent& event : planned_events(from, to))
        planned.push_back(_with_additions(_as_json(event)));
    // An entry named after a plan only adds to that plan's events, so it is no event of its own.
    // Others need both dates, and their key becomes the id. `to` itself is outside the range,
    // `from` is inside.
    for (const auto& [id, event] : _operator_events().items())
        if (int_in(event, "starts_at") > 0 && int_in(event, "starts_at") < to && int_in(event, "ends_at") >= from
            && !EventPlans::shared().find(id)) {
            planned.push_back(event);
            planned.back()["id"] = id;
        }
    return planned;
}

bool EventCalendar::runs(const Json& event, std::int64_t now)
{
    // Both ends are included: an event still runs in the second of `ends_at`.
    return now >= int_in(event, "starts_at") && now <= int_in(event, "ends_at");
}

const std::vector<Json>& EventCalendar::events()
{
    constexpr std::int64_t SECONDS_KEPT = 5;
    const std::int64_t now = _back_end.clock.unix_seconds();
    // A list made at 100 serves until 104 and is made again at 105. It is also remade if the clock
    // has gone back, or as soon as the configuration differs. The reference that callers get is to
    // this same list, so its content changes with the next rebuild.
    if (now < _made_at || now >= _made_at + SECONDS_KEPT || _operator_events() != _operator_events_then) {
        _events = _list(now);
        _made_at = now;
        // Warns once per change rather than at each rebuild. It has to come after `_list`, because
        // the check searches `_events`, and before the new configuration is remembered below.
        if (_operator_events() != _operator_events_then)
            _warn_of_unknown_events();
        _operator_events_then = _operator_events();
    }
    return _events;
}

/// Warns of entries that belong to no event: a misspelt name, or an event of the operator's own without its dates.
void EventCalendar::_warn_of_unknown_events() const
{
    const EventPlans& plans = EventPlans::shared();
    for (const auto& [id, event] : _operator_events().items()) {
        // The part before the last underscore may name a plan: "cup_12" is accepted if there is a
        // plan "cup". Without an underscore, the whole id is tried again.
        const bool is_known = plans.find(id) || plans.find(id.substr(0, id.rfind('_')))
            || std::ranges::any_of(_events, [&id](const Json& other) { return text_in(other, "id") == id; });
        if (!is_known && (int_in(event, "starts_at") <= 0 || int_in(event, "ends_at") <= 0))
            log_warning("EventCalendar: configuration.json: events.{} is ignored. The game has no such event, and an "
                        "event of your own needs \"starts_at\" and \"ends_at\".",
                id);
    }
}

std::vector<Json> EventCalendar::_list(std::int64_t now) const
{
    constexpr std::int64_t DAYS_AHEAD = 28;
    std::vector<Json> events;
    // `ids` keeps an event from being listed twice. `coming` has the plans whose next event is
    // already in the list.
    std::set<std::string> ids, coming;
    // Events that haven't ended come first, then the past ones, each group with the nearest end
    // first. At 100, the ends 50, 90, 110 and 130 are listed as 110, 130, 90, 50.
    for (const std::string& record : _database.all<std::string>("SELECT record FROM events WHERE ends_at >= $1 "
                                                                "ORDER BY ends_at < $2, ABS(ends_at - $2), id",
             now - DAYS_SHOWN * DAY, now)) {
        events.push_back(_with_additions(parse_json(record).value_or(Json::object())));
        ids.insert(text_in(events.back(), "id"));
    }
    for (Json& event : _planned(now, now + DAYS_AHEAD * DAY)) {
        const std::string plan = text_in(event, "plan");
        // A plan that repeats weekly would fill the 28 days with its events, so only the first
        // coming one is taken. A running event doesn't use up that place, as `coming` isn't asked
        // for it. Events without a plan are always taken.
        const bool is_next = runs(event, now) || plan.empty() || coming.insert(plan).second;
        if (is_next && ids.insert(text_in(event, "id")).second)
            events.push_back(std::move(event));
    }
    return events;
}

std::optional<Json> EventCalendar::find(const std::string& event_id)
{
    // The list covers what is current and near. The table is asked afterwards, for events that
    // ended too long ago to be listed.
    for (const Json& event : events())
        if (text_in(event, "id") == event_id)
            return event;
    if (const auto record = _database.first<std::string>("SELECT record FROM events WHERE id = $1", event_id))
        return _with_additions(parse_json(*record).value_or(Json::object()));
    return {};
}

// ---------------------------------------------------------------------------------------------------------------------
// Beginning and end

void EventCalendar::_begin_and_end_events()
{
    constexpr std::int64_t LAST_MATCHES = 3600; // a match that began in time still counts
    // Set before anything else, so that the early return below still leaves the next check
    // planned.
    _next_check.set(SECONDS_BETWEEN);
    const std::int64_t now = _back_end.clock.unix_seconds();
    _back_end.calls.together([&] {
        // The range of one second finds the events that run right now, since `starts_at < now + 1`
        // means that it has been reached. A record that exists is left alone, so an event keeps
        // the dates with which it was first stored.
        for (const Json& event : _planned(now, now + 1))
            _database.run("INSERT INTO events (id, ends_at, is_over, record) VALUES ($1, $2, 0, $3) "
                          "ON CONFLICT (id) DO NOTHING",
                text_in(event, "id"), int_in(event, "ends_at"), to_text(event));
        // If the clock ran ahead for a while, an event that seemed over goes on, and gives its prizes at its real end.
        _database.run("UPDATE events SET is_over = 0 WHERE is_over = 1 AND ends_at >= $1", now - LAST_MATCHES);
        return Reply();
    });
    // Prizes can't be taken back, and matches that aren't stored yet could still change the ranks.
    if (_back_end.seconds_in_doubt() > 0 || _back_end.part<MatchEnds>().are_waiting())
        return;
    // An event that ends at 10000 is settled once the clock is past 13600. When the check above
    // has returned early, it keeps `is_over = 0` and is found again next time.
    for (const auto& [id, record] : _database.all<std::string, std::string>(
             "SELECT id, record FROM events WHERE is_over = 0 AND ends_at < $1", now - LAST_MATCHES))
        _back_end.calls.together([&, id = id, record = record] {
            // Marked in the same `together` in which the listeners of `over` do their work, so
            // that the next check passes over this event.
            _database.run("UPDATE events SET is_over = 1 WHERE id = $1", id);
            over.emit(_with_additions(parse_json(record).value_or(Json::object())));
            return Reply();
        });
}

void EventCalendar::owe_prizes(const std::string& event_id)
{
    // The next check that gets that far emits `over` again if the event ended more than an hour
    // ago. Listeners must therefore cope with hearing of the same event more than once.
    _database.run("UPDATE events SET is_over = 0 WHERE id = $1", event_id);
}
