/*
 * Lets every MatchExtra in the back end take part in a match: object to a user, add to messages or
 * answer a player's request. The match is handed over as plain facts, gathered once per question,
 * so that all rooms judge the same state. Calls go through calls.together() one by one, which
 * keeps the failure of one room apart from the work of the others. At the end, _result() adds to
 * these facts how each player finished, including those who left early.
 */
#include "engine/base/log.h"
#include "server/live/live_figures.h"
#include "server/matches/online_match.h"

// What other rooms add to a match. Nothing that goes wrong there may harm it.

std::string_view OnlineMatch::mode() const
{
    static constexpr std::string_view MODES[] = {"quick", "private", "ranked"};
    // MODES is indexed by the number of the kind, so a new kind needs its name at the same
    // position.
    return MODES[int(plan.kind)];
}

MatchFacts OnlineMatch::facts() const
{
    // An arranged match is one whose plan names its players. The host is only passed on for
    // private matches and is empty otherwise.
    MatchFacts facts{.id = id,
        .mode = std::string(mode()),
        .variant = plan.play.variant,
        .event_id = plan.event_id,
        .table = plan.table,
        .size = plan.size,
        .is_arranged = !plan.player_ids.empty(),
        .host_id = plan.kind == Kind::PRIVATE ? _host_id : "",
        .began_at_ms = _began_at_ms};
    for (const Player& player : _players)
        facts.players.push_back({player.known.id, player.seat, player.is_computer, player.is_guest});
    return facts;
}

/// With everybody's place.
MatchFacts OnlineMatch::_result() const
{
    MatchFacts result = facts();
    result.ended_at_ms = _back_end.clock.unix_milliseconds();
    const Seats ranking = _play->ranking();
    const auto place_of = [&](const MatchFacts::Player& player, int otherwise) {
        const int* rank = std::ranges::find(ranking, player.seat);
        // The index in the ranking plus 1 is the place, so the third seat in it gets place 3.
        return rank == ranking.end() ? otherwise : int(rank - ranking.begin()) + 1;
    };
    for (auto& player : result.players) {
        // Everybody who is still there but unranked gets the same place: with one ranked seat, all
        // others are second.
        player.place = place_of(player, ranking.size() + 1);
        player.turns = _play->turns_of(player.seat);
    }
    // Counting down starts at the number of all players, present or gone. In a match of four that
    // three have left unranked, they get places 4, 3 and 2 in the order of _left.
    int last = int(result.players.size() + _left.size());
    for (auto player : _left) {
        player.place = place_of(player, last);
        // Somebody who had a rank before he left has finished properly, so no reason for leaving
        // is kept.
        if (ranking.contains(player.seat))
            player.left_because.clear();
        last -= player.place == last;
        result.players.push_back(player);
    }
    // Players with equal places are ordered by seat, which makes the order of the result definite.
    std::ranges::sort(result.players, {}, [](const auto& one) { return std::pair(one.place, one.seat); });
    return result;
}

/// False when it failed: then nothing of it has happened.
bool OnlineMatch::_ask_room(const std::function<void()>& ask) const
{
    // The inner function itself never refuses, so a refusal here can only come from together() and
    // means that the call failed.
    const Reply done = _back_end.calls.together([&] {
        ask();
        return Reply();
    });
    if (!done.refusal.empty())
        log_warning("Match {}: what one room makes of it is lost.", id);
    return done.refusal.empty();
}

void OnlineMatch::_ask_rooms(const std::function<void(MatchExtra&)>& ask) const
{
    for (MatchExtra* room : _back_end.all<MatchExtra>())
        _ask_room([&] { ask(*room); });
}

std::string OnlineMatch::_why_not_by_rooms(const std::string& user_id) const
{
    const MatchFacts known = facts();
    std::string refusal;
    _ask_rooms([&](MatchExtra& room) {
        // Once a room has objected, its reason stands and later rooms aren't asked.
        if (refusal.empty())
            refusal = room.why_not(known, user_id);
    });
    return refusal;
}

/// Games expect all of it, whether or not there is a room that fills it.
void OnlineMatch::_let_rooms_describe(void (MatchExtra::*describe)(const MatchFacts&, Json&),
    std::initializer_list<const char*> expected, Json& told) const
{
    // The empty objects are set first, so that a room's fields replace them. If two rooms fill the
    // same field, the later one wins.
    for (const char* field : expected)
        told[field] = Json::object();
    const MatchFacts known = facts();
    for (MatchExtra* room : _back_end.all<MatchExtra>()) {
        Json added = Json::object();
        if (_ask_room([&] { (room->*describe)(known, added); }))
            told.update(added);
    }
}

/// False when the wish is for none of them.
bool OnlineMatch::_let_rooms_take(const Player& player, MatchOp op, const Json& data)
{
    const MatchFacts known = facts();
    for (MatchExtra* room : _back_end.all<MatchExtra>()) {
        // Assumed until the room has answered: if its call fails, the player is rejected and the
        // request isn't offered to the next room.
        bool is_taken = true;
        const Reply done = _back_end.calls.together([&] {
            const auto refusal = room->take(*this, known, player.known.id, op, data);
            is_taken = refusal.has_value();
            // A reason is turned into a refusal of the whole call, while an empty one means
            // success. In both cases the room has taken the request, and the search ends.
            return refusal.value_or("").empty() ? Reply() : refuse(*refusal);
        });
        if (!done.refusal.empty())
            _reject(player, op, done.refusal);
        if (is_taken)
            return true;
    }
    return false;
}
