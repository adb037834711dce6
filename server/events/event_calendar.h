#pragma once
#include "server/base/back_end.h"

/// The game's own events: those that its records plan, and those that the operator adds in `configuration.json`. An
/// event that has begun doesn't change until its end, even if the plans do.
class EventCalendar {
public:
    explicit EventCalendar(BackEnd& back_end);

    /// Current events, those that have ended lately with the last one first, and the next ones, in the form for
    /// clients.
    const std::vector<Json>& events();
    /// Returns nothing if there is no such event. Also finds events that ended long ago.
    std::optional<Json> find(const std::string& event_id);
    static bool runs(const Json& event, std::int64_t now);

    /// Emitted when nothing more can be won in the event, as its last matches are over.
    Signal<Json> over;
    /// Call this if some prizes could not be given: `over` is emitted again later.
    void owe_prizes(const std::string& event_id);

    static constexpr std::int64_t DAYS_SHOWN = 28; ///< after the end of an event

private:
    void _begin_and_end_events();
    std::vector<Json> _list(std::int64_t now) const;
    std::vector<Json> _planned(std::int64_t from, std::int64_t to) const;
    const Json& _operator_events() const;
    void _warn_of_unknown_events() const;
    Json _with_additions(Json event) const;

    BackEnd& _back_end;
    Database& _database;
    /// The result of `events()`. Cached for a few seconds, because the state that is sent to each player contains it.
    std::vector<Json> _events;
    Json _operator_events_then; ///< the operator's entries from which `_events` was made
    std::int64_t _made_at = 0; ///< Unix seconds
    Alarm _next_check{_back_end, [this] { _begin_and_end_events(); }};
};
