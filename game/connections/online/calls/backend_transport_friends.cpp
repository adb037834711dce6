/*
 * Reads and changes the friend list, searches for players, handles privacy settings and reports,
 * and tracks who is online. Requests take different routes: the friend list uses `call_async`
 * directly and so checks the session itself, the procedures go through `_ask` or `json_rpc_async`,
 * and following players needs the connected socket. If a call gets no answer, the caller learns at
 * most a short code; the cause is only logged.
 */
#include "engine/base/log.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/calls/reading.h"

// ---------------------------------------------------------------------------------------------------------------------
// Friends

static FriendRecord _friend(const Json& entry)
{
    // The profile is nested under "user", but `online` and `state` belong to the entry around it.
    // The country comes from the profile's "location".
    const Json& user = dictionary_in(entry, "user");
    FriendRecord record;
    record.id = text_in(user, "id");
    record.username = text_in(user, "username");
    record.display_name = text_in(user, "display_name");
    record.avatar_url = picture_in(user, "avatar_url");
    record.country = country_in(user, "location");
    record.online = bool_in(entry, "online");
    record.state = int32_in(entry, "state");
    return record;
}

Task<FriendList> BackendTransport::list_friends_async(int limit)
{
    FriendList list;
    if (!is_authenticated()) {
        list.error = "not_authenticated";
        co_return list;
    }
    const BackendAnswer answer = co_await call_async("list_friends", {{"limit", limit}});
    if (answer.is_ok()) {
        // Only `ok` tells a player without friends from a failed call, as the list is empty in
        // both cases.
        list.ok = true;
        list.friends = records_in(answer.body, "friends", _friend);
    } else {
        log_warning("NetworkManager: échec de la lecture de la liste d'amis ({})", answer.fault());
        list.error = "rpc_failed";
    }
    co_return list;
}

// Shared by adding, removing, blocking and unblocking. Whatever the back end objects to, the
// caller gets `failure`; the status and the message only appear in the log.
Task<CallResult> BackendTransport::_change_friends(
    std::string call, std::string user_id, std::string failure, std::string log_text)
{
    if (!is_authenticated())
        co_return CallResult{false, "not_authenticated"};
    const BackendAnswer answer = co_await call_async(call, {{"ids", {user_id}}});
    if (answer.is_ok())
        co_return CallResult{true};
    log_warning("NetworkManager: échec {} ({})", log_text, answer.fault());
    co_return CallResult{false, failure};
}

Task<CallResult> BackendTransport::add_friend_edge_async(std::string target_user_id)
{
    return _change_friends("add_friends", std::move(target_user_id), "rejected", "de l'ajout d'ami");
}

Task<CallResult> BackendTransport::remove_friend_edge_async(std::string target_user_id)
{
    return _change_friends("delete_friends", std::move(target_user_id), "rejected", "de la suppression d'ami");
}

Task<CallResult> BackendTransport::block_user_async(std::string user_id)
{
    // `user_id` is copied, not moved, because the last argument reads it too and the order in
    // which arguments are evaluated isn't fixed. After a move, the log text could lack the id.
    return _change_friends("block_friends", user_id, "rpc_failed", "du blocage de " + user_id);
}

Task<CallResult> BackendTransport::unblock_user_async(std::string user_id)
{
    // This is the same request as in `remove_friend_edge_async`, so the back end can't tell the
    // two apart. Only the error code and the log text differ.
    return _change_friends("delete_friends", user_id, "rpc_failed", "du déblocage de " + user_id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Search, privacy and reports

template <class Result>
Task<Result> BackendTransport::_result_list(
    std::string id, std::array<const char*, 2> names, Json payload, void (*read)(const Json&, Result&))
{
    // The reply should hold a list under "results", which `read` converts. A reply with neither
    // that list nor an error of its own counts as a failure, even if the call succeeded.
    // `names[0]` is for the log when there is no answer, `names[1]` when the reply is unusable.
    Asked call = co_await _ask(id, std::move(payload));
    Result result;
    if (call.outcome == Asked::NO_ANSWER)
        log_warning("NetworkManager: échec du {} ({})", names[0], call.fault);
    result.error = text_in(call.reply, "error");
    // Unless the outcome is ANSWERED, `reply` is an empty object, so this branch also supplies the
    // error for those cases.
    if (result.error.empty() && !call.reply.contains("results")) {
        result.error = call.outcome == Asked::NO_SESSION ? "not_authenticated" : "rpc_failed";
        // NO_ANSWER has been logged above, and a missing session isn't logged. This leaves
        // NO_OBJECT and ANSWERED, the last two of the enum. For a reply like {"count": 3}, the
        // error is "rpc_failed" and the whole reply is logged.
        if (call.outcome >= Asked::NO_OBJECT)
            log_warning("NetworkManager: réponse {} invalide : {}", names[1],
                call.outcome == Asked::NO_OBJECT ? call.fault : to_text(call.reply));
    }
    // This also runs after a failure, then with an empty object, so `read` must cope with missing
    // keys. It has to come before `ok`, which depends on the results, and before the reply is
    // moved into `raw`.
    read(call.reply, result);
    // A list with results counts even if there is an error. An empty one may just come with a refusal.
    result.ok = result.error.empty() || !result.results.empty();
    result.raw = std::move(call.reply);
    co_return result;
}

Task<FoundPlayers> BackendTransport::search_players_async(std::string query)
{
    // `read` is a plain function pointer, so the lambda can't capture anything.
    return _result_list<FoundPlayers>("rpc_search_players", {"RPC recherche de joueurs", "RPC recherche de joueurs"},
        {{"query", query}}, [](const Json& reply, FoundPlayers& found) {
            found.results = records_in<FoundPlayer>(reply, "results", [](const Json& entry) {
                // The keys are in camel case here, unlike those of the friend list. A player
                // counts as accepting requests if the entry doesn't say.
                return FoundPlayer{text_in(entry, "id"), text_in(entry, "username"), text_in(entry, "displayName"),
                    picture_in(entry, "avatarUrl"), country_in(entry, "country"),
                    bool_in(entry, "acceptsFriendRequests", true)};
            });
        });
}

Task<PrivacySettings> BackendTransport::_privacy_rpc_async(std::string id, Json payload)
{
    Asked call = co_await _ask(id, std::move(payload));
    PrivacySettings result;
    if (call.outcome == Asked::ANSWERED) {
        // The back end's verdict is passed on as it is, so an answered call can still be a
        // refusal.
        result.ok = bool_in(call.reply, "ok");
        result.error = text_in(call.reply, "error");
        result.field = text_in(call.reply, "field");
        result.settings = dictionary_in(call.reply, "settings");
        co_return result;
    }
    if (call.outcome == Asked::NO_ANSWER)
        log_warning("NetworkManager: échec du RPC confidentialité {} ({})", id, call.fault);
    result.error = call.outcome == Asked::NO_SESSION ? "not_authenticated" : "rpc_failed";
    co_return result;
}

Task<PrivacySettings> BackendTransport::get_privacy_settings_async()
{
    return _privacy_rpc_async("rpc_get_privacy_settings", Json::object());
}

Task<PrivacySettings> BackendTransport::set_privacy_settings_async(Json changes)
{
    // The changes are the whole payload; their keys aren't wrapped in another object.
    return _privacy_rpc_async("rpc_set_privacy_settings", std::move(changes));
}

Task<CallResult> BackendTransport::report_player_async(std::string user_id, std::string reason, std::string details)
{
    return json_rpc_async("rpc_report_player", {{"user_id", user_id}, {"reason", reason}, {"details", details}});
}

Task<CallResult> BackendTransport::report_message_async(std::string user_id, std::string reason, std::string details,
    std::string channel_id, std::string message_id, std::string message_text)
{
    return json_rpc_async("rpc_report_message",
        {{"user_id", user_id}, {"reason", reason}, {"details", details}, {"channel_id", channel_id},
            {"message_id", message_id}, {"message_text", message_text}});
}

// ---------------------------------------------------------------------------------------------------------------------
// Presence

Task<FollowedUsers> BackendTransport::follow_users_async(std::vector<std::string> user_ids)
{
    // An empty list needs no call and succeeds even without a socket; with ids but no socket, the
    // call fails. `error` is "offline" both times, so only `ok` tells the cases apart.
    if (!is_socket_connected() || user_ids.empty())
        co_return FollowedUsers{{user_ids.empty(), "offline"}};
    const BackendAnswer answer = co_await socket_call_async("follow_users", {{"ids", user_ids}});
    if (!answer.is_ok())
        log_warning("NetworkManager: échec du suivi de statut ({})", answer.fault());
    co_return FollowedUsers{{answer.is_ok(), answer.is_ok() ? "" : "rpc_failed"}, texts_in(answer.body, "online")};
}

Task<> BackendTransport::unfollow_users_async(std::vector<std::string> user_ids)
{
    // The answer is ignored, so a failure is neither reported nor logged. Without a socket,
    // nothing is sent, as `socket_call_async` requires a connection.
    if (is_socket_connected() && !user_ids.empty())
        co_await socket_call_async("unfollow_users", {{"ids", user_ids}});
}

Task<bool> BackendTransport::send_presence_heartbeat_async()
{
    // This goes through `_ask` and therefore needs a session, but not the socket. Without an
    // answer, `reply` is an empty object and the result is false.
    const Asked call = co_await _ask("rpc_presence_heartbeat", Json::object());
    if (call.outcome == Asked::NO_ANSWER)
        log_warning("NetworkManager: échec du heartbeat de présence ({})", call.fault);
    co_return bool_in(call.reply, "ok");
}

Task<FriendsPresence> BackendTransport::fetch_friends_presence_async()
{
    return _result_list<FriendsPresence>("rpc_get_friends_presence",
        {"snapshot de présence", "RPC snapshot de présence"}, Json::object(),
        [](const Json& reply, FriendsPresence& found) {
            found.results = records_in<FriendPresence>(reply, "results", [](const Json& entry) {
                // An entry without a status counts as "ONLINE". `gameId` is handed on as raw Json,
                // whatever its type, or as an empty `Json()` if the key is missing.
                return FriendPresence{text_in(entry, "userId"), text_in(entry, "status", "ONLINE"),
                    int_in(entry, "lastSeen"), int_in(entry, "lastActivity"),
                    entry.contains("gameId") ? entry["gameId"] : Json()};
            });
        });
}
