/*
 * Passes the facts of a finished match to the modules inside one database transaction, and queues
 * the match if that fails. A queued match is held twice: in memory for the next try, and as a line
 * of JSON in the reserve, from which the constructor refills the queue. An alarm works through the
 * queue from the front. The ids in `late_ends` mark late matches that are already stored, so that
 * a restart doesn't report them twice.
 */
#include "server/matches/match_ends.h"
#include "engine/base/log.h"
#include "server/accounts/accounts.h"

static constexpr double SECONDS_BETWEEN_TRIES = 5;

// The keys must be the same as in `_read`, which restores the match from this text.
static Json _as_json(const MatchFacts& match)
{
    Json players = Json::array();
    for (const auto& one : match.players)
        players.push_back(
            {{"user_id", one.user_id}, {"seat", one.seat}, {"is_computer", one.is_computer}, {"is_guest", one.is_guest},
                {"place", one.place}, {"turns", one.turns}, {"left_because", one.left_because}});
    return {{"id", match.id}, {"mode", match.mode}, {"variant", match.variant}, {"event_id", match.event_id},
        {"table", match.table}, {"size", match.size}, {"is_arranged", match.is_arranged}, {"host_id", match.host_id},
        {"began_at_ms", match.began_at_ms}, {"ended_at_ms", match.ended_at_ms}, {"players", std::move(players)}};
}

static MatchFacts _read(const Json& match)
{
    MatchFacts facts{.id = text_in(match, "id"),
        .mode = text_in(match, "mode"),
        .variant = text_in(match, "variant"),
        .event_id = text_in(match, "event_id"),
        .table = text_in(match, "table"),
        .size = int32_in(match, "size"),
        .is_arranged = bool_in(match, "is_arranged"),
        .host_id = text_in(match, "host_id"),
        .began_at_ms = int_in(match, "began_at_ms"),
        .ended_at_ms = int_in(match, "ended_at_ms")};
    // The values are given by position, so their order must be that of the fields in
    // `MatchFacts::Player`.
    for (const Json& one : list_in(match, "players"))
        facts.players.push_back({text_in(one, "user_id"), int32_in(one, "seat"), bool_in(one, "is_computer"),
            bool_in(one, "is_guest"), int32_in(one, "place"), int32_in(one, "turns"), text_in(one, "left_because")});
    return facts;
}

MatchEnds::MatchEnds(BackEnd& back_end)
    : _back_end(back_end),
      _reserve(back_end.settings.folder.empty() ? "" : back_end.settings.folder / "match_ends")
{
    back_end.database.lay_out("match_ends", {"CREATE TABLE late_ends (match_id TEXT PRIMARY KEY)"});
    for (const std::string& line : _reserve.lines())
        if (const auto match = parse_json(line))
            _waiting.push_back(_read(*match));
    if (are_waiting())
        _next_try.set(0);
}

void MatchEnds::take(const MatchFacts& match)
{
    // While older matches wait, a new one joins the back of the queue untried, which keeps the
    // reports in order.
    if (!are_waiting() && _tell(match, false))
        return;
    log_warning("MatchEnds: the results of match {} cannot be saved yet; retrying every {} seconds.", match.id,
        SECONDS_BETWEEN_TRIES);
    _reserve.add(to_text(_as_json(match)));
    _waiting.push_back(match);
    // An alarm that is already set keeps its time, or a steady flow of finished matches would
    // postpone the retry.
    if (!_next_try.is_set())
        _next_try.set(SECONDS_BETWEEN_TRIES);
}

/// The failure of one module doesn't affect the others. A late match may already have been stored, just before the
/// previous back end ended.
bool MatchEnds::_tell(MatchFacts match, bool is_late)
{
    const auto& accounts = _back_end.part<Accounts>();
    std::erase_if(match.players, [&](const auto& one) { return !one.is_computer && !accounts.find(one.user_id); });
    Database& database = _back_end.database;
    const Reply reply = _back_end.calls.together([&] {
        // The id is written in the same transaction as the modules' changes. If it is there
        // already, no module is called, and the empty reply lets the caller drop the match.
        if (is_late && !database.run("INSERT INTO late_ends (match_id) VALUES ($1) ON CONFLICT DO NOTHING", match.id))
            return Reply();
        for (MatchExtra* extra : _back_end.all<MatchExtra>()) {
            const Reply done = _back_end.calls.together([&] {
                extra->ended(match);
                return Reply();
            });
            if (!done.refusal.empty() && !database.is_spoilt())
                log_warning(
                    "MatchEnds: a module failed at the end of match {}; its rewards or statistics are lost.", match.id);
        }
        return Reply();
    });
    return reply.refusal.empty();
}

void MatchEnds::_tell_waiting()
{
    for (; are_waiting(); _waiting.pop_front())
        if (!_tell(_waiting.front(), true))
            return _next_try.set(SECONDS_BETWEEN_TRIES);
    // The ids are deleted only once the reserve is empty: without them, lines that survived until
    // a restart would be reported again. More matches may have begun to wait before this call,
    // hence the second check.
    _back_end.background().when_on_disk([this] {
        if (!are_waiting() && _reserve.clear())
            _back_end.database.run("DELETE FROM late_ends");
    });
}
