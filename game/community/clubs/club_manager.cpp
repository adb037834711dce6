/*
 * Keeps the player's own club and pending request in memory, and sends all club requests to the
 * back end. Plain queries go through _ask(), which turns the reply into a typed result. Requests
 * that change something are followed by _reload(), so the cached club comes from the server
 * instead of being patched here. Loads run through _loading, which lets callers share one that is
 * under way, and end in install(), which stores the state and emits club_updated. A change of
 * player empties the cache.
 */
#include "game/community/clubs/club_manager.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/community/clubs/club_link.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/calls/reading.h"
#include "game/connections/online/session/saved_account.h"

static BackendTransport& _transport()
{
    return service<BackendTransport>();
}

void ClubManager::ready()
{
    // A provider that was set before ready() is kept.
    if (!device_id_provider)
        device_id_provider = device_identifier;
    auto& transport = _transport();
    transport.player_changed.connect(this, &ClubManager::_forget);
    transport.socket_connected.connect(this, &ClubManager::refresh_async);
    transport.received_notification.connect(this, [this](const NotificationRecord& notification) {
        if (notification.code == NotificationCode::CLUB)
            refresh_async();
    });
    // _load() starts this timer after a failed call, which closes the circle of retries.
    _next_load.timeout.connect(this, &ClubManager::refresh_async);
}

bool ClubManager::is_available() const
{
    return _transport().is_authenticated();
}

bool ClubManager::can_create() const
{
    // Guests are authenticated, so they can use the other club functions, but they can't found a
    // club.
    return is_available() && !_transport().is_guest();
}

// ---------------------------------------------------------------------------------------------------------------------
// The cached state

void ClubManager::install(ClubRecord club, ClubCard pending)
{
    _club = std::move(club);
    _pending = std::move(pending);
    // Set together here, but not after a failure: then _is_loaded is true while _is_known keeps
    // its value. This tells a player without a club from one whose club couldn't be fetched.
    _is_loaded = _is_known = true;
    // Comes last, so that listeners already read the new state.
    club_updated.emit();
}

void ClubManager::_forget()
{
    _club = {};
    _pending = {};
    _is_loaded = _is_known = false;
    _load_error.clear();
    club_updated.emit();
}

Json ClubManager::_with_device(Json payload) const
{
    // The field is left out if there is no identifier, rather than sent empty.
    if (const std::string device = device_id_provider ? device_id_provider() : ""; !device.empty())
        payload["device"] = device;
    return payload;
}

Task<> ClubManager::refresh_async()
{
    // Returns at once if a load is already running, without waiting for it. Code that needs the
    // state after a change has to use _reload().
    if (is_available() && !_loading.is_running())
        co_await _loading.join([this] { return _load(); });
}

Task<> ClubManager::_reload()
{
    if (_loading.is_running())
        co_await _loading.join([this] { return _load(); }); // the running load may have started before the change
    // Starts a new load, or shares one that another waiting caller has just started. Either way it
    // began after the change and so includes it.
    co_await _loading.join([this] { return _load(); });
}

Task<> ClubManager::_load()
{
    constexpr double SECONDS_TO_NEXT_LOAD = 30;
    std::string player;
    CallResult reply;
    do { // a reply for the previous player is of no use
        player = _transport().get_user_id();
        reply = co_await _transport().club_rpc_async("rpc_club_mine", _with_device(Json::object()));
    } while (is_available() && player != _transport().get_user_id());
    if (!is_available())
        co_return;
    // Stored before install() emits club_updated, so listeners don't see the error of an earlier
    // load.
    _load_error = reply.error;
    if (reply.ok)
        co_return install(
            club_record_in(dictionary_in(reply.raw, "club")), club_card_in(dictionary_in(reply.raw, "pending")));
    // The club that was cached before stays in place; only the attempt counts as finished.
    _is_loaded = true;
    // Only a failed call is worth repeating soon. Other errors are answers from the back end and
    // wait for the next refresh.
    if (reply.error == "rpc_failed")
        _next_load.start(SECONDS_TO_NEXT_LOAD, false, Pace::REAL);
    if (reply.error != "feature_disabled")
        log_warning("ClubManager: échec du chargement du club ({})", reply.error.empty() ? "?" : reply.error);
}

int ClubManager::claimable_chest_count() const
{
    if (!_club.progress)
        return 0;
    const auto count = [](const ClubWeek& week) {
        // The chief's chest is stored apart from the others and adds 1 if it can be claimed: two
        // open chests and the chief's make 3.
        return int(std::ranges::count(week.chests, true, &ClubChest::claimable))
            + (week.chief && week.chief->claimable);
    };
    // Chests of the previous week count as well, as they may still be waiting to be claimed.
    const auto& former = _club.progress->prev_week;
    return count(_club.progress->week) + (former ? count(*former) : 0);
}

bool ClubManager::can_kick(std::string_view actor_role, std::string_view target_role, bool is_self)
{
    // Owners can remove anyone but themselves, admins only plain members. An admin therefore can't
    // remove another admin or the owner.
    return !is_self && (actor_role == ROLE_OWNER || (actor_role == ROLE_ADMIN && target_role == ROLE_MEMBER));
}

// ---------------------------------------------------------------------------------------------------------------------
// Requests to the back end

template <class Result>
Task<Result> ClubManager::_ask(std::string rpc, Json payload, void (*read)(const Json& reply, Result& result))
{
    CallResult reply = co_await _transport().club_rpc_async(std::move(rpc), std::move(payload));
    Result result;
    // Fills the part that every result inherits from CallResult. The reply is moved from here on,
    // so the reader gets result.raw instead.
    static_cast<CallResult&>(result) = std::move(reply);
    // Runs after failures too, so a reader must cope with missing fields. Readers are plain
    // function pointers: a lambda passed here can't capture anything and has to work with its two
    // arguments.
    read(result.raw, result);
    co_return result;
}

/// Also reloads after a refusal: the request may have succeeded earlier, and only the reply got lost.
template <class Result> Task<Result> ClubManager::_then_reload(Task<Result> call)
{
    Result result = co_await std::move(call);
    // An empty reply brings no news from the back end, so nothing is reloaded. Otherwise the
    // caller resumes only after the reload has ended, and can read the cached club right away.
    if (!result.raw.empty())
        co_await _reload();
    co_return result;
}

Task<CallResult> ClubManager::_change(std::string rpc, Json payload)
{
    return _then_reload(_transport().club_rpc_async(std::move(rpc), std::move(payload)));
}

// Finding clubs

Task<FoundClub> ClubManager::fetch_async(std::string group_id, std::string tag)
{
    // The id wins if both are given; the tag is only used without one.
    const Json payload = group_id.empty() ? Json{{"tag", tag}} : Json{{"group_id", group_id}};
    return _ask<FoundClub>("rpc_club_get", payload, [](const Json& reply, FoundClub& found) {
        found.member = bool_in(reply, "member");
        found.club = club_record_in(dictionary_in(reply, "club"));
    });
}

Task<FoundClubs> ClubManager::search_async(std::string query, bool only_joinable)
{
    return _ask<FoundClubs>("rpc_club_search", {{"q", trimmed(query)}, {"only_joinable", only_joinable}},
        [](const Json& reply, FoundClubs& found) { found.clubs = records_in(reply, "clubs", club_card_in); });
}

Task<ClubBoard> ClubManager::leaderboard_async(std::string board, int limit)
{
    return _ask<ClubBoard>(
        "rpc_club_leaderboard", {{"board", board}, {"limit", limit}}, [](const Json& reply, ClubBoard& shown) {
            shown.entries = records_in(reply, "entries", club_board_entry_in);
            // Read apart from the entries, as the player's club may rank below the limit.
            shown.mine = club_board_entry_in(dictionary_in(reply, "mine"));
            shown.week_ends_at_ms = int_in(reply, "week_ends_at_ms");
        });
}

Task<ResolvedClubCode> ClubManager::resolve_code_async(std::string code)
{
    // Players also paste the whole invitation.
    const std::string linked_code = ClubLink::extract_ref(code);
    // A link is tried first, because normalize_ref() would reject a whole invitation as too long.
    // Text without a code in a link is then read as a bare code.
    code = linked_code.empty() ? ClubLink::normalize_ref(code) : linked_code;
    if (code.empty())
        co_return ResolvedClubCode{{false, "invalid_code"}};
    co_return co_await _ask<ResolvedClubCode>(
        "rpc_club_resolve_code", {{"code", code}}, [](const Json& reply, ResolvedClubCode& found) {
            found.code = text_in(reply, "code");
            found.group_id = text_in(reply, "group_id");
            found.tag = text_in(reply, "tag");
            found.name = text_in(reply, "name");
            found.recruiter_name = player_in(reply, "recruiter_name");
        });
}

// Joining and leaving

Task<CallResult> ClubManager::create_async(NewClub club)
{
    // Answers with the reason at once, so nothing is sent for players who can't create a club.
    if (!can_create())
        co_return CallResult{false, service<BackendTransport>().account_trouble()};
    co_return co_await _change("rpc_club_create",
        {{"tag", club.tag}, {"name", club.name}, {"motto", club.motto}, {"emblem", club.emblem.to_json()},
            {"mode", club.mode}});
}

Task<JoinedClub> ClubManager::join_async(std::string group_id, std::string ref)
{
    Json payload = _with_device({{"group_id", group_id}});
    // An invalid code doesn't stop the player from joining; the request just goes out without it.
    if (const std::string code = ClubLink::normalize_ref(ref); !code.empty())
        payload["ref"] = code;
    return _then_reload(
        _ask<JoinedClub>("rpc_club_join", std::move(payload), [](const Json& reply, JoinedClub& result) {
            result.joined = bool_in(reply, "joined");
            result.requested = bool_in(reply, "requested");
        }));
}

Task<CallResult> ClubManager::cancel_request_async()
{
    return _change("rpc_club_cancel_request");
}

Task<CallResult> ClubManager::leave_async()
{
    return _change("rpc_club_leave");
}

// For members

Task<SentMessage> ClubManager::send_message_async(std::string group_id, std::string text, std::string reference)
{
    Json payload{{"group_id", group_id}, {"text", text}};
    if (!reference.empty())
        payload["reference"] = reference;
    // Doesn't reload, so chatting doesn't fetch the club again for each message.
    return _ask<SentMessage>("rpc_club_send_message", std::move(payload), sent_message_in);
}

Task<OpenedChest> ClubManager::claim_chest_async(std::string week, std::string tier)
{
    return _then_reload(_ask<OpenedChest>(
        "rpc_club_claim_chest", {{"week", week}, {"tier", tier}}, [](const Json& reply, auto& opened) {
            opened.reward = club_reward_in(reply);
            const Json& economy = dictionary_in(reply, "economy");
            // The reader runs inside _ask(), so the new balance is applied before the club is
            // reloaded. find_service() allows for a game without an economy manager, and a reply
            // without an economy changes nothing.
            if (auto* manager = find_service<EconomyManager>(); manager && !economy.empty())
                manager->apply_server_view(economy);
        }));
}

Task<ClubRecruits> ClubManager::recruits_async()
{
    return _ask<ClubRecruits>(
        "rpc_club_recruits", _with_device(Json::object()), [](const Json& reply, ClubRecruits& result) {
            result.code = text_in(reply, "code");
            result.invite_link = text_in(reply, "invite_link");
            result.validated = int32_in(reply, "validated");
            result.week_paid = int32_in(reply, "week_paid");
            result.recruits = records_in(reply, "recruits", club_recruit_in);
            const Json& table = dictionary_in(reply, "table");
            // Passes the current value as the fallback, so a missing cap keeps the default of
            // ClubRecruits. The rewards below likewise keep theirs unless the table has an entry
            // for them.
            result.weekly_cap = int32_in(table, "weekly_cap", result.weekly_cap);
            for (const auto& [name, reward] : {std::pair("prime", &result.prime), std::pair("gift", &result.gift)})
                if (const Json& given = dictionary_in(dictionary_in(table, "new"), name); !given.empty())
                    *reward = club_reward_in(given);
        });
}

// Managing the club

Task<CallResult> ClubManager::respond_request_async(std::string group_id, std::string user_id, bool accept)
{
    return _change("rpc_club_respond_request", {{"group_id", group_id}, {"user_id", user_id}, {"accept", accept}});
}

Task<CallResult> ClubManager::kick_async(std::string group_id, std::string user_id)
{
    return _change("rpc_club_kick", {{"group_id", group_id}, {"user_id", user_id}});
}

Task<CallResult> ClubManager::set_role_async(std::string group_id, std::string user_id, std::string role)
{
    return _change("rpc_club_set_role", {{"group_id", group_id}, {"user_id", user_id}, {"role", role}});
}

Task<CallResult> ClubManager::transfer_async(std::string group_id, std::string user_id)
{
    return _change("rpc_club_transfer", {{"group_id", group_id}, {"user_id", user_id}});
}

Task<CallResult> ClubManager::update_async(std::string group_id, ClubChanges changes)
{
    Json payload{{"group_id", group_id}};
    // Each pair points to an optional. The test asks whether it is set, not whether the text is
    // empty, so a motto of "" is sent while one that wasn't touched is left out.
    for (const auto& [name, text] : {std::pair("name", &changes.name), {"motto", &changes.motto},
             {"announcement", &changes.announcement}, {"mode", &changes.mode}})
        if (*text)
            payload[name] = **text;
    if (changes.emblem)
        payload["emblem"] = changes.emblem->to_json();
    return _change("rpc_club_update", std::move(payload));
}

Task<CallResult> ClubManager::disband_async(std::string group_id)
{
    // The cached club isn't cleared here. It changes with the reload in _change(), so a refusal
    // leaves the player with whatever club the server still reports.
    return _change("rpc_club_disband", {{"group_id", group_id}});
}
