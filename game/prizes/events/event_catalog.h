#pragma once
#include "game/prizes/events/event_definition.h"

/// Calculates what follows from an event's times, which are in Unix seconds.
struct EventCatalog {
    static constexpr std::int64_t CLAIM_GRACE_SEC = 7 * 86'400; ///< how long an event counts as recently ended

    static EventDefinition::Status compute_status(const EventDefinition& event, std::int64_t now);
    static bool is_recently_ended(const EventDefinition& event, std::int64_t now);
    /// Returns 0 if `target` has passed.
    static std::int64_t seconds_until(std::int64_t target, std::int64_t now);
    /// "2j 4h", "4h 12min" or "12min 5s", in the player's language.
    static std::string format_countdown(std::int64_t seconds);
};
