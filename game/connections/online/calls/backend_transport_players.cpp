/*
 * Reads and changes what the back end knows about players: past matches, statistics, the ranking,
 * pictures, countries and push tokens. Most reads go through _rpc and a reader that builds the
 * record. Lists of users or pictures are fetched in batches, and what was read before a failure is
 * kept. Setting a picture or a country also updates the transport's own copy of the account, but
 * only once the back end has accepted the change. Failures come back as short error codes, except
 * for the ranking, which returns an empty optional.
 */
#include "engine/base/base64.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/calls/reading.h"
#include "game/shared/identity/country_catalog.h"

// ---------------------------------------------------------------------------------------------------------------------
// Matches played

static MatchHistoryEntry _played_match(const Json& entry)
{
    // An entry without a result counts as "LOSS". The order must follow the fields of
    // MatchHistoryEntry, since the values are matched by position.
    return {text_in(entry, "matchId"), text_in(entry, "gameMode"), int_in(entry, "endedAtMs"),
        int_in(entry, "durationMs"), text_in(entry, "result", "LOSS"), int32_in(entry, "placement"),
        text_in(entry, "winnerId"), text_in(entry, "winnerName"), texts_in(entry, "opponentNames"),
        int32_in(entry, "playerCount")};
}

Task<MatchHistoryPage> BackendTransport::fetch_match_history_async(int limit, std::string cursor)
{
    return _rpc<MatchHistoryPage>(
        "rpc_match_history", {{"limit", limit}, {"cursor", cursor}}, [](const Json& reply, MatchHistoryPage& result) {
            result.entries = records_in(reply, "entries", _played_match);
            result.cursor = text_in(reply, "cursor");
        });
}

static MatchPlayer _match_player(const Json& entry)
{
    const bool is_computer = bool_in(entry, "isComputer");
    // A computer player gets a name in the game's language, whatever displayName holds. A missing
    // seat becomes -1, because 0 could be a real seat.
    return {text_in(entry, "userId"), is_computer ? tr("Ordinateur") : text_in(entry, "displayName"),
        int32_in(entry, "seat", -1), int32_in(entry, "placement"), text_in(entry, "result", "LOSS"),
        int32_in(entry, "score")};
}

static MatchDetails _match_details(const Json& match)
{
    MatchDetails details{text_in(match, "matchId"), text_in(match, "gameMode"), text_in(match, "freestyle"),
        int_in(match, "startedAtMs"), int_in(match, "endedAtMs"), int_in(match, "durationMs"),
        text_in(match, "winnerId"), records_in(match, "players", _match_player)};
    // Since false sorts before true, players with a placement come first, in order, and those
    // without one follow by seat. Placements 0, 2 and 1 in seats 1, 0 and 2 give the keys (true,
    // 0, 1), (false, 2, 0) and (false, 1, 2), so the order becomes 1, 2, 0.
    std::ranges::sort(details.players, {},
        [](const MatchPlayer& player) { return std::tuple(player.placement <= 0, player.placement, player.seat); });
    return details;
}

Task<MatchDetailsResult> BackendTransport::fetch_match_details_async(std::string match_id, std::string cursor)
{
    return _rpc<MatchDetailsResult>("rpc_match_details", {{"match_id", match_id}, {"cursor", cursor}},
        [](const Json& reply, MatchDetailsResult& result) {
            // An absent or empty match leaves the optional unset, so callers must test match as
            // well as ok.
            if (const Json& match = dictionary_in(reply, "match"); !match.empty())
                result.match = _match_details(match);
            result.cursor = text_in(reply, "cursor");
        });
}

// Used for the totals and again for each mode. A missing winRate becomes -1, so that it is not
// shown as a rate of 0 percent.
static MatchCounts _counts(const Json& stats)
{
    return {int32_in(stats, "gamesPlayed"), int32_in(stats, "wins"), int32_in(stats, "losses"),
        int32_in(stats, "abandons"), real_in(stats, "winRate", -1)};
}

Task<PlayerStatsResult> BackendTransport::fetch_player_stats_async(std::string user_id)
{
    PlayerStatsResult result = co_await _rpc<PlayerStatsResult>(
        "rpc_player_stats", {{"user_id", user_id}}, [](const Json& reply, PlayerStatsResult& result) {
            const Json& stats = dictionary_in(reply, "stats");
            // The cast assigns only the MatchCounts part of PlayerStats; best_placement and
            // by_mode are filled separately below.
            static_cast<MatchCounts&>(result.stats) = _counts(stats);
            result.stats.best_placement = int32_in(stats, "bestPlacement");
            for (const auto& [mode, counts] : dictionary_in(stats, "byMode").items())
                result.stats.by_mode[mode] = _counts(counts);
            result.display_name = text_in(reply, "display_name");
        });
    // The reader captures nothing and so cannot see the user id that was asked for. The fallback
    // is applied here, on the raw reply, and also names the player when the reply is empty.
    result.user_id = text_in(result.raw, "user_id", user_id);
    co_return result;
}

Task<HeadToHeadResult> BackendTransport::fetch_head_to_head_async(std::string user_id)
{
    HeadToHeadResult result = co_await _rpc<HeadToHeadResult>(
        "rpc_head_to_head", {{"user_id", user_id}}, [](const Json& reply, HeadToHeadResult& result) {
            const Json& record = dictionary_in(reply, "head_to_head");
            result.head_to_head = {text_in(record, "otherUserId"), text_in(record, "otherDisplayName"),
                int32_in(record, "gamesTogether"), int32_in(record, "myWins"), int32_in(record, "theirWins"),
                int_in(record, "lastPlayedAtMs"), bool_in(record, "truncated")};
        });
    // Also reached after a failed call, so the result still says which opponent it is about.
    if (result.head_to_head.user_id.empty())
        result.head_to_head.user_id = user_id;
    co_return result;
}

// ---------------------------------------------------------------------------------------------------------------------
// The ranking

static constexpr char RANKED_LEADERBOARD_ID[] = "ranked_mmr";

// Shared by the three ranking calls, which differ in the call's name and arguments; the
// leaderboard's id is added here. No session and a failed call both give nullopt, while a ranking
// without records gives an empty list.
Task<Leaderboard> BackendTransport::_leaderboard(std::string call, Json with, std::string log_text)
{
    if (!is_authenticated())
        co_return std::nullopt;
    with["leaderboard_id"] = RANKED_LEADERBOARD_ID;
    const BackendAnswer answer = co_await call_async(call, std::move(with));
    if (!answer.is_ok()) {
        log_warning("NetworkManager: échec de la lecture du classement {} ({})", log_text, answer.fault());
        co_return std::nullopt;
    }
    co_return records_in<LeaderboardRecord>(answer.body, "records", [](const Json& entry) {
        return LeaderboardRecord{
            int32_in(entry, "rank"), player_in(entry, "username"), int_in(entry, "score"), text_in(entry, "owner_id")};
    });
}

Task<Leaderboard> BackendTransport::fetch_ranked_leaderboard_top_async(int limit)
{
    return _leaderboard("list_leaderboard", {{"limit", limit}}, "Classé");
}

Task<Leaderboard> BackendTransport::fetch_ranked_leaderboard_around_me_async(int limit)
{
    return _leaderboard("leaderboard_around", {{"user_id", get_user_id()}, {"limit", limit}}, "Classé");
}

Task<Leaderboard> BackendTransport::fetch_ranked_leaderboard_for_owners_async(std::vector<std::string> owner_ids)
{
    constexpr std::size_t MOST = 100;
    // Taking the smaller size means that the list is cut but never grown: 130 ids become the first
    // 100, and 40 stay 40. The limit sent below is the size after this cut.
    owner_ids.resize(std::min(owner_ids.size(), MOST));
    // No owners means a successful, empty answer without a request, even when nobody is signed in.
    if (owner_ids.empty())
        co_return std::vector<LeaderboardRecord>();
    auto records =
        co_await _leaderboard("list_leaderboard", {{"owner_ids", owner_ids}, {"limit", owner_ids.size()}}, "Amis");
    // Orders the records by score, highest first. Their ranks stay as the back end sent them, so
    // they need not run 1, 2, 3.
    if (records)
        std::ranges::sort(*records, std::greater(), &LeaderboardRecord::score);
    co_return records;
}

// ---------------------------------------------------------------------------------------------------------------------
// Pictures and countries

Task<ProfilePictureChange> BackendTransport::_profile_picture_rpc_async(std::string id, Json payload)
{
    const Asked call = co_await _ask(id, std::move(payload));
    ProfilePictureChange change;
    // Only a missing answer is logged; having no session is reported to the caller through the
    // error code alone.
    if (call.outcome == Asked::NO_ANSWER)
        log_warning("NetworkManager: échec du RPC '{}' ({})", id, call.fault);
    if (call.outcome != Asked::ANSWERED) {
        change.error = call.outcome == Asked::NO_SESSION ? "not_authenticated" : "network";
        co_return change;
    }
    // An answer can still be a refusal, so ok and error come from the reply itself.
    change.ok = bool_in(call.reply, "ok");
    change.error = text_in(call.reply, "error");
    change.avatar_url = picture_in(call.reply, "avatarUrl");
    co_return change;
}

Task<ProfilePictureChange> BackendTransport::set_profile_picture_async(std::string full, std::string thumb)
{
    // The pictures are raw bytes, which a JSON text cannot hold as they are, hence base64.
    const auto change = co_await _profile_picture_rpc_async(
        "rpc_profile_picture_set", {{"full", to_base64(full)}, {"thumb", to_base64(thumb)}});
    // After a refusal the account keeps its present picture.
    if (change.ok)
        _account_avatar_url = change.avatar_url;
    co_return change;
}

Task<ProfilePictureChange> BackendTransport::remove_profile_picture_async()
{
    const auto change = co_await _profile_picture_rpc_async("rpc_profile_picture_remove", Json::object());
    if (change.ok)
        _account_avatar_url.clear();
    co_return change;
}

/// Reads the items in batches of 50. `raw` contains all that were read, even before a failure.
Task<CallResult> BackendTransport::_read_in_batches(
    std::string call, const char* field, Json items, std::string log_text)
{
    // The batches are sent one after another. 120 items give the ranges 0 to 50, 50 to 100 and 100
    // to 120, where std::min keeps the last end inside the list.
    constexpr std::size_t BATCH = 50;
    // Here raw is an array, not the usual object, as the entries of all batches are gathered in
    // it. With no items the loop is skipped and the result is ok and empty.
    CallResult result{is_authenticated(), "not_authenticated", Json::array()};
    if (!result.ok)
        co_return result;
    result.error.clear();
    for (std::size_t from = 0; from < items.size(); from += BATCH) {
        const auto begin = items.begin() + std::ptrdiff_t(from);
        const auto end = items.begin() + std::ptrdiff_t(std::min(from + BATCH, items.size()));
        const BackendAnswer answer = co_await call_async(call, {{field, Json(Json::array_t(begin, end))}});
        if (!answer.is_ok()) {
            log_warning("NetworkManager: échec de {} ({})", log_text, answer.fault());
            co_return CallResult{false, "network", std::move(result.raw)};
        }
        // The string_view makes this compare the text; two plain char pointers would be compared
        // by address. "ids" is answered with "users", and any other field is taken to be answered
        // with "objects".
        for (const Json& entry : list_in(answer.body, field == std::string_view("ids") ? "users" : "objects"))
            result.raw.push_back(entry);
    }
    co_return result;
}

Task<ProfilePictureRefs> BackendTransport::fetch_profile_picture_refs_async(std::vector<std::string> user_ids)
{
    const CallResult read = co_await _read_in_batches("read_users", "ids", user_ids, "get_users (photos)");
    ProfilePictureRefs refs{{read.ok, read.error}};
    // A user without a valid picture gets an empty reference, whereas a user missing from the
    // reply gets no entry at all. After a failure, the map still holds the users of the earlier
    // batches.
    for (const Json& user : read.raw)
        refs.refs[text_in(user, "id")] = picture_in(user, "avatar_url");
    co_return refs;
}

Task<UserCountries> BackendTransport::fetch_user_countries_async(std::vector<std::string> user_ids)
{
    const CallResult read = co_await _read_in_batches("read_users", "ids", user_ids, "get_users (pays)");
    UserCountries countries{{read.ok, read.error}};
    for (const Json& user : read.raw)
        countries.countries[text_in(user, "id")] = country_in(user, "location");
    co_return countries;
}

Task<ReadPictures> BackendTransport::read_profile_pictures_async(std::vector<PictureRequest> requests)
{
    Json names = Json::array();
    // Each name joins user and variant, for example "u1:thumb".
    for (const auto& [user_id, variant] : requests)
        names.push_back(user_id + ":" + variant);
    const CallResult read = co_await _read_in_batches("read_pictures", "names", std::move(names), "lecture des photos");
    ReadPictures pictures{{read.ok, read.error}};
    for (const Json& object : read.raw) {
        std::string bytes = from_base64(text_in(object, "data"));
        // Objects whose data decodes to nothing are dropped. The result can therefore be shorter
        // than the requests and must be matched by user and variant, not by position.
        if (!bytes.empty())
            pictures.objects.push_back(
                {text_in(object, "user_id"), text_in(object, "key"), picture_in(object, "ref"), std::move(bytes)});
    }
    co_return pictures;
}

Task<CountryChange> BackendTransport::set_account_country_async(std::string code)
{
    CountryChange change;
    // Until the change succeeds, the result reports the country that the account has now.
    change.country = _account_country;
    change.error = "not_authenticated";
    if (!is_authenticated())
        co_return change;
    const std::string country = CountryCatalog::normalize(code);
    change.error = "invalid_country";
    // An empty or blank code passes and clears the country. Only a text that is not blank and yet
    // normalizes to nothing is refused, without a request.
    if (country.empty() && !trimmed(code).empty())
        co_return change;
    const BackendAnswer answer = co_await call_async("update_account", {{"location", country}});
    if (!answer.is_ok()) {
        log_warning("NetworkManager: échec de l'enregistrement du pays ({})", answer.fault());
        change.error = "network";
        // The reason is searched for inside the message, so it is found even with other text
        // around it. Anything else stays "network".
        for (const char* reason : {"rate_limited", "invalid_country"})
            if (answer.message.find(reason) != std::string::npos)
                change.error = reason;
        co_return change;
    }
    // The new value is stored and saved before the signal, so listeners that read the account see
    // the new country.
    _account_country = country;
    save_account();
    account_refreshed.emit();
    change.ok = true;
    change.error.clear();
    change.country = country;
    co_return change;
}

// ---------------------------------------------------------------------------------------------------------------------
// Push tokens

Task<CallResult> BackendTransport::_push_rpc_async(std::string id, std::string device_token)
{
    const Asked call = co_await _ask(id, {{"token", device_token}});
    if (call.outcome == Asked::NO_ANSWER)
        log_warning("NetworkManager: échec du RPC push {} ({})", id, call.fault);
    // No session and no answer get different codes. Once there is an answer, ok and error are the
    // back end's own.
    if (call.outcome != Asked::ANSWERED)
        co_return CallResult{false, call.outcome == Asked::NO_SESSION ? "not_authenticated" : "rpc_failed"};
    co_return CallResult{bool_in(call.reply, "ok"), text_in(call.reply, "error")};
}

Task<CallResult> BackendTransport::register_push_token_async(std::string device_token)
{
    return _push_rpc_async("rpc_register_push_token", std::move(device_token));
}

Task<CallResult> BackendTransport::unregister_push_token_async(std::string device_token)
{
    return _push_rpc_async("rpc_unregister_push_token", std::move(device_token));
}
