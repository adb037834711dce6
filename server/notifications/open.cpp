/*
 * Reads the calls of games about notifications and hands them to `Notifications`, for the calling
 * player only. Calls that change something pass on the asker with its session, so that the
 * player's other devices are told and this one isn't.
 */
#include "server/notifications/open.h"
#include "server/base/call.h"
#include "server/notifications/notifications.h"

namespace {

struct PageWish {
    int limit = 30;
    std::string cursor;
    void read(Given& given)
    {
        given.number("limit", limit, 1, 100);
        // Has to hold a time, a colon and an id, as `page` makes them.
        given.text("cursor", cursor, 0, 100);
    }
};

struct NotificationIds {
    std::vector<std::string> ids;
    void read(Given& given) { given.ids("ids", ids, 300); }
};

}

static Notifications& _notifications(const Call& call)
{
    return call.back_end.part<Notifications>();
}

static Reply _list(Call& call, const PageWish& wish)
{
    return _notifications(call).page(call.user_id(), wish.limit, wish.cursor);
}

static Reply _delete(Call& call, const NotificationIds& wish)
{
    _notifications(call).remove(call.asker(), wish.ids);
    return {};
}

static Reply _state(Call& call)
{
    return _notifications(call).read_state(call.user_id());
}

static Reply _mark_read(Call& call, const NotificationIds& wish)
{
    _notifications(call).mark_read(call.asker(), wish.ids);
    // The calling session is left out when the change is sent, so it gets the new state with the
    // reply.
    return _state(call);
}

static Reply _mark_all_read(Call& call)
{
    _notifications(call).mark_all_read(call.asker());
    return _state(call);
}

void open_notifications(BackEnd& back_end)
{
    back_end.start<Notifications>(back_end);
    Calls& calls = back_end.calls;
    calls.add("list_notifications", _list);
    calls.add("delete_notifications", _delete);
    calls.add("rpc_notifications_state", _state);
    calls.add("rpc_notifications_mark_read", _mark_read);
    calls.add("rpc_notifications_mark_all_read", _mark_all_read);
}
