/*
 * Holds one list of the player's relations, in which a state tells friends, requests and blocked
 * players apart, and mirrors it in a file for offline use. Changes go to the back end first; after
 * a success the whole list is fetched again instead of being edited locally. Each accepted reply
 * replaces the list, registers the names, saves the file and then emits friends_updated. The same
 * fetch runs when the socket connects, when the back end reports a change and when a friend
 * request arrives or is accepted.
 */
#include "game/connections/friends/social_manager.h"
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/player_identity.h"

static constexpr char SAVE_PATH[] = "social.json";

void SocialManager::ready()
{
    // Loaded before the signals are connected, so that _forget_player has the saved owner to
    // compare with when a player signs in.
    _load();
    auto& transport = service<BackendTransport>();
    transport.player_changed.connect(this, &SocialManager::_forget_player);
    transport.socket_connected.connect(this, [this] { refresh_friends_async(); });
    transport.friends_changed.connect(this, [this] { refresh_friends_async(); });
    transport.received_notification.connect(
        this, [this](const NotificationRecord& notification) { _handle_notification(notification); });
}

bool SocialManager::is_available() const
{
    const auto& transport = service<BackendTransport>();
    return transport.is_authenticated() && !transport.is_guest();
}

// ---------------------------------------------------------------------------------------------------------------------
// The lists

std::vector<FriendRecord> SocialManager::_in_state(FriendState state) const
{
    std::vector<FriendRecord> found;
    std::ranges::copy_if(
        _relations, std::back_inserter(found), [&](const FriendRecord& other) { return other.state == state; });
    return found;
}

int SocialManager::existing_relation_state(const std::string& user_id) const
{
    const auto found = std::ranges::find(_relations, user_id, &FriendRecord::id);
    // -1 stands for "no relation", so that callers can compare the result directly with a
    // FriendState.
    return found == _relations.end() ? -1 : found->state;
}

Task<> SocialManager::refresh_friends_async()
{
    if (!is_available())
        co_return;
    auto& transport = service<BackendTransport>();
    constexpr int MOST = 1000; // with fewer, players with many friends wouldn't see whom they have blocked
    // Numbers the requests in the order of sending. If 3 and 4 are under way and 4 is answered
    // first, _shown_request becomes 4 and the late reply to 3 is dropped.
    const int request = ++_last_request;
    FriendList list = co_await transport.list_friends_async(MOST);
    if (!list.ok) {
        // The current list stays in place, so a failed refresh doesn't empty what the player sees.
        log_warning("SocialManager: échec du rafraîchissement de la liste d'amis ({})", list.error);
        co_return;
    }
    if (request < _shown_request)
        co_return; // replies can overtake each other: this list is older than the current one
    _shown_request = request;
    _owner = transport.get_user_id();
    _relations = std::move(list.friends);
    _last_synced_at = tree().clock().unix_seconds();
    // Names and file are brought up to date before the signal, so that listeners find everything
    // consistent with the new list.
    _register_names();
    _save();
    friends_updated.emit();
}

Task<> SocialManager::_handle_notification(NotificationRecord notification)
{
    // The notification is taken by value because this coroutine still reads it after waiting; a
    // reference could have become invalid by then.
    const bool is_request = notification.code == NotificationCode::FRIEND_REQUEST;
    if (!is_request && notification.code != NotificationCode::FRIEND_REQUEST_ACCEPTED)
        co_return;
    // Waits first, so that listeners of the two signals below normally find the new request or
    // friend in the lists. They are emitted even if the refresh fails.
    co_await refresh_friends_async();
    const std::string name = text_in(notification.content, "fromUsername");
    if (is_request)
        friend_request_received.emit(text_in(notification.content, "fromUserId"), name);
    else
        friend_request_accepted.emit(notification.sender_id, name);
}

// ---------------------------------------------------------------------------------------------------------------------
// Changes

Task<CallResult> SocialManager::_change(
    std::string user_id, Task<CallResult> (BackendTransport::*call)(std::string user_id))
{
    // Common path of the functions that change a relation: the caller passes the BackendTransport
    // method to run. Without a full account nothing is sent, and the result carries the reason.
    if (!is_available())
        co_return CallResult{false, service<BackendTransport>().account_trouble()};
    CallResult result = co_await (service<BackendTransport>().*call)(std::move(user_id));
    // The result tells only whether the change itself succeeded. If this refresh fails, that is
    // logged, and the lists keep their former content until a later one.
    if (result.ok)
        co_await refresh_friends_async();
    co_return result;
}

Task<CallResult> SocialManager::send_friend_request_async(std::string target_user_id)
{
    return _change(std::move(target_user_id), &BackendTransport::add_friend_edge_async);
}

Task<CallResult> SocialManager::accept_friend_request_async(std::string user_id)
{
    // Accepting is the same call as sending a request: the back end is asked to add the edge from
    // this player's side.
    return _change(std::move(user_id), &BackendTransport::add_friend_edge_async);
}

/// Ends a friend request, unless it has been accepted meanwhile, perhaps on another device of this player: that would
/// end the friendship.
Task<CallResult> SocialManager::_end_request(std::string user_id, FriendState request)
{
    // Fetches the current state first, because the local list may still show a request that has
    // since become a friendship. If this fetch fails, the check below uses the list as last
    // received.
    co_await refresh_friends_async();
    // Counts as a success, since the request to be ended no longer exists. For example, rejecting
    // an INVITE_RECEIVED that is now FRIEND leaves the friendship alone.
    if (existing_relation_state(user_id) != request)
        co_return CallResult{true};
    // A pending request and a friendship are removed by the same back end call, which is why the
    // state had to be checked before.
    co_return co_await remove_friend_async(user_id);
}

Task<CallResult> SocialManager::reject_friend_request_async(std::string user_id)
{
    return _end_request(std::move(user_id), INVITE_RECEIVED);
}

Task<CallResult> SocialManager::cancel_friend_request_async(std::string user_id)
{
    return _end_request(std::move(user_id), INVITE_SENT);
}

Task<CallResult> SocialManager::remove_friend_async(std::string user_id)
{
    return _change(std::move(user_id), &BackendTransport::remove_friend_edge_async);
}

Task<CallResult> SocialManager::block_user_async(std::string user_id)
{
    return _change(std::move(user_id), &BackendTransport::block_user_async);
}

Task<CallResult> SocialManager::unblock_user_async(std::string user_id)
{
    return _change(std::move(user_id), &BackendTransport::unblock_user_async);
}

// ---------------------------------------------------------------------------------------------------------------------
// Other players

Task<FoundPlayers> SocialManager::search_players_async(std::string query)
{
    // Searching and reporting leave the player's relations as they are, so these functions bypass
    // _change and its refresh.
    if (!is_available())
        co_return FoundPlayers{{false, service<BackendTransport>().account_trouble()}};
    co_return co_await service<BackendTransport>().search_players_async(std::move(query));
}

Task<CallResult> SocialManager::report_player_async(std::string user_id, std::string reason, std::string details)
{
    if (!is_available())
        co_return CallResult{false, service<BackendTransport>().account_trouble()};
    co_return co_await service<BackendTransport>().report_player_async(
        std::move(user_id), std::move(reason), std::move(details));
}

Task<CallResult> SocialManager::report_message_async(std::string user_id, std::string reason, std::string details,
    std::string channel_id, std::string message_id, std::string message_text)
{
    if (!is_available())
        co_return CallResult{false, service<BackendTransport>().account_trouble()};
    co_return co_await service<BackendTransport>().report_message_async(std::move(user_id), std::move(reason),
        std::move(details), std::move(channel_id), std::move(message_id), std::move(message_text));
}

// ---------------------------------------------------------------------------------------------------------------------
// On this device

void SocialManager::_load()
{
    const auto saved = user_folder().read_json(SAVE_PATH);
    // A missing file is normal, for instance on the first start, and so isn't logged.
    if (!saved)
        return;
    // Anything but an object is ignored: the lists stay empty until the first refresh, which also
    // overwrites the file.
    if (!saved->is_object())
        return log_warning("SocialManager: cache '{}' illisible, ignoré.", SAVE_PATH);
    _owner = text_in(*saved, "owner");
    _last_synced_at = int_in(*saved, "last_synced_at");
    for (const Json& entry : list_in(*saved, "friends"))
        _relations.push_back({text_in(entry, "id"), text_in(entry, "username"), text_in(entry, "display_name"), "", "",
            bool_in(entry, "online"), int32_in(entry, "state")});
    _register_names();
}

void SocialManager::_register_names() const
{
    // Runs after loading as well as after a refresh, so that names from the saved list are
    // registered before the back end has answered.
    for (const FriendRecord& other : _relations)
        service<PlayerIdentity>().resolve_entry(other);
}

void SocialManager::_save() const
{
    Json friends = Json::array();
    for (const FriendRecord& other : _relations)
        friends.push_back({{"id", other.id}, {"username", other.username}, {"display_name", other.display_name},
            {"online", other.online}, {"state", other.state}, {"avatar_url", other.avatar_url},
            {"country", other.country}});
    user_folder().write_json(SAVE_PATH,
        {{"version", 1}, {"owner", _owner}, {"last_synced_at", _last_synced_at}, {"friends", std::move(friends)}});
}

void SocialManager::reset()
{
    _owner.clear();
    _relations.clear();
    _last_synced_at = 0;
    // Saving the empty state also replaces the file; otherwise the old list would be loaded again
    // at the next start. No signal is emitted here, so a caller that needs friends_updated has to
    // emit it, as _forget_player does.
    _save();
}

/// Clears the lists if another player has signed in, who must not see them. This is necessary because they are saved.
void SocialManager::_forget_player()
{
    // With nothing stored, clearing would only write the file and emit the signal needlessly.
    const bool is_new = _owner.empty() && _relations.empty();
    // The same player signing in again keeps the saved list, which can then be shown until the
    // refresh is answered.
    if (is_new || _owner == service<BackendTransport>().get_user_id())
        return;
    reset();
    friends_updated.emit();
}
