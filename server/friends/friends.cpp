/*
 * Keeps a relation as up to two rows, one from each player's point of view, so that a request is
 * ASKED in one and ASKS in the other. add writes both rows, while remove and block change the
 * player's own row and let _part clear the opposite one, unless that is a block. Once the rows are
 * written, _tell and _notify inform the devices, and parted lets other parts react.
 */
#include "server/friends/friends.h"
#include "server/accounts/accounts.h"
#include "server/notifications/notifications.h"

Friends::Friends(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    _database.lay_out("friends", {R"(
        CREATE TABLE friends (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            other_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            relation BIGINT NOT NULL,
            since_ms BIGINT NOT NULL,
            PRIMARY KEY (user_id, other_id));
        CREATE INDEX friends_of_other ON friends (other_id);)"});
}

Friends::Relation Friends::relation(const std::string& user_id, const std::string& other_id) const
{
    // A missing row means NOBODY; that value itself isn't written to the table.
    return Relation(
        _database.first<int>("SELECT relation FROM friends WHERE user_id = $1 AND other_id = $2", user_id, other_id)
            .value_or(NOBODY));
}

bool Friends::is_blocked(const std::string& one, const std::string& other) const
{
    // A block stands only in the row of the player who made it, so both directions have to be
    // looked up.
    return relation(one, other) == BLOCKED || relation(other, one) == BLOCKED;
}

std::vector<std::string> Friends::friends_of(const std::string& user_id) const
{
    return _database.all<std::string>(
        "SELECT other_id FROM friends WHERE user_id = $1 AND relation = $2", user_id, int(FRIEND));
}

Json Friends::list(const std::string& user_id, int limit) const
{
    Json list = Json::array();
    // The first sort key is false for friends, which puts them on top; the others follow by
    // falling number: BLOCKED, ASKS, ASKED. Only friends are shown as online, so a mere request
    // doesn't reveal that.
    for (const auto& [other_id, relation] :
        _database.all<std::string, int>("SELECT other_id, relation FROM friends WHERE user_id = $1 "
                                        "ORDER BY relation <> $2, relation DESC, since_ms DESC, other_id LIMIT $3",
            user_id, int(FRIEND), limit))
        if (const auto other = _back_end.part<Accounts>().find(other_id))
            list.push_back({{"user", as_json(*other)}, {"state", relation},
                {"online", relation == FRIEND && _back_end.lines.is_here(other_id)}});
    return list;
}

// ---------------------------------------------------------------------------------------------------------------------

void Friends::_relate(const std::string& user_id, const std::string& other_id, Relation relation)
{
    // Renewing since_ms moves a changed relation to the front of its kind in list.
    _database.run(
        "INSERT INTO friends (user_id, other_id, relation, since_ms) VALUES ($1, $2, $3, $4) "
        "ON CONFLICT (user_id, other_id) DO UPDATE SET relation = excluded.relation, since_ms = excluded.since_ms",
        user_id, other_id, int(relation), _back_end.clock.unix_milliseconds());
}

bool Friends::_forget(const std::string& user_id, const std::string& other_id)
{
    return _database.run("DELETE FROM friends WHERE user_id = $1 AND other_id = $2 AND relation <> $3", user_id,
               other_id, int(BLOCKED))
        > 0;
}

void Friends::add(const std::string& user_id, const std::string& other_id, const std::string& but_session)
{
    // Asking again changes nothing. A block, however, would be overwritten in either row, so
    // callers must rule that out beforehand, as _may_add does.
    const Relation before = relation(user_id, other_id);
    if (before == FRIEND || before == ASKED)
        return;
    // If A asks B, A's row says ASKED and B's says ASKS. When B then adds A, this is true and both
    // rows become FRIEND.
    const bool has_agreed = before == ASKS;
    _relate(user_id, other_id, has_agreed ? FRIEND : ASKED);
    _relate(other_id, user_id, has_agreed ? FRIEND : ASKS);
    _notify(other_id, user_id, has_agreed);
    if (has_agreed) // the request is answered
        _back_end.part<Notifications>().take_back(user_id, NotificationCode::FRIEND_REQUEST, other_id);
    // Only this player's other devices are left to tell, because _notify has reached the other
    // player.
    _tell(user_id, but_session);
}

void Friends::remove(const std::string& user_id, const std::string& other_id, const std::string& but_session)
{
    // Unlike _forget, this deletes a block too, which is how players lift their own.
    _database.run("DELETE FROM friends WHERE user_id = $1 AND other_id = $2", user_id, other_id);
    _part(user_id, other_id, but_session);
}

void Friends::block(const std::string& user_id, const std::string& other_id, const std::string& but_session)
{
    _relate(user_id, other_id, BLOCKED);
    _part(user_id, other_id, but_session);
}

/// Withdraws the requests between the two. The other player is only told if this changes something for them.
void Friends::_part(const std::string& user_id, const std::string& other_id, const std::string& but_session)
{
    auto& notifications = _back_end.part<Notifications>();
    notifications.take_back(user_id, NotificationCode::FRIEND_REQUEST, other_id);
    notifications.take_back(other_id, NotificationCode::FRIEND_REQUEST, user_id);
    if (_forget(other_id, user_id))
        _tell(other_id);
    _tell(user_id, but_session);
    // Comes after all changes to the rows, because listeners look up the new relation:
    // Presence::_part checks whether it is BLOCKED.
    parted.emit(user_id, other_id);
}

void Friends::_tell(const std::string& user_id, const std::string& but_session)
{
    _back_end.lines.tell(user_id, "friends_changed", Json::object(), but_session);
}

void Friends::_notify(const std::string& user_id, const std::string& from_id, bool has_agreed)
{
    const auto from = _back_end.part<Accounts>().find(from_id);
    const std::string& name = from->name();
    // The key holds both ids in order, so each pair of sender and receiver has its own allowance.
    // An acceptance doesn't use it up and is not quiet.
    const bool is_quiet = !has_agreed && !_announcements.take(from_id + " " + user_id, _back_end.clock.milliseconds());
    _back_end.part<Notifications>().send(user_id,
        {.code = has_agreed ? NotificationCode::FRIEND_REQUEST_ACCEPTED : NotificationCode::FRIEND_REQUEST,
            .subject = has_agreed ? name + " a accepté ta demande d'ami" : name + " t'a envoyé une demande d'ami",
            .content = {{"fromUserId", from_id}, {"fromUsername", from->username}, {"actorId", from_id},
                {"actorName", name}, {"data", {{"user_id", from_id}}}},
            .sender_id = from_id,
            .is_quiet = is_quiet});
    if (is_quiet) // otherwise, the notification makes the player's devices update their list
        _tell(user_id);
}
