/*
 * Derives an event's status, its grace period and its countdown text from times that the caller
 * passes in.
 */
#include "game/prizes/events/event_catalog.h"
#include "engine/base/translation.h"

EventDefinition::Status EventCatalog::compute_status(const EventDefinition& event, std::int64_t now)
{
    if (now < event.starts_at)
        return EventDefinition::UPCOMING;
    return now > event.ends_at ? EventDefinition::ENDED : EventDefinition::ACTIVE;
}

bool EventCatalog::is_recently_ended(const EventDefinition& event, std::int64_t now)
{
    // For an end at 1000, this holds from 1001 to 605800.
    return now > event.ends_at && now <= event.ends_at + CLAIM_GRACE_SEC;
}

std::int64_t EventCatalog::seconds_until(std::int64_t target, std::int64_t now)
{
    return std::max<std::int64_t>(0, target - now);
}

std::string EventCatalog::format_countdown(std::int64_t seconds)
{
    constexpr std::int64_t MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
    seconds = std::max<std::int64_t>(0, seconds);
    // Only the two largest units are shown and the rest is cut off: 187199 seconds give 2 days and
    // 3 hours.
    if (seconds >= DAY)
        return tr("%dj %dh", seconds / DAY, seconds % DAY / HOUR);
    if (seconds >= HOUR)
        return tr("%dh %dmin", seconds / HOUR, seconds % HOUR / MINUTE);
    return tr("%dmin %ds", seconds / MINUTE, seconds % MINUTE);
}
