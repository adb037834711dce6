#pragma once
#include "game/connections/notifications/notification_entry.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/list_page.h"

class DashedRow;
class IconButton;
class RowSection;

/// The inbox: all notifications by day, the newest first. Opening it marks them as read.
class NotificationCenterScreen : public ListPage, public NotificationCenterDoor {
public:
    NotificationCenterScreen();

private:
    void ready() override;
    void enter() override;
    void leave() override;
    Task<> _begin();
    void _render();
    Task<> _read_all();
    Task<> _load_more();

    std::vector<std::vector<NotificationEntry>> _days;
    std::vector<RowSection*> _sections; ///< one for each day; unused ones are hidden
    bool _is_loaded = false;
    IconButton& _mark_all;
    Column& _all_days;
    DashedRow& _more;
};
