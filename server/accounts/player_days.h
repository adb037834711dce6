#pragma once
#include "server/base/back_end.h"

/// Knows which day it is for each player, by their local time. Clients send the time zone when they sign in. After a
/// change, the new zone applies from the player's next day on, and no day comes twice.
class PlayerDays {
public:
    /// In minutes east of UTC.
    static constexpr int UNKNOWN_ZONE = -12 * 60 - 1, MOST_EASTERN_ZONE = 14 * 60;

    explicit PlayerDays(BackEnd& back_end);

    void note_zone(const std::string& user_id, int minutes_east);
    /// Days since 1970.
    std::int64_t today(const std::string& user_id) const;

private:
    struct Calendar {
        int zone = 0, next_zone = 0;
        std::int64_t last_day = -1; ///< the last day on which `zone` applies; then `next_zone` does
    };
    Calendar _calendar_of(const std::string& user_id) const;
    std::int64_t _date_in(int zone) const;
    bool _is_next_day(const Calendar& calendar) const { return _date_in(calendar.zone) > calendar.last_day; }
    std::int64_t _today(const Calendar& calendar) const;

    BackEnd& _back_end;
};
