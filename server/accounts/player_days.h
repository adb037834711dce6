#pragma once
#include "server/base/back_end.h"

/// What day it is for each player, by the clock on his wall. Signing in tells where that hangs; whoever travels has his
/// new midnight from the next day on, and never the same day twice.
class PlayerDays {
public:
    /// Minutes east of Greenwich.
    static constexpr int UNKNOWN_ZONE = -12 * 60 - 1, MOST_EASTERN_ZONE = 14 * 60;

    explicit PlayerDays(BackEnd& back_end);

    void note_zone(const std::string& user_id, int minutes_east);
    /// Days since 1970.
    std::int64_t today(const std::string& user_id) const;

private:
    struct Calendar {
        int zone = 0, next_zone = 0;
        std::int64_t last_day = -1; ///< to which the former zone still applies
    };
    Calendar _calendar_of(const std::string& user_id) const;
    std::int64_t _date_in(int zone) const;
    bool _is_next_day(const Calendar& calendar) const { return _date_in(calendar.zone) > calendar.last_day; }
    std::int64_t _today(const Calendar& calendar) const;

    BackEnd& _back_end;
};
