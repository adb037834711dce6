/*
 * Answers the clients' calls about events: the list, the ranking of one event and the claim of a
 * reward. The calendar's events are joined with those of the registered sources, and the sources
 * are asked first whether a player may read a ranking. Scores come from `EventScores`, and claims
 * go to `Events`, whose outcome is turned into a reply here. `open_events()` starts these parts
 * and registers the calls.
 */
#include "server/events/open.h"
#include "server/accounts/accounts.h"
#include "server/events/event_source.h"
#include "server/events/events.h"

namespace {

struct BoardWish {
    std::string event_id;
    int limit = 10;
    void read(Given& given)
    {
        given.id("event_id", event_id);
        given.number("limit", limit, 1, 100);
    }
};

struct RewardWish {
    std::string event_id, tier_id;
    void read(Given& given)
    {
        given.id("event_id", event_id);
        given.text("tier_id", tier_id, 1, 64);
    }
};

}

// Also the answer to a player who may not see an event's ranking, so the reply is the same as for
// an event that doesn't exist.
static constexpr char NOT_FOUND[] = "unknown_event";

static bool _takes_part(const Json& event)
{
    const Json& community = dictionary_in(event, "community");
    return bool_in(community, "is_member") || bool_in(community, "is_organizer");
}

/// Clients show events in this order: first those for which the player has signed up.
static Reply _list(Call& call)
{
    // The calendar's events are copied into `others`, so moving them below leaves the calendar's
    // cache as it is.
    Json events = Json::array(), others = call.back_end.part<EventCalendar>().events();
    for (EventSource* source : call.back_end.all<EventSource>())
        for (Json& event : source->events_for(call.user_id()))
            (_takes_part(event) ? events : others).push_back(std::move(event));
    for (Json& event : others)
        events.push_back(std::move(event));
    return {{"events", std::move(events)}};
}

static bool _may_read(const Call& call, const std::string& event_id)
{
    // An answer of false is final too: the calendar is only asked if no source knows the event.
    for (EventSource* source : call.back_end.all<EventSource>())
        if (const auto may = source->may_read(event_id, call.user_id()))
            return *may;
    return call.back_end.part<EventCalendar>().find(event_id).has_value();
}

/// Empty if only points decide.
static std::vector<std::string> _own_board(const Call& call, const std::string& event_id)
{
    for (EventSource* source : call.back_end.all<EventSource>())
        if (auto board = source->board_of(event_id); !board.empty())
            return board;
    return {};
}

static Reply _leaderboard(Call& call, const BoardWish& wish)
{
    if (!_may_read(call, wish.event_id))
        return refuse(NOT_FOUND, 404);
    const auto& scores = call.back_end.part<EventScores>();
    const auto row = [&](const EventScores::Score& score, int rank) {
        return Json{{"userId", score.user_id}, {"displayName", player_name(call.back_end, score.user_id)},
            {"rank", rank}, {"score", score.points}, {"wins", score.wins}};
    };
    const std::vector<std::string> board = _own_board(call, wish.event_id);
    std::vector<EventScores::Score> best;
    int rank = 0;
    // On a source's own board, the place decides and the points are only shown, so ranks by points
    // from `rank_of()` could contradict it.
    if (board.empty()) {
        best = scores.best_of(wish.event_id, wish.limit);
        rank = scores.rank_of(call.user_id(), wish.event_id);
    } else {
        for (const std::string& user_id : board | std::views::take(wish.limit))
            best.push_back(scores.score_of(user_id, wish.event_id));
        // Searches the whole board and not just the part within the limit: with a limit of 10, a
        // player at index 36 still gets rank 37.
        const auto own = std::ranges::find(board, call.user_id());
        rank = own == board.end() ? 0 : int(own - board.begin()) + 1;
    }
    Json entries = Json::array();
    for (const EventScores::Score& score : best)
        entries.push_back(row(score, int(entries.size()) + 1));
    Json reply{{"entries", std::move(entries)}};
    if (rank > 0)
        reply["me"] = row(scores.score_of(call.user_id(), wish.event_id), rank);
    return reply;
}

static Reply _claim(Call& call, const RewardWish& wish)
{
    auto& economy = call.back_end.part<Economy>();
    const auto event = call.back_end.part<EventCalendar>().find(wish.event_id);
    if (!event)
        return refuse(NOT_FOUND, 404);
    // The reward is taken from the event by its tier, so the client has no say in what it is
    // worth. The event may have ended, as `find()` returns those too.
    for (const Json& reward : list_in(*event, "rewards")) {
        if (text_in(reward, "tier_id") != wish.tier_id)
            continue;
        const auto outcome = call.back_end.part<Events>().claim(call.user_id(), wish.event_id, reward);
        if (outcome == Events::NOT_REACHED)
            return refuse("not_reached", 409, economy.state(call.user_id()));
        if (outcome == Events::NOT_PAID)
            return refuse("server_error", 500);
        // A repeated claim is answered like a new one, with the tier's amounts; `replayed` tells
        // that nothing was paid this time.
        const Worth worth = Events::worth_of(reward);
        return economy.answer(
            call, {{"coins", worth.coins}, {"xp", worth.xp}, {"replayed", outcome == Events::REPEATED}});
    }
    return refuse("unknown_tier", 404);
}

void open_events(BackEnd& back_end)
{
    // The constructor of `Events` asks for the scores and the calendar, so both have to be started
    // first.
    back_end.start<EventScores>(back_end);
    back_end.start<EventCalendar>(back_end);
    auto& events = back_end.start<Events>(back_end);
    back_end.provide<MatchExtra>(events);
    back_end.provide<MatchRewardPart>(events);
    back_end.provide<EconomyViewPart>(events);

    Calls& calls = back_end.calls;
    calls.add("rpc_events_list", _list);
    // The player's rank is looked for among all others.
    calls.add("rpc_event_leaderboard", _leaderboard, {.rate = {0.5, 20}});
    calls.add("rpc_economy_claim_event", _claim);
}
