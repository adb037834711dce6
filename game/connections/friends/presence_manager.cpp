/*
 * Keeps one record per friend and derives from it whether that friend is offline, online, away or
 * in a game. Records are created while following the friends list, then changed by socket joins
 * and leaves, by notifications and by replies fetched from the back end. These changes end in
 * _announce, which compares the status with the last reported one, emits presence_changed if it
 * differs and has the next refresh planned. Alongside this, a heartbeat reports the player's own
 * presence while the game has the focus, and each beat also brings the followed friends up to
 * date.
 */
#include "game/connections/friends/presence_manager.h"
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "game/connections/friends/correspondence.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/matches/match_link.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/settings/settings_manager.h"
#include <set>

static std::int64_t _now()
{
    return Tree::current().clock().unix_seconds();
}

void PresenceManager::ready()
{
    auto& transport = service<BackendTransport>();
    transport.socket_connected.connect(this, &PresenceManager::_on_connected);
    transport.player_changed.connect(this, &PresenceManager::_forget_all);
    transport.received_status_presence.connect(this, &PresenceManager::_apply_status);
    transport.received_notification.connect(this, &PresenceManager::_apply_notification);
    service<SocialManager>().friends_updated.connect(this, [this] { _follow_friends(); });
    _heartbeat.timeout.connect(this, &PresenceManager::_send_heartbeat);
    _next_refresh.timeout.connect(this, [this] { _refresh_all(); });
    // Without a Device service, _is_focused keeps its initial true and the heartbeat isn't stopped
    // by focus. Losing the focus and being paused may both be reported for one switch;
    // _set_focused ignores the repeat.
    if (auto* device = find_service<Device>()) {
        device->focus_gained.connect(this, [this] { _set_focused(true); });
        device->resumed.connect(this, [this] { _set_focused(true); });
        device->focus_lost.connect(this, [this] { _set_focused(false); });
        device->paused.connect(this, [this] { _set_focused(false); });
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Queries

PresenceManager::Status PresenceManager::get_presence(const std::string& user_id) const
{
    // Somebody who isn't in _friends counts as offline, and so does a friend whose is_playing is
    // still set from before they left.
    const auto found = _friends.find(user_id);
    if (found == _friends.end() || !found->second.is_online)
        return OFFLINE;
    const Friend& other = found->second;
    if (other.is_playing)
        return IN_GAME;
    // A last_activity of 0 is unknown and gives ONLINE. With activity at 1000, the friend is still
    // ONLINE at 1120, because 120 is not more than the timeout, and AWAY from 1121.
    return other.last_activity > 0 && _now() - other.last_activity > AWAY_TIMEOUT_SEC ? AWAY : ONLINE;
}

PresenceManager::Presence PresenceManager::get_friend_presence(const std::string& user_id) const
{
    const auto found = _friends.find(user_id);
    if (found == _friends.end())
        return {};
    return {get_presence(user_id), found->second.last_seen, found->second.game_id};
}

std::string PresenceManager::status_label(Status status)
{
    // Indexed by Status, so the order must match the enum: AWAY is 2 and gives "Absent". A new
    // status needs an entry here and in avatar_status.
    static constexpr const char* LABELS[] = {"Hors ligne", "En ligne", "Absent", "En partie"};
    return tr(LABELS[status]);
}

Avatar::Status PresenceManager::avatar_status(Status status)
{
    static constexpr Avatar::Status DOTS[] = {Avatar::OFFLINE, Avatar::ONLINE, Avatar::AWAY, Avatar::IN_GAME};
    return DOTS[status];
}

// ---------------------------------------------------------------------------------------------------------------------
// Following friends

/// Friends keep their last status until the back end has answered, so that they don't flicker after a short
/// disconnection.
void PresenceManager::_on_connected()
{
    // Makes _follow_friends treat everyone as fresh, so that they are followed again on the new
    // socket.
    for (auto& [id, other] : _friends)
        other.is_followed = false;
    // The heartbeat calls _follow_friends itself, so only the unfocused case has to call it
    // directly.
    if (_is_focused)
        _send_heartbeat();
    else
        _follow_friends();
}

Task<> PresenceManager::_follow_friends()
{
    auto& transport = service<BackendTransport>();
    if (!transport.is_socket_connected())
        co_return;
    std::vector<std::string> former, fresh;
    std::set<std::string> friend_ids;
    for (const FriendRecord& other : service<SocialManager>().get_friends()) {
        friend_ids.insert(other.id);
        // The subscript creates the record of a new friend, with is_followed false, so new friends
        // and those left over from an earlier connection or a failed attempt all land in fresh.
        if (!_friends[other.id].is_followed)
            fresh.push_back(other.id);
    }
    for (const auto& [id, other] : _friends)
        if (!friend_ids.contains(id))
            former.push_back(id);
    // Done after the loop, because _forget erases from _friends and would invalidate the iterator
    // of a loop over it.
    for (const std::string& id : former)
        _forget(id);
    co_await transport.unfollow_users_async(former);
    if (fresh.empty())
        co_return;
    const FollowedUsers followed = co_await transport.follow_users_async(fresh);
    if (!followed.ok)
        co_return; // the next heartbeat tries again
    // _friends may have changed while the reply was awaited, so each id is looked up again and
    // skipped if it is gone. Friends who turn out to be online here are announced but don't pass
    // through _notify_player, so connecting doesn't bring a notice for each of them.
    for (const std::string& id : fresh)
        if (const auto other = _friends.find(id); other != _friends.end()) {
            other->second.is_followed = true;
            other->second.is_online = std::ranges::find(followed.online, id) != followed.online.end();
            other->second.last_activity = 0; // not known yet
            _announce(id);
        }
    // Being followed only tells who is online. This fetches the activity and match of each friend,
    // which _schedule_refresh needs in order to plan.
    co_await _refresh_all();
}

void PresenceManager::_forget(const std::string& user_id)
{
    const auto found = _friends.find(user_id);
    if (found == _friends.end())
        return;
    // The record must still exist during _announce, which looks it up to report the change to
    // OFFLINE. Erasing first would leave listeners with the old status.
    found->second.is_online = false;
    _announce(user_id);
    _friends.erase(user_id);
}

void PresenceManager::_forget_all()
{
    // Each pass erases the first record. The id is copied because a reference to the map's key
    // would dangle once _forget has erased it, while it may still be in use.
    while (!_friends.empty())
        _forget(std::string(_friends.begin()->first));
    _announcer.set_owner(service<BackendTransport>().get_user_id());
}

// ---------------------------------------------------------------------------------------------------------------------
// Updates from the back end

Task<bool> PresenceManager::refresh_friends_presence_async()
{
    if (!service<SocialManager>().is_available())
        co_return false;
    // Detects events that overtake the request. If the count is 7 here and a friend joins during
    // the wait, that friend's last_event becomes 8, and the reply leaves their record alone.
    const int events_before = _event_count;
    const FriendsPresence answer = co_await service<BackendTransport>().fetch_friends_presence_async();
    if (!answer.ok) {
        log_warning("PresenceManager: échec du rafraîchissement de présence ({})", answer.error);
        co_return false;
    }
    // The device's clock may be wrong by hours, so convert the server's times.
    const std::int64_t ahead = _now() - int_in(answer.raw, "serverTime", _now());
    // Example: if the device shows 1600 when the server says 1000, ahead is 600, and an activity
    // at 990 is stored as 1590. Without a serverTime in the reply, ahead is 0. Only known friends
    // are updated, and is_online isn't touched: that comes from following and from joins and
    // leaves.
    for (const FriendPresence& presence : answer.results)
        if (const auto found = _friends.find(presence.user_id); found != _friends.end()) {
            Friend& other = found->second;
            if (other.last_event > events_before)
                continue; // this event is newer than the reply
            other.is_playing = presence.status == "IN_GAME";
            // A 0 must stay 0, since adding the difference would turn "unknown" into a time that
            // looks real.
            other.last_seen = presence.last_seen > 0 ? presence.last_seen + ahead : 0;
            other.last_activity = presence.last_activity > 0 ? presence.last_activity + ahead : 0;
            other.game_id = presence.game_id.is_string() ? presence.game_id.get<std::string>() : "";
            _announce(presence.user_id);
        }
    co_return true;
}

void PresenceManager::_apply_status(const std::vector<std::string>& joins, const std::vector<std::string>& leaves)
{
    // A join for a friend who is already online is skipped, so a duplicate neither resets their
    // match nor notifies the player twice.
    for (const std::string& id : joins)
        if (const auto found = _friends.find(id); found != _friends.end() && !found->second.is_online) {
            Friend& other = found->second;
            other.is_online = true;
            other.is_playing = false;
            other.game_id.clear();
            other.last_seen = other.last_activity = _now();
            other.last_event = ++_event_count;
            _announce(id);
            _notify_player(id);
        }
    for (const std::string& id : leaves)
        if (const auto found = _friends.find(id); found != _friends.end() && found->second.is_online) {
            found->second.is_online = false;
            found->second.last_seen = _now();
            _announce(id);
        }
}

void PresenceManager::_apply_notification(const NotificationRecord& notification)
{
    const std::string id = text_in(notification.content, "userId");
    const auto found = _friends.find(id);
    if (notification.code != NotificationCode::PRESENCE_CHANGED || found == _friends.end())
        return;
    Friend& other = found->second;
    // is_online stays as it is, so a friend who isn't online is still reported as OFFLINE even if
    // they are marked as playing.
    other.is_playing = text_in(notification.content, "status") == "IN_GAME";
    other.game_id = text_in(notification.content, "gameId");
    other.last_seen = other.last_activity = _now();
    other.last_event = ++_event_count;
    _announce(id);
}

void PresenceManager::_announce(const std::string& user_id)
{
    const auto found = _friends.find(user_id);
    if (found == _friends.end())
        return;
    const Status status = get_presence(user_id);
    // Requested even if the status stays the same, because last_activity may have moved and with
    // it the moment when the friend becomes away.
    tree().defer_once(*this, "schedule", [this] { _schedule_refresh(); });
    // The new status is stored before the signal goes out, so a listener that causes another
    // _announce doesn't get the same change again.
    if (const Status former = std::exchange(found->second.announced, status); former != status)
        presence_changed.emit(user_id, former, status);
}

/// The back end doesn't report that a friend has become inactive. So ask for their latest activity shortly before they
/// would be shown as away.
void PresenceManager::_schedule_refresh()
{
    constexpr std::int64_t TIME_TO_ANSWER = 5;
    // -1 means that there is nothing to wait for, and the timer is stopped. After a failure, the
    // wait is at most the retry interval, even if no friend is about to become away.
    std::int64_t wait = _has_refresh_failed ? std::int64_t(AWAY_RECOMPUTE_INTERVAL_SEC) : -1;
    for (const auto& [id, other] : _friends)
        if (other.announced == ONLINE && other.last_activity > 0) {
            // The extra second matches get_presence, where a friend is away only after more than
            // the timeout. The minimum of 1 keeps an overdue friend from yielding 0 or less, which
            // would stop the timer.
            const std::int64_t left = std::max<std::int64_t>(1, other.last_activity + AWAY_TIMEOUT_SEC + 1 - _now());
            // Example: activity at 1000 and now 1010 give left = 111, so the request goes out in
            // 106 seconds. If it brings no newer activity, about 5 seconds are left, and the next
            // refresh falls on the moment when the friend turns away.
            const std::int64_t due = left > TIME_TO_ANSWER ? left - TIME_TO_ANSWER : left;
            wait = wait < 0 ? due : std::min(wait, due);
        }
    if (wait > 0)
        _next_refresh.start(double(wait), false, Pace::REAL);
    else
        _next_refresh.stop();
}

Task<> PresenceManager::_refresh_all()
{
    // A failure while the socket is down isn't retried by the timer, since _on_connected starts
    // over anyway.
    _has_refresh_failed =
        !co_await refresh_friends_presence_async() && service<BackendTransport>().is_socket_connected();
    // Announces everyone, even after a failure, because a friend can become away merely by time
    // passing. The ids are copied first, since listeners of presence_changed might change
    // _friends.
    std::vector<std::string> ids;
    for (const auto& [id, other] : _friends)
        ids.push_back(id);
    for (const std::string& id : ids)
        _announce(id);
}

/// Tells the player that a friend has come online. Never disturbs a match, and respects the player's settings.
void PresenceManager::_notify_player(const std::string& user_id)
{
    auto* notices = find_service<Notices>();
    if (!notices || !service<SettingsManager>().friend_online_notifications_enabled)
        return;
    const auto* match = find_service<MatchLink>();
    const auto* nav = find_service<NavStack>();
    if ((match && match->is_connected_to_match()) || (nav && nav->current_scene_path() == NavStack::MATCH_SCENE))
        return;
    const auto friends = service<SocialManager>().get_friends();
    const auto other = std::ranges::find(friends, user_id, &FriendRecord::id);
    if (other == friends.end() || other->display_name.empty() || other->display_name == other->username)
        return;
    const auto* correspondence = find_service<Correspondence>();
    const bool has_conversation = correspondence && correspondence->has_conversation(user_id);
    if (!_announcer.can_announce(user_id, _now(), has_conversation))
        return;
    // Recorded only once every other condition has let the notice through, so that a suppressed
    // notice doesn't count as shown.
    _announcer.record(user_id, _now(), has_conversation);
    notices->notify_presence(user_id, other->display_name);
}

// ---------------------------------------------------------------------------------------------------------------------
// The player's own presence

void PresenceManager::_set_focused(bool is_focused)
{
    // Only a real change goes on; otherwise each repeated signal would send another heartbeat.
    if (std::exchange(_is_focused, is_focused) == is_focused)
        return;
    if (is_focused)
        _send_heartbeat();
    else
        _heartbeat.stop();
}

/// Sends a heartbeat now, and then regularly while the game has the focus.
void PresenceManager::_send_heartbeat()
{
    // _on_connected starts the beat again once there is a socket.
    if (!service<BackendTransport>().is_socket_connected())
        return _heartbeat.stop();
    service<BackendTransport>().send_presence_heartbeat_async();
    _follow_friends();
    // The timer's timeout calls this function again, so each beat starts the wait for the next
    // one.
    _heartbeat.start(PRESENCE_HEARTBEAT_INTERVAL_SEC, false, Pace::REAL);
}

void PresenceManager::set_activity()
{
    // An extra heartbeat only: the timer keeps its rhythm and friends aren't followed again.
    if (service<BackendTransport>().is_socket_connected())
        service<BackendTransport>().send_presence_heartbeat_async();
}
