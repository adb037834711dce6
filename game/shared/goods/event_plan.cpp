/*
 * Reads the plans of recurring events and computes which occurrences fall into a span of time.
 * Nothing about occurrences is stored: weekly ones are counted from the first Monday of 1970 and
 * those in rotation from the start of the season, so the same plans and season always give the
 * same dates, arenas and ids. planned_events joins both kinds and sorts them. The occurrences
 * point to plans in the shared catalog, which lives as long as the program.
 */
#include "game/shared/goods/event_plan.h"
#include "engine/base/clock.h"
#include "engine/files/record.h"
#include "game/shared/goods/season_definition.h"
#include <charconv>

static constexpr std::int64_t MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR, WEEK = 7 * DAY;
// 1 January 1970 was a Thursday, so the first Monday came four days later.
static constexpr std::int64_t FIRST_MONDAY = 4 * DAY; ///< of 1970

void EventPlan::Tier::read(Record& record)
{
    record.field("points", points, 1);
    record.field("coins", coins, 0);
    record.field("xp", xp, 0);
    record.field("item", item);
}

void EventPlan::Prize::read(Record& record)
{
    record.field("from", from, 1);
    // The lower limit is the value of `from`, which must therefore be read first.
    record.field("to", to, from);
    record.field("gems", gems, 0);
}

/// Converts a time such as "Friday 18:00 UTC" to seconds since Monday 00:00. Returns -1 for any other text.
static std::int64_t _time_of_week(std::string_view text)
{
    constexpr std::string_view DAYS[]{"Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Sunday"};
    const auto* day = std::ranges::find_if(DAYS, [&](std::string_view name) { return text.starts_with(name); });
    if (day == std::end(DAYS))
        return -1;
    text.remove_prefix(day->size());
    int hour = 0, minute = 0;
    const char* end = text.data() + text.size();
    // After the day, exactly " 18:00 UTC" is left: the size of the literal without its final zero.
    // The hour must end at position 3 and the minute at 6, so each needs two digits. "Friday 18:00
    // UTC" gives 4 * 86400 + 18 * 3600 = 410400.
    if (text.size() != std::size(" 00:00 UTC") - 1 || !text.ends_with(" UTC")
        || std::from_chars(text.data() + 1, end, hour).ptr != text.data() + 3
        || std::from_chars(text.data() + 4, end, minute).ptr != text.data() + 6)
        return -1;
    return (day - DAYS) * DAY + hour * HOUR + minute * MINUTE;
}

void EventPlan::read(Record& record)
{
    std::string starts, ends;
    record.field("display_name", display_name);
    record.field("description", description);
    record.field("theme_color", theme_color);
    record.field("starts", starts);
    record.field("ends", ends);
    record.field("days", days, 0);
    record.field("arenas", arenas);
    record.field("points_per_win", points_per_win, 0);
    record.field("points_per_participation", points_per_participation, 0);
    record.field("max_counted_matches_per_day", max_counted_matches_per_day, 0);
    record.field("match_party_size", match_party_size, 2, 4);
    record.field("people", people, 1, 4);
    record.field("tiers", tiers);
    record.field("ranks", ranks);

    if (display_name.empty())
        record.fault("il lui faut un nom");
    if (!theme_color.empty() && !Color::parse(theme_color))
        record.fault(fmt::format("« {} » n'est pas une couleur", theme_color));
    // An event in rotation has no fixed time in the week. Its starts and ends are ignored, and
    // both fields keep their 0.
    if (days > 0)
        return;
    starts_in_week = _time_of_week(starts);
    ends_in_week = _time_of_week(ends);
    // An unreadable end is -1 and fails the second test. An end before the start is refused too,
    // so no event runs past Sunday night, which _add_weekly relies on.
    if (starts_in_week < 0 || ends_in_week <= starts_in_week)
        record.fault("il lui faut days, ou starts et ends dans la même semaine");
}

std::vector<EventPlan> EventPlan::load_all()
{
    std::vector<EventPlan> all;
    // The id is not a field of the record but the key under which it was loaded.
    for (auto& [id, plan] : load_records<EventPlan>("resources/goods/events"))
        all.emplace_back(std::move(plan)).id = id;
    return all;
}

std::string PlannedEvent::id() const
{
    // The date is enough to tell occurrences of one plan apart: a weekly event starts once a week,
    // and one in rotation lasts at least a whole day.
    const LocalTime day = calendar(starts_at);
    return fmt::format("{}_{:04}{:02}{:02}", plan->id, day.year, day.month, day.day);
}

/// `number` counts the occurrences of the event, which use the arenas in rotation.
static PlannedEvent _planned(const EventPlan& plan, std::int64_t starts_at, std::int64_t ends_at, std::int64_t number)
{
    // With three arenas, occurrence 7 uses the one at index 7 % 3 = 1. The number must not be
    // negative, which both callers ensure by starting at 0 or later.
    return {
        &plan, starts_at, ends_at, plan.arenas.empty() ? "" : plan.arenas[std::size_t(number) % plan.arenas.size()]};
}

static void _add_weekly(std::vector<PlannedEvent>& found, const EventPlan& plan, std::int64_t from, std::int64_t to)
{
    // Begins with the week that contains `from`. Earlier weeks can't matter, because an event ends
    // in the week in which it starts. The loop has no condition, as the return below ends it.
    for (std::int64_t week = std::max<std::int64_t>(0, (from - FIRST_MONDAY) / WEEK);; week++) {
        const std::int64_t monday = FIRST_MONDAY + week * WEEK;
        // An event that starts exactly at `to` is left out, while one that ends exactly at `from`
        // is included below, since its last second counts.
        if (monday + plan.starts_in_week >= to)
            return;
        if (monday + plan.ends_in_week >= from)
            found.push_back(_planned(plan, monday + plan.starts_in_week, monday + plan.ends_in_week, week));
    }
}

/// Adds the events in rotation. They follow each other from the start of the season and begin again after the last one.
static void _add_in_turn(std::vector<PlannedEvent>& found, std::int64_t from, std::int64_t to)
{
    // The turn follows the order of the catalog, and a round lasts as long as all its plans
    // together. Adding a plan or changing its days therefore moves the dates of the others, even
    // of occurrences under way.
    std::vector<const EventPlan*> plans;
    std::int64_t days = 0;
    for (const EventPlan& plan : EventPlans::shared().all())
        if (plan.days > 0) {
            plans.push_back(&plan);
            days += plan.days;
        }
    if (plans.empty())
        return;
    const std::int64_t season = SeasonDefinition::shared().starts_at;
    // Skips the rounds that are over. With plans of 3 and 4 days and `from` 16 days into the
    // season, this is round 16 / 7 = 2, which starts on day 14. Nothing is planned before the
    // season.
    std::int64_t round = std::max<std::int64_t>(0, (from - season) / (days * DAY));
    // The inner loop moves the start on, so after the last plan it is already that of the next
    // round. All plans of a round share its number and thus the index for their arenas.
    for (std::int64_t start = season + round * days * DAY; start < to; round++)
        for (const EventPlan* plan : plans) {
            // This is the first second of the next event, so the current one ends a second earlier
            // and the two never overlap.
            const std::int64_t next = start + plan->days * DAY;
            if (start < to && next > from)
                found.push_back(_planned(*plan, start, next - 1, round));
            start = next;
        }
}

std::vector<PlannedEvent> planned_events(std::int64_t from, std::int64_t to)
{
    std::vector<PlannedEvent> found;
    // Plans in rotation are left to _add_in_turn, and those whose end doesn't come after their
    // start are passed over.
    for (const EventPlan& plan : EventPlans::shared().all())
        if (plan.days == 0 && plan.ends_in_week > plan.starts_in_week)
            _add_weekly(found, plan, from, to);
    _add_in_turn(found, from, to);
    // Events with the same start are ordered by id, so that the result doesn't depend on the order
    // in which they were found.
    std::ranges::sort(found, {},
        [](const PlannedEvent& event) { return std::pair(event.starts_at, std::string_view(event.plan->id)); });
    return found;
}
