/*
 * Turns Unix milliseconds into day and time texts with the clock of the current scene tree, so a
 * tree must exist. Days are compared by their local day number, not by elapsed hours. Times of 0
 * or less mean "no time".
 */
#include "game/talk/messages/days.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"

static const Clock& _clock()
{
    return Tree::current().clock();
}

static LocalTime _local(std::int64_t at_ms)
{
    return _clock().local_at(at_ms / 1000);
}

std::string month_name(int month)
{
    static constexpr const char* MONTHS[] = {"janvier", "février", "mars", "avril", "mai", "juin", "juillet", "août",
        "septembre", "octobre", "novembre", "décembre"};
    // Months out of range are clamped: 0 gives January and 13 gives December.
    return tr(MONTHS[std::clamp(month, 1, 12) - 1]);
}

std::string date_label(int day, int month)
{
    return tr("%d %s", day == 1 ? tr_context("date", "1er") : std::to_string(day), month_name(month));
}

std::int64_t day_number(std::int64_t at_ms)
{
    // The offset is the one in force at that time, not today's. At 23:00 UTC on the first day of
    // Unix time, a zone of +60 minutes gives (82800 + 3600) / 86400 + 1 = 2. The added 1 keeps 0
    // free for "no time".
    return at_ms <= 0 ? 0 : (at_ms / 1000 + _clock().zone_minutes_at(at_ms / 1000) * 60) / 86'400 + 1;
}

std::string day_label(std::int64_t at_ms)
{
    static constexpr const char* WEEKDAYS[] = {"Dimanche", "Lundi", "Mardi", "Mercredi", "Jeudi", "Vendredi", "Samedi"};
    constexpr std::int64_t SIX_DAYS = 6 * 86'400'000LL; // after a week, the weekday would be the same as today
    if (at_ms <= 0)
        return "";
    const std::int64_t now_ms = _clock().unix_milliseconds();
    const std::int64_t days_ago = day_number(now_ms) - day_number(at_ms);
    if (days_ago == 0 || days_ago == 1)
        return tr(days_ago == 0 ? "Aujourd'hui" : "Hier");
    const LocalTime when = _local(at_ms);
    // This limit counts elapsed time. On a Monday at 10:00, last Tuesday at 11:00 is still
    // "Mardi", but 09:00 that day gets a date.
    if (now_ms - at_ms < SIX_DAYS)
        return tr(WEEKDAYS[when.weekday]);
    const std::string day = date_label(when.day, when.month);
    return when.year == _local(now_ms).year ? day : day + " " + std::to_string(when.year);
}

std::string clock_label(std::int64_t at_ms)
{
    const LocalTime when = _local(at_ms);
    return at_ms <= 0 ? "" : fmt::format("{:02}:{:02}", when.hour, when.minute);
}
