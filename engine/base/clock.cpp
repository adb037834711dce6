/*
 * Keeps time that moves only through `advance`, and converts Unix time to calendar fields. The
 * system clock is read once, on construction; later readings follow from the counted microseconds.
 */
#include "engine/base/clock.h"
#include <chrono>
#include <cmath>
#include <ctime>
#include <fmt/format.h>

Clock::Clock()
{
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    set_unix_milliseconds(std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
}

void Clock::advance(double seconds)
{
    // The fraction is carried over so that frames don't lose time: a 60th of a second is 16,666.67
    // microseconds, so 16,666 are counted and about 0.67 waits for the next call.
    const double due = seconds * 1e6 + _rest;
    const double whole = std::floor(due);
    _microseconds += std::int64_t(whole);
    _rest = due - whole;
}

int Clock::zone_minutes_at(std::int64_t unix_seconds) const
{
    if (_zone_minutes > -10'000)
        return _zone_minutes;
    const std::time_t then = unix_seconds;
    std::tm local{};
    tzset(); // the device may be in another time zone by now
    localtime_r(&then, &local);
    return int(local.tm_gmtoff / 60);
}

void Clock::set_zone_minutes(int minutes)
{
    _zone_minutes = minutes;
}

LocalTime calendar(std::int64_t unix_seconds, int zone_minutes)
{
    // Shifting the time first makes the UTC conversion yield local fields.
    const std::time_t shifted = unix_seconds + zone_minutes * 60;
    std::tm fields{};
    gmtime_r(&shifted, &fields);
    return {fields.tm_year + 1900, fields.tm_mon + 1, fields.tm_mday, fields.tm_hour, fields.tm_min, fields.tm_sec,
        fields.tm_wday};
}

std::string iso_time(std::int64_t unix_milliseconds)
{
    const LocalTime time = calendar(unix_milliseconds / 1000);
    return fmt::format(
        "{:04}-{:02}-{:02}T{:02}:{:02}:{:02}Z", time.year, time.month, time.day, time.hour, time.minute, time.second);
}
