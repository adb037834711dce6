/*
 * Works out each player's local day from the server's clock and a stored calendar of two zones.
 * The current zone applies up to `last_day`, and the next one takes over afterwards. Each reading
 * goes through `_calendar_of`, which also repairs impossible days, and a new row is written only
 * when the zone changes.
 */
#include "server/accounts/player_days.h"

PlayerDays::PlayerDays(BackEnd& back_end) : _back_end(back_end)
{
    _back_end.database.lay_out("player_days", {R"(
        CREATE TABLE player_calendars (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            zone BIGINT NOT NULL,
            next_zone BIGINT NOT NULL,
            last_day BIGINT NOT NULL);)"});
}

PlayerDays::Calendar PlayerDays::_calendar_of(const std::string& user_id) const
{
    const auto found = _back_end.database.first<int, int, std::int64_t>(
        "SELECT zone, next_zone, last_day FROM player_calendars WHERE user_id = $1", user_id);
    // Without a row, `last_day` is -1, by which `note_zone` recognizes a player whose zone isn't
    // known yet.
    Calendar calendar = found ? std::make_from_tuple<Calendar>(*found) : Calendar();
    // A day far in the future was stored while the clock was wrong.
    if (calendar.last_day > _date_in(MOST_EASTERN_ZONE) + 1)
        calendar.last_day = _date_in(calendar.next_zone) - 1;
    return calendar;
}

std::int64_t PlayerDays::_date_in(int zone) const
{
    constexpr std::int64_t DAY = 24 * 3600;
    // At 82,800 seconds, 23:00 UTC on day 0, a zone of 120 minutes gives 90,000 / 86,400, so day
    // 1.
    return (_back_end.clock.unix_seconds() + zone * 60) / DAY;
}

std::int64_t PlayerDays::_today(const Calendar& calendar) const
{
    // After a move west, the new zone may still be at an earlier date. The maximum then holds the
    // day at `last_day` until that zone has caught up.
    return _is_next_day(calendar) ? std::max(calendar.last_day, _date_in(calendar.next_zone)) : calendar.last_day;
}

std::int64_t PlayerDays::today(const std::string& user_id) const
{
    return _today(_calendar_of(user_id));
}

void PlayerDays::note_zone(const std::string& user_id, int minutes_east)
{
    if (minutes_east == UNKNOWN_ZONE)
        return;
    const Calendar former = _calendar_of(user_id);
    if (former.last_day >= 0 && former.next_zone == minutes_east)
        return;
    Calendar now{minutes_east, minutes_east, _date_in(minutes_east) - 1}; // the first known zone applies at once
    // If the previous change has taken effect by now, its `next_zone` is the current one. The
    // player's present day becomes the last in that zone.
    if (former.last_day >= 0)
        now = {_is_next_day(former) ? former.next_zone : former.zone, minutes_east, _today(former)};
    _back_end.database.run("INSERT INTO player_calendars (user_id, zone, next_zone, last_day) VALUES ($1, $2, $3, $4) "
                           "ON CONFLICT (user_id) DO UPDATE SET zone = excluded.zone, next_zone = excluded.next_zone, "
                           "last_day = excluded.last_day",
        user_id, now.zone, now.next_zone, now.last_day);
}
