/*
 * Reads dates and times as UTC; shorter forms are first completed to the full one.
 */
#include "engine/base/iso_text.h"
#include <algorithm>
#include <chrono>
#include <ctime>

std::int64_t iso_to_unix_ms(const std::string& text)
{
    std::tm time{};
    if (!strptime(text.c_str(), "%Y-%m-%dT%H:%M:%S", &time))
        return 0;
    using namespace std::chrono;
    const year_month_day date(year(time.tm_year + 1900), month(unsigned(time.tm_mon) + 1), day(unsigned(time.tm_mday)));
    if (!date.ok()) // `timegm` would turn 30 February into 2 March
        return 0;
    // Times before 1970 become 0 as well, the same result as for unreadable text.
    return std::max<std::int64_t>(0, timegm(&time)) * 1000;
}

std::int64_t written_time(std::string text)
{
    constexpr std::size_t DATE_LENGTH = 10, MINUTE_LENGTH = 16;
    if (text.size() == DATE_LENGTH)
        text += "T00:00:00";
    else if (text.size() > DATE_LENGTH)
        text[DATE_LENGTH] = 'T';
    // "2026-01-31 18:00" has 16 characters and gets its seconds here; a bare date already has
    // them.
    if (text.size() == MINUTE_LENGTH)
        text += ":00";
    return iso_to_unix_ms(text) / 1000;
}
