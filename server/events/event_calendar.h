#pragma once
#include "server/base/back_end.h"

/// The events of the game itself: those that its records plan, and what whoever runs the back end adds to them in
/// `configuration.json`. One that has begun stays as it is to its end, whatever is planned by then.
class EventCalendar {
public:
    explicit EventCalendar(BackEnd& back_end);

    /// What runs, what has ended lately, the last one first, and what comes next, each as games read it.
    const std::vector<Json>& events();
    /// Nothing when there is none. Also one that has ended long ago.
    std::optional<Json> find(const std::string& event_id);
    static bool runs(const Json& event, std::int64_t now);

    /// Nothing can be won in it any more: the last matches have been played to their end.
    Signal<Json> over;
    /// Some prizes could not be given: it is told again.
    void owe_prizes(const std::string& event_id);

    static constexpr std::int64_t DAYS_SHOWN = 28; ///< after its end

private:
    void _look();
    std::vector<Json> _list(std::int64_t now) const;
    std::vector<Json> _planned(std::int64_t from, std::int64_t to) const;
    const Json& _written() const;
    void _warn_of_nothing() const;
    Json _with_additions(Json event) const;

    BackEnd& _back_end;
    Database& _database;
    /// Players are told of events with all that they have, so the list is made once in a while.
    std::vector<Json> _events;
    Json _written_then; ///< when it was made
    std::int64_t _made_at = 0; ///< Unix seconds
    Alarm _next_look{_back_end, [this] { _look(); }};
};
