#pragma once
#include <cstdint>
#include <string>

/// A date and a time of day.
struct LocalTime {
    int year = 1970, month = 1, day = 1;
    int hour = 0, minute = 0, second = 0;
    int weekday = 4; ///< 0 is Sunday
};
/// Converts Unix time to the date and time `zone_minutes` east of Greenwich.
LocalTime calendar(std::int64_t unix_seconds, int zone_minutes = 0);

/// Writes a time for other programs: "2026-01-31T12:00:00Z".
std::string iso_time(std::int64_t unix_milliseconds);

/// The game's only clock. It only advances with the frames, so that a test can step through a match, and every reading
/// can be set. The time since the start begins at 1,000 milliseconds, because 0 stands for "long ago".
class Clock {
public:
    std::int64_t milliseconds() const { return _microseconds / 1000; }
    std::int64_t microseconds() const { return _microseconds; }
    void advance(double seconds);

    std::int64_t unix_seconds() const { return unix_milliseconds() / 1000; }
    std::int64_t unix_milliseconds() const { return _unix_at_zero + milliseconds(); }
    void set_unix_milliseconds(std::int64_t now) { _unix_at_zero = now - milliseconds(); }

    /// Minutes east of Greenwich: the device's time zone, unless another one is set.
    int zone_minutes() const { return zone_minutes_at(unix_seconds()); }
    /// The same at another time, which may differ because of daylight saving time.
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
    double _rest = 0; ///< the part of a microsecond that is still to be counted
    std::int64_t _unix_at_zero = 0;
    int _zone_minutes = -10'000; ///< this value stands for the device's time zone
};
