#pragma once
#include "game/connections/notifications/notification_entry.h"
#include "game/interface/widgets/kit/list_row.h"

/// A notification in the inbox. Pressing it opens the screen that it is about. If there is none, it can't be pressed.
class NotificationRow : public ListRow {
public:
    explicit NotificationRow(NotificationEntry entry);

    /// Returns a text such as "Il y a 5 min", or "" for 0.
    static std::string format_relative_time(std::int64_t created_at_ms);
    /// Returns "Aujourd'hui", "Hier", a date such as "24/12/2026", or "Plus tôt" for 0.
    static std::string format_day_label(std::int64_t at_ms);
    /// Returns the local day, such as "2026-12-24", or "" for 0.
    static std::string day_key(std::int64_t at_ms);
};
