/*
 * Measures three operations on a player's full inbox at the back end and returns the time of the
 * slowest. The inbox is first filled up to `MOST_KEPT`, and a page of 100 supplies the ids to mark
 * as read.
 */
#include "server/notifications/notifications.h"
#include "server/accounts/accounts.h"
#include "server/host/host.h"
#include "tools/bench/bench.h"

MEASURE(inbox_ms, "slowest operation on a player's 5,000 notifications: add one, read a page, mark some as read")
{
    BackEnd back_end;
    open_modules(back_end);
    auto& notifications = back_end.part<Notifications>();
    const Asker player{back_end.part<Accounts>().create({"device", "player"}), ""};
    const auto send = [&] {
        back_end.clock.advance(1);
        notifications.send(player.user_id, {.code = NotificationCode::SYSTEM, .subject = "Coucou"});
    };
    for (int i = 0; i < Notifications::MOST_KEPT; i++)
        send();
    std::vector<std::string> ids;
    const Json page = notifications.page(player.user_id, 100, "");
    for (const Json& entry : page["notifications"])
        ids.push_back(entry["id"]);
    // Done once before the timing, so that the first timed call doesn't differ from the rest by
    // finding them unread.
    notifications.mark_read(player, ids);
    double slowest = 0;
    // `nanoseconds_of` repeats each of these many times, so `send` goes on adding to an inbox that
    // is already full.
    for (const std::function<void()>& happens : {std::function<void()>(send),
             {[&] { notifications.page(player.user_id, 30, ""); }}, {[&] { notifications.mark_read(player, ids); }}})
        slowest = std::max(slowest, nanoseconds_of(happens) / 1e6);
    return slowest;
}
