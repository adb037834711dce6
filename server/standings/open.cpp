/*
 * Answers clients' calls about a player's match history, figures and place in the ranking.
 * `open_standings` starts the two parts that hold this data and ties call names to handlers. For
 * each call, a small wish struct reads the arguments within limits, and its handler fetches the
 * part it needs from `call.back_end`, then replies with JSON or a refusal. The handlers keep no
 * state of their own.
 */
#include "server/standings/open.h"
#include "server/friends/privacy.h"
#include "server/standings/played_matches.h"
#include "server/standings/ranking.h"

namespace {

// An empty id passes `read`. `_player_stats` then takes the caller's id, while `_head_to_head`
// looks it up as it is.
struct PlayerId {
    std::string user_id;
    void read(Given& given) { given.text("user_id", user_id, 0, 64); }
};

struct PageWish {
    int limit = 20;
    std::string cursor;
    void read(Given& given)
    {
        given.number("limit", limit, 1, PlayedMatches::MOST_KEPT);
        given.text("cursor", cursor, 0, 64);
    }
};

struct MatchId {
    std::string match_id;
    void read(Given& given) { given.id("match_id", match_id); }
};

// Shared by both leaderboard calls: only `_leaderboard` uses `owner_ids`, and only
// `_leaderboard_around` uses `user_id`. Neither handler looks at `leaderboard_id`, as `read`
// offers a single choice.
struct LeaderboardWish {
    std::string leaderboard_id = "ranked_mmr", user_id;
    std::vector<std::string> owner_ids;
    int limit = 20;
    void read(Given& given)
    {
        given.choice("leaderboard_id", leaderboard_id, {"ranked_mmr"});
        given.text("user_id", user_id, 0, 64);
        given.ids("owner_ids", owner_ids, 100);
        given.number("limit", limit, 1, 100);
    }
};

}

static constexpr char NOT_FOUND[] = "not_found";

// ---------------------------------------------------------------------------------------------------------------------
// History and figures

static PlayedMatches& _played(const Call& call)
{
    return call.back_end.part<PlayedMatches>();
}

static Reply _player_stats(Call& call, const PlayerId& wish)
{
    const std::string& id = wish.user_id.empty() ? call.user_id() : wish.user_id;
    const auto player = call.back_end.part<Accounts>().find(id);
    if (!player)
        return refuse(NOT_FOUND);
    // Players can see their own figures whatever their privacy settings say. The account is looked
    // up first, so an unknown id gets "not_found" and not "stats_private".
    if (id != call.user_id() && !call.back_end.part<Privacy>().allows(id, "stats", call.user_id()))
        return refuse("stats_private");
    return {{"user_id", id}, {"display_name", player->display_name}, {"stats", _played(call).figures_of(id)}};
}

static Reply _history(Call& call, const PageWish& wish)
{
    return _played(call).history_of(call.user_id(), wish.limit, wish.cursor);
}

static Reply _details(Call& call, const MatchId& wish)
{
    auto match = _played(call).details(call.user_id(), wish.match_id);
    return match ? Reply{{"match", std::move(*match)}} : refuse(NOT_FOUND);
}

static Reply _head_to_head(Call& call, const PlayerId& wish)
{
    // Comparing players with themselves is refused in the same way as an unknown id.
    const auto other = call.back_end.part<Accounts>().find(wish.user_id);
    if (!other || other->id == call.user_id())
        return refuse(NOT_FOUND);
    Json comparison = _played(call).head_to_head(call.user_id(), other->id);
    comparison["otherDisplayName"] = other->display_name;
    return {{"head_to_head", std::move(comparison)}};
}

// ---------------------------------------------------------------------------------------------------------------------
// Ranking

static Reply _tell(const Call& call, const std::vector<Ranking::Place>& places)
{
    Json records = Json::array();
    // Places whose account can't be found are left out, but the others keep their rank: if the
    // second of three is gone, the records show ranks 1 and 3. So there can be fewer records than
    // the wish's `limit`.
    for (const auto& [user_id, rating, rank] : places)
        if (const auto player = call.back_end.part<Accounts>().find(user_id))
            records.push_back({{"rank", rank}, {"username", player->name()}, {"score", rating}, {"owner_id", user_id}});
    return {{"records", std::move(records)}};
}

static Reply _leaderboard(Call& call, const LeaderboardWish& wish)
{
    const auto& ranking = call.back_end.part<Ranking>();
    // This tests the list as it was sent, before blocked players are removed. If all 3 ids sent
    // are blocked, `among` gets an empty list, and the caller doesn't get the top places instead.
    // `limit` counts only for `top`.
    if (wish.owner_ids.empty())
        return _tell(call, ranking.top(wish.limit));
    std::vector<std::string> owner_ids = wish.owner_ids;
    std::erase_if(
        owner_ids, [&](const std::string& id) { return call.back_end.part<Friends>().is_blocked(call.user_id(), id); });
    return _tell(call, ranking.among(owner_ids));
}

static Reply _leaderboard_around(Call& call, const LeaderboardWish& wish)
{
    return _tell(call, call.back_end.part<Ranking>().around(wish.user_id, wish.limit));
}

void open_standings(BackEnd& back_end)
{
    // Both parts are started before the calls are added, because the handlers fetch them with
    // `part`.
    back_end.provide<MatchExtra>(back_end.start<PlayedMatches>(back_end));
    auto& ranking = back_end.start<Ranking>(back_end);
    // The same `Ranking` object is provided under two interfaces, so both work on one state.
    back_end.provide<MatchExtra>(ranking);
    back_end.provide<Strengths>(ranking);

    Calls& calls = back_end.calls;
    const CallRules rules{.who = CallRules::ACCOUNTS};
    calls.add("rpc_player_stats", _player_stats, rules);
    calls.add("rpc_match_history", _history, rules);
    calls.add("rpc_match_details", _details, rules);
    calls.add("rpc_head_to_head", _head_to_head, rules);
    // The leaderboard calls are added without `rules`, so they don't carry the `ACCOUNTS`
    // condition of the four calls above.
    calls.add("list_leaderboard", _leaderboard);
    calls.add("leaderboard_around", _leaderboard_around);
}
