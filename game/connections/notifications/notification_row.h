#pragma once
#include "game/connections/notifications/notification_entry.h"
#include "game/interface/widgets/kit/list_row.h"

/// One notification in the inbox. Its press leads to what it is about; it offers none when that is nowhere.
class NotificationRow : public ListRow {
public:
    explicit NotificationRow(NotificationEntry entry);

    /// "Il y a 5 min"; "" for 0.
    static std::string format_relative_time(std::int64_t created_at_ms);
    /// "Aujourd'hui", "Hier", "24/12/2026"; "Plus tôt" for 0.
    static std::string format_day_label(std::int64_t at_ms);
    /// The same for all moments of a day: "2026-12-24"; "" for 0.
    static std::string day_key(std::int64_t at_ms);
};
