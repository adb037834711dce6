/*
 * Collects what the MatchExtra modules contribute to a match and shields the match from their
 * failures. Modules see the match only as a MatchFacts snapshot from facts(), except in take(),
 * which also gets the match itself. Each call to a module runs in its own calls.together(), so one
 * that fails doesn't undo what another has done. _result() extends the same snapshot with places,
 * turns and the time of the end.
 */
#include "engine/base/log.h"
#include "server/live/live_figures.h"
#include "server/matches/online_match.h"

// What other modules add to a match. Their failures must not affect the match.

std::string_view OnlineMatch::mode() const
{
    static constexpr std::string_view MODES[] = {"quick", "private", "ranked"};
    // The kind is used as an index, so the order of MODES must follow the order of the values in
    // Kind.
    return MODES[int(plan.kind)];
}

MatchFacts OnlineMatch::facts() const
{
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
        facts.players.push_back({player.profile.id, player.seat, player.is_computer, player.is_guest});
    return facts;
}

/// Includes the places of all players.
MatchFacts OnlineMatch::_result() const
{
    MatchFacts result = facts();
    result.ended_at_ms = _back_end.clock.unix_milliseconds();
    const Seats ranking = _play->ranking();
    const auto place_of = [&](const MatchFacts::Player& player, int otherwise) {
        // Places count from 1: the seat at index 0 of the ranking gets place 1. A seat that isn't
        // ranked gets the place passed as otherwise.
        const int* rank = std::ranges::find(ranking, player.seat);
        return rank == ranking.end() ? otherwise : int(rank - ranking.begin()) + 1;
    };
    for (auto& player : result.players) {
        // Remaining players without a rank share the place after the last ranked one, such as 3 if
        // two seats are ranked.
        player.place = place_of(player, ranking.size() + 1);
        player.turns = _play->turns_of(player.seat);
    }
    // Those who left fill the places from the bottom, in the order of _left. With two players
    // remaining and two unranked in _left, last starts at 4, so the first gets place 4 and the
    // second place 3.
    int last = int(result.players.size() + _left.size());
    for (auto player : _left) {
        player.place = place_of(player, last);
        if (ranking.contains(player.seat))
            player.left_because.clear();
        // Only a place that was really used up moves the bottom upwards; a ranked player who left
        // with a better place doesn't.
        last -= player.place == last;
        result.players.push_back(player);
    }
    std::ranges::sort(result.players, {}, [](const auto& one) { return std::pair(one.place, one.seat); });
    return result;
}

/// Returns false if the call has failed, and nothing has changed.
bool OnlineMatch::_ask_extra(const std::function<void()>& ask) const
{
    const Reply done = _back_end.calls.together([&] {
        ask();
        return Reply();
    });
    if (!done.refusal.empty())
        log_warning("OnlineMatch: a module failed in match {}; its changes are rolled back.", id);
    return done.refusal.empty();
}

void OnlineMatch::_ask_extras(const std::function<void(MatchExtra&)>& ask) const
{
    for (MatchExtra* extra : _back_end.all<MatchExtra>())
        _ask_extra([&] { ask(*extra); });
}

std::string OnlineMatch::_why_not_by_extras(const std::string& user_id) const
{
    const MatchFacts match = facts();
    std::string refusal;
    _ask_extras([&](MatchExtra& extra) {
        // The first refusal counts; after it, the remaining modules aren't asked any more.
        if (refusal.empty())
            refusal = extra.why_not(match, user_id);
    });
    return refusal;
}

/// Clients expect all these fields, even if no module fills them.
void OnlineMatch::_let_extras_describe(void (MatchExtra::*describe)(const MatchFacts&, Json&),
    std::initializer_list<const char*> expected, Json& message) const
{
    for (const char* field : expected)
        message[field] = Json::object();
    const MatchFacts match = facts();
    for (MatchExtra* extra : _back_end.all<MatchExtra>()) {
        Json added = Json::object();
        // Each module fills an object of its own, which is merged only on success, so a failed one
        // leaves no half-filled fields in the message.
        if (_ask_extra([&] { (extra->*describe)(match, added); }))
            message.update(added);
    }
}

/// Returns false if the request is for none of the modules.
bool OnlineMatch::_let_extras_take(const Player& player, MatchOp op, const Json& data)
{
    const MatchFacts match = facts();
    for (MatchExtra* extra : _back_end.all<MatchExtra>()) {
        // This stays true if take() fails before it returns. The request then counts as taken: the
        // player gets the refusal, and no other module is tried.
        bool is_taken = true;
        const Reply done = _back_end.calls.together([&] {
            const auto refusal = extra->take(*this, match, player.profile.id, op, data);
            // No value means that the request isn't for this module, an empty text that it was
            // carried out, and any other text why it was refused.
            is_taken = refusal.has_value();
            return refusal.value_or("").empty() ? Reply() : refuse(*refusal);
        });
        if (!done.refusal.empty())
            _reject(player, op, done.refusal);
        if (is_taken)
            return true;
    }
    return false;
}
