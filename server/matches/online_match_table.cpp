/*
 * Gives the running play access to the players: their seats, messages to them, their removal and
 * the end of the match. Players are addressed by seat or user id, and a call for somebody who
 * isn't in the match does nothing. finish() reads the ranking from _play, so the play must have
 * settled it before it calls.
 */
#include "server/live/live_figures.h"
#include "server/matches/match_ends.h"
#include "server/matches/online_match.h"

// The functions that the game itself uses.

Seats OnlineMatch::seats() const
{
    Seats seats;
    for (const Player& player : _players)
        seats.add(player.seat);
    return seats;
}

bool OnlineMatch::is_computer(int seat) const
{
    return std::ranges::any_of(
        _players, [&](const Player& player) { return player.seat == seat && player.is_computer; });
}

void OnlineMatch::tell(int seat, MatchOp op, const Json& data)
{
    if (const auto player = _player_at(seat); player != _players.end())
        _tell(player->line, op, data);
}

void OnlineMatch::tell(const std::string& user_id, MatchOp op, const Json& data)
{
    if (const auto player = _player_named(user_id); player != _players.end())
        _tell(player->line, op, data);
}

void OnlineMatch::tell_each(MatchOp op, const std::function<Json(int viewer_seat)>& seen_by)
{
    // The view is made for each player separately, as it may differ by seat. It isn't made at all
    // for players without a line.
    for (const Player& player : _players)
        if (player.line)
            _tell(player.line, op, seen_by(player.seat));
    if (_watchers.empty())
        return;
    // All watchers get the same view, made once for WATCHER instead of a seat.
    const Json view = seen_by(WATCHER);
    for (const Weak<Line>& watcher : _watchers)
        _tell(watcher, op, view);
}

void OnlineMatch::reject(int seat, MatchOp op, std::string_view reason, const Json& more)
{
    if (const auto player = _player_at(seat); player != _players.end())
        _reject(*player, op, reason, more);
}

void OnlineMatch::remove(int seat, const char* reason)
{
    if (const auto player = _player_at(seat); player != _players.end())
        _remove(player, reason);
}

void OnlineMatch::finish()
{
    // This is set first, as _ring() relies on it: when the alarm set below rings, it gives the
    // match up.
    _is_over = true;
    // The result is handed over while _players and _left still show who took part.
    _back_end.part<MatchEnds>().take(_result());
    const Seats ranking = _play->ranking();
    Json seats = Json::array();
    for (const int seat : ranking)
        seats.push_back(seat);
    _tell_all(MatchOp::GAME_OVER, {{"ranking", std::move(seats)}});
    _alarm.set(KEPT_AFTER_END);
    auto& figures = _back_end.part<LiveFigures>();
    for (const Player& player : _players)
        figures.end_match(player.profile.id, id);
    // The winner may have left already, so a ranked seat doesn't guarantee a player.
    const auto winner = ranking.empty() ? _players.end() : _player_at(ranking[0]);
    // Victories of people are announced unless SpectatorRules exist and object. Computer players
    // are never announced.
    auto* rules = _back_end.find<SpectatorRules>();
    if (winner != _players.end() && !winner->is_computer
        && (!rules || rules->announces_victories_of(winner->profile.id)))
        figures.note_winner(_back_end, winner->profile.id, std::string(mode()), plan.event_id);
    // Listeners hear of the end last, when the result, the messages and the figures are done.
    finished.emit();
}
