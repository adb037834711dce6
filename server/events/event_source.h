#pragma once
#include "server/events/event_scores.h"
#include <optional>

/// Events that other modules add to the list, such as tournaments that players organise. Registered with
/// `back_end.provide<EventSource>(…)`.
class EventSource {
public:
    /// The events that this player can see, in the form for clients (`rpc_events_list`).
    virtual std::vector<Json> events_for(const std::string& user_id) = 0;
    /// Returns whether the player may see the event's ranking, or nothing if the event is from another source.
    virtual std::optional<bool> may_read(const std::string& event_id, const std::string& user_id) = 0;
    /// The players on the event's ranking, best first, if more than their points decides. Otherwise empty.
    virtual std::vector<std::string> board_of(const std::string& event_id) { return {}; }
    /// Returns how matches count for the event, if they are to be counted by `Events`, which then also tells the
    /// players. Returns nothing if the event is from another source, or if this source counts by itself.
    virtual std::optional<EventScoring> scoring_of(const std::string& event_id) { return {}; }

protected:
    ~EventSource() = default;
};
