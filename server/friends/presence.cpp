/*
 * Turns what happens to players into messages for the friends who follow them. The constructor
 * connects to the signals of the lines, LiveFigures, Accounts and Friends, which from then on
 * drive _came, _went, _tell_state and _part. Who follows whom and who is active is kept in memory
 * only, while the time a player was last seen goes to the database. Followers are weak references
 * to lines, so lists are swept of dead ones whenever _followers_of or unfollow goes through them.
 */
#include "server/friends/presence.h"
#include "server/friends/privacy.h"
#include "server/live/live_figures.h"
#include "server/matches/matches.h"
#include "server/notifications/notifications.h"

Presence::Presence(BackEnd& back_end) : _back_end(back_end)
{
    back_end.database.lay_out("presence", {R"(
        CREATE TABLE presence (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            seen_at BIGINT NOT NULL);)"});
    back_end.lines.came.connect(this, &Presence::_came);
    back_end.lines.went.connect(this, &Presence::_went);
    back_end.part<LiveFigures>().match_changed.connect(this, &Presence::_tell_state);
    // Only the list of those who followed the deleted player goes; lines of that player in other
    // lists are swept out once they are dead.
    back_end.part<Accounts>().deleted.connect(this, [this](const std::string& user_id) { _followers.erase(user_id); });
    // Each of the two may be following the other, so both directions have to be cut.
    back_end.part<Friends>().parted.connect(this, [this](const std::string& one, const std::string& other) {
        _part(one, other);
        _part(other, one);
    });
}

// ---------------------------------------------------------------------------------------------------------------------
// Coming and going

static void _tell(BackEnd& back_end, const std::vector<Weak<Line>>& lines, const Json& joins, const Json& leaves)
{
    // Built once and shared by all lines, rather than once per follower.
    const SharedText text = Lines::event("status_presence", {{"joins", joins}, {"leaves", leaves}});
    for (const Weak<Line>& line : lines)
        if (line)
            back_end.lines.tell(*line, text);
}

void Presence::_came(const std::string& user_id)
{
    // A player has an entry here only from _came to _went; note_activity and friends_of take that
    // as being online.
    _active_at[user_id] = _back_end.clock.unix_seconds();
    _note_seen(user_id);
    _tell(_back_end, _followers_of(user_id), {user_id}, Json::array());
}

void Presence::_went(const std::string& user_id)
{
    _active_at.erase(user_id);
    _note_seen(user_id);
    _tell(_back_end, _followers_of(user_id), Json::array(), {user_id});
}

/// Also called when the player goes online: if the server crashes before they leave, that is the latest known time.
void Presence::_note_seen(const std::string& user_id)
{
    // Selecting from users inserts nothing if the account is gone, for example when a deleted
    // player's line closes. Plain values would violate the foreign key.
    _back_end.database.run("INSERT INTO presence (user_id, seen_at) SELECT id, $1 FROM users WHERE id = $2 "
                           "ON CONFLICT (user_id) DO UPDATE SET seen_at = excluded.seen_at",
        _back_end.clock.unix_seconds(), user_id);
}

std::vector<std::string> Presence::follow(Line& line, const std::vector<std::string>& user_ids)
{
    // Without this, a line that follows the same player twice would be listed twice and get every
    // message twice.
    unfollow(line, user_ids);
    std::vector<std::string> online;
    for (const std::string& user_id : user_ids) {
        if (!_back_end.part<Friends>().are_friends(line.asker.user_id, user_id))
            continue;
        _followers[user_id].emplace_back(line);
        if (_back_end.lines.is_here(user_id))
            online.push_back(user_id);
    }
    return online;
}

void Presence::unfollow(const Line& line, const std::vector<std::string>& user_ids)
{
    // Drops dead lines along with this one. A list that becomes empty stays until _followers_of
    // next looks at it.
    for (const std::string& user_id : user_ids)
        if (const auto followers = _followers.find(user_id); followers != _followers.end())
            std::erase_if(
                followers->second, [&](const Weak<Line>& follower) { return !follower || follower == &line; });
}

std::vector<Weak<Line>> Presence::_followers_of(const std::string& user_id)
{
    const auto followers = _followers.find(user_id);
    if (followers == _followers.end())
        return {};
    std::erase_if(followers->second, [](const Weak<Line>& follower) { return !follower; });
    // Returned as a copy, because _part calls unfollow, which changes the original, while it loops
    // over the result.
    std::vector<Weak<Line>> living = followers->second;
    if (living.empty())
        _followers.erase(followers);
    return living;
}

/// Tells the first player that the other, who is no longer a friend, is offline. If the other has blocked them, they
/// also stop watching the other's match: to their game, that looks like a lost connection.
void Presence::_part(const std::string& user_id, const std::string& other_id)
{
    std::vector<Weak<Line>> former;
    for (const Weak<Line>& follower : _followers_of(other_id))
        if (follower->asker.user_id == user_id) {
            former.push_back(follower);
            // From here on, this line gets no more news of the other player; the message below is
            // the last.
            unfollow(*follower, {other_id});
        }
    _tell(_back_end, former, Json::array(), {other_id});
    // Removing a friend doesn't stop them watching; only a block does. The block is already
    // stored, as Friends emits parted after its changes.
    const OnlineMatch* match = _back_end.part<Matches>().find(_back_end.part<LiveFigures>().match_of(other_id));
    if (match && _back_end.part<Friends>().relation(other_id, user_id) == Friends::BLOCKED)
        _back_end.lines.close_all(
            [&](const Line& line) { return line.asker.user_id == user_id && match->is_watched_on(line); }, "");
}

// ---------------------------------------------------------------------------------------------------------------------
// What players are doing

void Presence::note_activity(const std::string& user_id)
{
    constexpr std::int64_t AWAY = 120; // after so many seconds, clients show a friend as away
    const auto active_at = _active_at.find(user_id);
    // A player without a line isn't entered, or friends_of would take them for online.
    if (active_at == _active_at.end())
        return;
    const std::int64_t now = _back_end.clock.unix_seconds();
    // Stores the new time in any case and compares the old one. After activity at 1000, a call at
    // 1120 tells nobody, but one at 1121 does, because friends have seen the player as away.
    if (now - std::exchange(active_at->second, now) > AWAY)
        _tell_state(user_id);
}

Json Presence::_state_of(const std::string& user_id) const
{
    const std::string match_id = _back_end.part<LiveFigures>().match_of(user_id);
    const OnlineMatch* match = _back_end.part<Matches>().find(match_id);
    // If friends can't watch, they still see IN_GAME but get no match id. That covers private
    // matches, players who allow no spectators, and matches that can't be found.
    const bool can_be_watched = match && match->plan.kind != OnlineMatch::Kind::PRIVATE
        && _back_end.part<Privacy>().answer(user_id, "spectators") != "NOBODY";
    return {{"userId", user_id}, {"status", match_id.empty() ? "ONLINE" : "IN_GAME"},
        {"gameId", can_be_watched ? Json(match_id) : Json()}};
}

void Presence::_tell_state(const std::string& user_id)
{
    // Followers of an offline player have already been told by _went.
    if (!_back_end.lines.is_here(user_id))
        return;
    // A friend may follow on several lines, but the notification goes to the player, so each
    // friend is collected once.
    std::set<std::string> friends;
    for (const Weak<Line>& follower : _followers_of(user_id))
        friends.insert(follower->asker.user_id);
    const Json state = friends.empty() ? Json() : _state_of(user_id);
    for (const std::string& friend_id : friends)
        _back_end.part<Notifications>().send(
            friend_id, {.code = NotificationCode::PRESENCE_CHANGED, .content = state, .sender_id = user_id});
}

Json Presence::friends_of(const std::string& user_id) const
{
    Json friends = Json::array();
    for (const std::string& friend_id : _back_end.part<Friends>().friends_of(user_id)) {
        const auto active_at = _active_at.find(friend_id);
        const bool is_here = active_at != _active_at.end();
        // Somebody online is seen right now; otherwise the stored time counts, or 0 if there is
        // none.
        const std::int64_t seen_at = is_here
            ? _back_end.clock.unix_seconds()
            : _back_end.database.first<std::int64_t>("SELECT seen_at FROM presence WHERE user_id = $1", friend_id)
                  .value_or(0);
        Json state = _state_of(friend_id);
        state["lastSeen"] = seen_at;
        // For a player who is online at 1050 and last used their device at 1000, lastSeen is 1050
        // and lastActivity 1000. Offline, both are the same.
        state["lastActivity"] = is_here ? active_at->second : seen_at;
        friends.push_back(std::move(state));
    }
    return friends;
}

std::string Presence::why_not(const std::string& viewer_id, const std::string& player_id)
{
    if (auto* switches = _back_end.find<FeatureSwitches>(); switches && switches->why_off("spectate"))
        return "spectate_disabled";
    const auto& friends = _back_end.part<Friends>();
    if (!friends.are_friends(player_id, viewer_id))
        return "spectate_not_friends";
    // Spectators also see the friend's opponents, who may not want that.
    const OnlineMatch* match = _back_end.part<Matches>().find(_back_end.part<LiveFigures>().match_of(player_id));
    // True for a player who allows no spectators, or if there is a block between them and the
    // viewer in either direction.
    const auto minds = [&](const MatchFacts::Player& player) {
        return _back_end.part<Privacy>().answer(player.user_id, "spectators") == "NOBODY"
            || friends.is_blocked(player.user_id, viewer_id);
    };
    // One player who minds is enough to refuse. An empty string means that nothing speaks against
    // watching, also when there is no match.
    return match && std::ranges::any_of(match->facts().players, minds) ? "spectate_declined" : "";
}

bool Presence::announces_victories_of(const std::string& player_id)
{
    return _back_end.part<Privacy>().answer(player_id, "stats") == "EVERYONE";
}
