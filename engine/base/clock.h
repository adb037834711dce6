#pragma once
#include <cstdint>
#include <string>

/// A moment by the calendar and the clock on the wall.
struct LocalTime {
    int year = 1970, month = 1, day = 1;
    int hour = 0, minute = 0, second = 0;
    int weekday = 4; ///< 0 is Sunday
};
/// What the calendar shows at `unix_seconds`, `zone_minutes` east of Greenwich.
LocalTime calendar(std::int64_t unix_seconds, int zone_minutes = 0);

/// "2026-01-31T12:00:00Z", as machines tell each other.
std::string iso_time(std::int64_t unix_milliseconds);

/// The one clock of the game. It moves only when a frame does, so that a test can step through a match; every reading
/// can be set. "Since start" begins at 1,000 milliseconds, as 0 means long ago.
class Clock {
public:
    std::int64_t milliseconds() const { return _microseconds / 1000; }
    std::int64_t microseconds() const { return _microseconds; }
    void advance(double seconds);

    std::int64_t unix_seconds() const { return unix_milliseconds() / 1000; }
    std::int64_t unix_milliseconds() const { return _unix_at_zero + milliseconds(); }
    void set_unix_milliseconds(std::int64_t now) { _unix_at_zero = now - milliseconds(); }

    /// Minutes east of Greenwich: the device's own, unless set.
    int zone_minutes() const { return zone_minutes_at(unix_seconds()); }
    /// Another one where it was summer then and is winter now.
    int zone_minutes_at(std::int64_t unix_seconds) const;
    void set_zone_minutes(int minutes);
    LocalTime local() const { return local_at(unix_seconds()); }
    LocalTime local_at(std::int64_t unix_seconds) const
    {
        return calendar(unix_seconds, zone_minutes_at(unix_seconds));
    }

    Clock();

private:
    std::int64_t _microseconds = 1'000'000;
    double _rest = 0;
    std::int64_t _unix_at_zero = 0;
    int _zone_minutes = -10'000;
};
