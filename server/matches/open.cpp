/*
 * Turns the clients' match requests into calls on `Matches`. `open_matches` starts the services
 * and binds each request name to a handler; the handler gets a struct that its `read` has filled,
 * and answers with ids or a refusal code. Quick matches, new rooms and room codes only yield a
 * match id. Joining is a separate call that ties the caller's line to the match with that id, and
 * later moves of the match arrive through `match_send`. The handlers keep no state of their own;
 * even the allowance for guessing codes belongs to `Matches`.
 */
#include "server/matches/open.h"
#include "engine/base/text.h"
#include "game/ludo/rules/as_json.h"
#include "game/ludo/rules/freestyle_session.h"
#include "game/ludo/rules/freestyle_variant.h"
#include "server/matches/match_ends.h"
#include "server/matches/matches.h"

namespace {

// An empty `event_id` or `table` means that the player asked for none; at most one of them may be
// set.
struct QuickWish {
    int size = 4;
    std::string event_id, table;
    void read(Given& given)
    {
        given.number("size", size, 2, 4);
        given.text("eventId", event_id, 0, 64);
        given.text("table", table, 0, 64);
    }
};

struct RoomWish {
    int size = 4;
    std::string freestyle;
    bool wants_computers = false;
    Json scenario = Json::object();
    void read(Given& given)
    {
        given.number("size", size, 2, 4);
        given.choice(
            "freestyle", freestyle, {FreestyleVariant::NONE, FreestyleVariant::ARSENAL, FreestyleVariant::RUNNER});
        given.flag("bots", wants_computers);
        given.dictionary("scenario", scenario);
    }
};

struct CodeWish {
    std::string code;
    void read(Given& given) { given.text("code", code, 0, 64); }
};

// `spectate_of` also decides which refusal is given when the match is gone. With `back` set it has
// no other effect, since coming back doesn't pass it on.
struct JoinWish {
    std::string match_id, spectate_of;
    bool is_back = false;
    void read(Given& given)
    {
        given.id("match_id", match_id);
        given.text("spectate_of", spectate_of, 0, 64);
        given.flag("back", is_back);
    }
};

struct MatchId {
    std::string match_id;
    void read(Given& given) { given.id("match_id", match_id); }
};

// `data` is JSON packed as text inside the request, so it has to be parsed a second time, by
// `_take_intent`.
struct Intent {
    std::string match_id, data;
    int op_code = 0;
    void read(Given& given)
    {
        given.id("match_id", match_id);
        given.number("op_code", op_code, 1, 99);
        given.text("data", data, 0, 16'384);
    }
};

struct SearchWish {
    int count = 4;
    void read(Given& given) { given.number("count", count, 2, 4); }
};

struct Ticket {
    std::string ticket;
    void read(Given& given) { given.id("ticket", ticket); }
};

}

static constexpr char NOT_FOUND[] = "match_not_found";

static Matches& _matches(const Call& call)
{
    return call.back_end.part<Matches>();
}

// Refuses a wish in stages: features that are off, then an event or a table that no `MatchExtra`
// knows, and last whatever `find_quick` itself objects to. Without any extras, every event and
// every table is unavailable.
static Reply _find_quick(Call& call, const QuickWish& wish)
{
    for (const char* feature : {wish.event_id.empty() ? "" : "events", wish.table.empty() ? "" : "stakes"})
        if (Reply off = refuse_while_off(call.back_end, feature); !off.refusal.empty())
            return off;
    const auto extras = call.back_end.all<MatchExtra>();
    const auto has_event = [&](MatchExtra* extra) { return extra->has_event(wish.event_id); };
    const auto has_table = [&](MatchExtra* extra) { return extra->has_table(wish.table); };
    if (!wish.event_id.empty() && std::ranges::none_of(extras, has_event))
        return refuse("event_unavailable");
    // All players of an event must be able to meet, so its matches can't be split among tables.
    if (!wish.table.empty() && (!wish.event_id.empty() || std::ranges::none_of(extras, has_table)))
        return refuse("stake_unavailable");
    // At a table with stakes, only people have something to lose, so they must take all seats.
    OnlineMatch::Plan plan{.size = wish.size,
        .least_people = wish.table.empty() ? 1 : wish.size,
        .event_id = wish.event_id,
        .table = wish.table};
    // Every extra may raise the number of people, but none can lower it: starting from 1, extras
    // that ask for 3 and 2 leave 3. The parties from all extras are joined in one list. Without an
    // event the loop has nothing to visit.
    for (MatchExtra* extra : wish.event_id.empty() ? std::vector<MatchExtra*>() : extras) {
        plan.least_people = std::max(plan.least_people, extra->people_for(wish.event_id));
        std::ranges::move(extra->party_for(wish.event_id, call.user_id()), std::back_inserter(plan.player_ids));
    }
    const auto found = _matches(call).find_quick(call.user_id(), std::move(plan));
    return found.match ? Reply{{"matchId", found.match->id}} : refuse(found.refusal);
}

// The classic game, with an empty variant, needs no further service. Realtime variants depend on
// `RacePlays`, the others on `FreestyleSessions`, so a server started without one of these refuses
// only the variants that need it.
static bool _is_played_here(const BackEnd& back_end, const std::string& variant)
{
    if (FreestyleVariant::is_realtime(variant))
        return back_end.find<RacePlays>() != nullptr;
    return variant.empty() || back_end.find<FreestyleSessions>();
}

static Reply _create_private(Call& call, const RoomWish& wish)
{
    if (!_is_played_here(call.back_end, wish.freestyle))
        return refuse("variant_unavailable");
    OnlineMatch::Plan plan = plan_of_room(wish.size, wish.freestyle);
    // Outside development, the wishes for computers and a scenario are dropped without a refusal,
    // and the room opens with the plan's own values.
    if (call.back_end.settings.is_development) {
        plan.fills_up = wish.wants_computers;
        plan.play.pawns = pawns_in(wish.scenario, "pawns");
        // -1 stands for no wish, so the referee's first seat is drawn by lot.
        plan.play.first_seat = int32_in(wish.scenario, "activePlayer", -1);
    }
    const auto room = _matches(call).open_room(std::move(plan));
    return {{"matchId", room.match->id}, {"code", room.code}};
}

// Looks up a room without joining it. Each well-formed code costs one guess before the lookup, and
// only a hit gives it back, so the order of these steps is what limits trying out codes.
static Reply _join_by_code(Call& call, const CodeWish& wish)
{
    const std::string code = upper(wish.code);
    // Checked before a guess is taken, so a mistyped length costs nothing.
    if (code.size() != 6)
        return refuse("invalid_code");
    // Counting by address makes several accounts behind one address share their guesses. The user
    // id only steps in when there is no address.
    const std::string& guesser = call.address().empty() ? call.user_id() : call.address();
    Allowances& guesses = _matches(call).guesses;
    if (!guesses.take(guesser, call.back_end.clock.milliseconds()))
        return refuse("rate_limited");
    const OnlineMatch* match = _matches(call).find_room(code, call.user_id());
    // A room that hides itself from this user gets the same answer as a code that doesn't exist,
    // and the guess stays spent.
    if (!match || match->why_not(call.user_id()) == NOT_FOUND)
        return refuse(NOT_FOUND);
    // This comes before the check for a started match, because the code was right even if it is
    // too late to join.
    guesses.give_back(guesser);
    if (match->has_begun())
        return refuse("match_started");
    return {{"matchId", match->id}};
}

// The status tells the cases apart: 404 if the match doesn't exist for this user, 403 if it exists
// but won't let them in.
static Reply _join(Call& call, const JoinWish& wish)
{
    OnlineMatch* match = _matches(call).find(wish.match_id);
    if (!match)
        return refuse(wish.spectate_of.empty() ? NOT_FOUND : "spectate_over", 404);
    const std::string refusal = wish.is_back ? _matches(call).come_back(*call.line(), *match)
                                             : _matches(call).join(*call.line(), *match, wish.spectate_of);
    return refusal.empty() ? Reply{{"match_id", match->id}} : refuse(refusal, refusal == NOT_FOUND ? 404 : 403);
}

static Reply _leave(Call& call, const MatchId& wish)
{
    _matches(call).leave(*call.line(), wish.match_id);
    return {};
}

static Reply _take_intent(Call& call, const Intent& intent)
{
    // The match can rely on getting an object: text that can't be parsed, and valid JSON of
    // another kind such as `[1]`, both become `{}`.
    const Json data = parse_json(intent.data).value_or(Json::object());
    _matches(call).take(*call.line(), intent.match_id, intent.op_code, data.is_object() ? data : Json::object());
    return {};
}

/// Clients expect the result of a request as a message, even if the refused request never reached the match.
static void _tell_refused_intent(Call& call, const Json& wish, const std::string& reason)
{
    // This works on the raw request, not on an `Intent`, since the request may have been refused
    // before one was read.
    const Json rejection{{"reason", reason}, {"op", int32_in(wish, "op_code")}};
    call.back_end.lines.tell(*call.line(), "match_state",
        {{"match_id", text_in(wish, "match_id")}, {"op_code", int(MatchOp::REJECT)}, {"data", rejection.dump()}});
}

static Reply _search(Call& call, const SearchWish& wish)
{
    // Asks with the plan of a ranked match before any ticket is made, so a refused player never
    // enters the search.
    const std::string refusal =
        _matches(call).why_not(call.user_id(), {.kind = OnlineMatch::Kind::RANKED, .size = wish.count});
    return refusal.empty() ? Reply{{"ticket", _matches(call).search(*call.line(), wish.count)}} : refuse(refusal, 403);
}

static Reply _stop_search(Call& call, const Ticket& wish)
{
    _matches(call).stop_search(wish.ticket);
    return {};
}

void open_matches(BackEnd& back_end)
{
    back_end.start<MatchEnds>(back_end);
    back_end.start<Matches>(back_end);
    Calls& calls = back_end.calls;
    calls.add("rpc_find_or_create_quick_match", _find_quick, {.feature = "quick_match"});
    calls.add("rpc_create_private_match", _create_private, {.feature = "private_match", .rate = {1, 20}});
    calls.add("rpc_join_match_by_code", _join_by_code, {.feature = "private_match"});
    // Joining sends everything that was said before, so it has a stricter limit.
    calls.add("join_match", _join, {.needs_line = true, .is_decided_in_memory = true, .rate = {1, 20}});
    calls.add("leave_match", _leave, {.needs_line = true, .is_decided_in_memory = true});
    // `tell_refusal` covers requests that are refused before `_take_intent` runs.
    calls.add("match_send", _take_intent,
        {.needs_line = true, .is_decided_in_memory = true, .tell_refusal = _tell_refused_intent});
    calls.add("search_match", _search,
        {.who = CallRules::ACCOUNTS, .feature = "ranked", .needs_line = true, .rate = {0.5, 10}});
    calls.add("stop_search", _stop_search, {.needs_line = true});
}
