/*
 * Stores what players are to be told and passes it on to their devices. Everything goes through
 * `send`, even the news that a player has deleted or read something on one device: the methods for
 * this change the database first and then send an INBOX_CHANGED notification to the player's other
 * sessions. What is read is kept in two ways, as a mark on single rows and as one time per player
 * up to which everything counts as read. `read_state` puts both together.
 */
#include "server/notifications/notifications.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "server/accounts/accounts.h"

Notifications::Notifications(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // The steps build on each other: the last one drops an index that the second one creates, so
    // their order matters.
    _database.lay_out("notifications",
        {R"(
        CREATE TABLE notifications (
            id TEXT PRIMARY KEY,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            code BIGINT NOT NULL,
            subject TEXT NOT NULL,
            content TEXT NOT NULL,
            sender_id TEXT NOT NULL,
            created_at_ms BIGINT NOT NULL,
            is_read BIGINT NOT NULL DEFAULT 0);
        CREATE INDEX notifications_of_user ON notifications (user_id, created_at_ms, id);
        CREATE TABLE notifications_read (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            all_before_ms BIGINT NOT NULL);)",
            "CREATE INDEX notifications_of_sender ON notifications (sender_id)",
            "CREATE INDEX notifications_read_by_user ON notifications (user_id, created_at_ms) WHERE is_read = 1", R"(
        DROP INDEX notifications_of_sender;
        CREATE INDEX notifications_from ON notifications (sender_id, user_id, code);)"});
    // `sender_id` doesn't refer to `users`, so the database can't remove these rows by itself, as
    // it does for the receiver.
    back_end.part<Accounts>().deleted.connect([this](const std::string& user_id) {
        _database.run("DELETE FROM notifications WHERE sender_id = $1", user_id);
    });
}

static Json _as_json(const std::string& id, const Notification& notification, std::int64_t created_at_ms)
{
    return {{"id", id}, {"code", int(notification.code)}, {"subject", notification.subject},
        {"content", notification.content}, {"sender_id", notification.sender_id},
        {"create_time", iso_time(created_at_ms)}};
}

void Notifications::send(const std::string& user_id, const Notification& notification)
{
    const std::string id = secrets::make_id();
    const std::int64_t now = _back_end.clock.unix_milliseconds();
    // Volatile ones still get an id and can be sent below, but no later page contains them. The
    // removal skips the newest 5000 and deletes at most 100 older ones at a time.
    if (std::ranges::count(VOLATILE_CODES, notification.code) == 0) {
        _database.run("INSERT INTO notifications (id, user_id, code, subject, content, sender_id, created_at_ms) "
                      "VALUES ($1, $2, $3, $4, $5, $6, $7)",
            id, user_id, int(notification.code), notification.subject, notification.content.dump(),
            notification.sender_id, now);
        // Going through all notifications of a player takes far longer than adding one, so only one in sixteen removes
        // old ones.
        if (id.front() == '0')
            _database.run("DELETE FROM notifications WHERE id IN (SELECT id FROM notifications WHERE user_id = $1 "
                          "ORDER BY created_at_ms DESC, id DESC LIMIT 100 OFFSET $2)",
                user_id, MOST_KEPT);
    }
    if (!notification.is_quiet)
        _back_end.lines.tell(user_id, "notification", _as_json(id, notification, now), notification.but_session);
}

void Notifications::take_back(
    const std::string& user_id, NotificationCode code, const std::string& sender_id, const std::string& about)
{
    // The session is empty because no device of the player did this, so all of them are told.
    remove({user_id, ""},
        _database.all<std::string>("SELECT id FROM notifications WHERE user_id = $1 AND code = $2 AND sender_id = $3 "
                                   "AND content LIKE '%' || $4 || '%'",
            user_id, int(code), sender_id, about));
}

Json Notifications::page(const std::string& user_id, int limit, const std::string& cursor) const
{
    // Without a cursor of two parts, every row lies before this point, so the page starts with the
    // newest.
    std::int64_t before_ms = std::numeric_limits<std::int64_t>::max();
    std::string before_id;
    if (const auto parts = split(cursor, ":"); parts.size() == 2) {
        before_ms = std::atoll(parts[0].c_str());
        before_id = parts[1];
    }
    Json notifications = Json::array();
    std::string last;
    for (const auto& [id, code, subject, content, sender_id, created_at_ms] :
        _database.all<std::string, int, std::string, std::string, std::string, std::int64_t>(
            "SELECT id, code, subject, content, sender_id, created_at_ms FROM notifications "
            "WHERE user_id = $1 AND (created_at_ms, id) < ($2, $3) ORDER BY created_at_ms DESC, id DESC LIMIT $4",
            user_id, before_ms, before_id, limit + 1)) {
        // One row more than the limit was asked for. With a limit of 30, a 31st row isn't returned
        // but proves that more follow, and the cursor names the 30th; with exactly 30 rows, the
        // loop ends and the cursor is empty.
        if (int(notifications.size()) == limit) // there are older ones
            return {{"notifications", std::move(notifications)}, {"cursor", last}};
        const Notification notification{
            NotificationCode(code), subject, parse_json(content).value_or(Json::object()), sender_id};
        notifications.push_back(_as_json(id, notification, created_at_ms));
        // Time and id, as in the ORDER BY: several notifications can share a millisecond, and time
        // alone would skip or repeat some.
        last = fmt::format("{}:{}", created_at_ms, id);
    }
    return {{"notifications", std::move(notifications)}, {"cursor", ""}};
}

void Notifications::remove(const Asker& player, const std::vector<std::string>& ids)
{
    // Because of the player's id in the condition, ids of other players' notifications have no
    // effect.
    for (const std::string& id : ids)
        _database.run("DELETE FROM notifications WHERE id = $1 AND user_id = $2", id, player.user_id);
    if (!ids.empty())
        _tell_devices(player, {{"removed", ids}});
}

void Notifications::_tell_devices(const Asker& player, Json change)
{
    send(player.user_id,
        {.code = NotificationCode::INBOX_CHANGED, .content = std::move(change), .but_session = player.session});
}

// ---------------------------------------------------------------------------------------------------------------------
// Read notifications

Json Notifications::read_state(const std::string& user_id) const
{
    const std::int64_t all_before_ms =
        _database.first<std::int64_t>("SELECT all_before_ms FROM notifications_read WHERE user_id = $1", user_id)
            .value_or(0);
    // Rows up to `all_before_ms` are left out, as that time already covers them.
    return {{"readAllBeforeMs", all_before_ms},
        {"readIds",
            _database.all<std::string>("SELECT id FROM notifications WHERE user_id = $1 AND is_read = 1 "
                                       "AND created_at_ms > $2 ORDER BY created_at_ms DESC LIMIT $3",
                user_id, all_before_ms, MOST_SHOWN)}};
}

void Notifications::mark_read(const Asker& player, const std::vector<std::string>& ids)
{
    for (const std::string& id : ids)
        _database.run("UPDATE notifications SET is_read = 1 WHERE id = $1 AND user_id = $2", id, player.user_id);
    // Sends the whole state instead of the change, so a device that missed an earlier one catches
    // up.
    _tell_devices(player, read_state(player.user_id));
}

/// Games only know the second in which a notification came. Those of the current second are marked one by one, as more
/// may follow.
void Notifications::mark_all_read(const Asker& player)
{
    // At 5400 ms, this is 5000, and 4999 is stored. Those from 5000 on get their own mark, so one
    // that comes at 5800 stays unread.
    const std::int64_t this_second_ms = _back_end.clock.unix_seconds() * 1000;
    _database.run("INSERT INTO notifications_read (user_id, all_before_ms) VALUES ($1, $2) "
                  "ON CONFLICT (user_id) DO UPDATE SET all_before_ms = excluded.all_before_ms",
        player.user_id, this_second_ms - 1);
    _database.run("UPDATE notifications SET is_read = 1 WHERE user_id = $1 AND created_at_ms >= $2", player.user_id,
        this_second_ms);
    _tell_devices(player, read_state(player.user_id));
}
