#pragma once
#include "server/events/event_scores.h"
#include <optional>

/// Events that others bring into the list: tournaments that players organise. `back_end.provide<EventSource>(…)`.
class EventSource {
public:
    /// What this player sees of them, each as games read an event (`rpc_events_list`).
    virtual std::vector<Json> events_for(const std::string& user_id) = 0;
    /// Who may see that event's board; nothing when it is none of theirs.
    virtual std::optional<bool> may_read(const std::string& event_id, const std::string& user_id) = 0;
    /// Who stands on its board, the first one first, where more than points tells; else nothing.
    virtual std::vector<std::string> board_of(const std::string& event_id) { return {}; }
    /// By what a match for that event counts: it is counted here, and its players are told. Nothing when it is none of
    /// theirs, or when they count by themselves.
    virtual std::optional<EventScoring> scoring_of(const std::string& event_id) { return {}; }

protected:
    ~EventSource() = default;
};
