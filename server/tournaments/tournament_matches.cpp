/*
 * Decides who may sit at a tournament's table, and turns the ends of matches into outcomes of a
 * round. Full lobbies and matches that begin are noted in `_matches`, and a round that is due
 * waits while its tournament has an entry there. When a match ends, it is taken out and both seats
 * are decided through `_rounds`. Whatever may end the waiting sets `_next_step` to 0, so that the
 * tournament goes on at once.
 */
#include "server/matches/matches.h"
#include "server/tournaments/tournaments.h"

// Matches that are played for a tournament. In an arena, players meet whoever is there; in rounds, they wait for their
// opponent.

std::vector<std::string> Tournaments::party_for(const std::string& event_id, const std::string& user_id)
{
    const auto tournament = find(event_id);
    const auto seat = tournament && tournament->has_rounds() ? _rounds.seat_of(*tournament, user_id) : std::nullopt;
    if (!seat || seat->opponent_id.empty())
        return {};
    // Both opponents get the same list in the same order, whoever asks: "a" and "b" each receive
    // {"a", "b"}.
    return {std::min(user_id, seat->opponent_id), std::max(user_id, seat->opponent_id)};
}

// An empty answer means that the player may join, also when the match belongs to no tournament.
std::string Tournaments::why_not(const MatchFacts& match, const std::string& user_id)
{
    const auto tournament = match.event_id.empty() ? std::nullopt : find(match.event_id);
    if (!tournament)
        return "";
    const auto player = member(*tournament, user_id);
    if (!player)
        return "event_not_member";
    if (tournament->is_over() || match.size != tournament->party_size)
        return "event_unavailable";
    if (tournament->has_rounds())
        return _why_not_in_round(*tournament, match, *player);
    return tournament->state == Tournament::RUNNING && _now() <= tournament->ends_at ? "" : "event_unavailable";
}

std::string Tournaments::_why_not_in_round(
    const Tournament& tournament, const MatchFacts& match, const Member& player) const
{
    if (tournament.state == Tournament::OPEN)
        return "bracket_not_started";
    if (!player.is_present)
        return "bracket_not_checked_in";
    if (_rounds.is_out(tournament, player.user_id))
        return "bracket_eliminated";
    const auto seat = _rounds.seat_of(tournament, player.user_id);
    // A bye is told apart before the next check, which would otherwise answer that the player has
    // to wait because the outcome is known.
    if (seat && (seat->outcome == Rounds::BYE || seat->opponent_id.empty()))
        return "bracket_bye";
    if (!seat || !seat->outcome.empty())
        return "bracket_wait_next";
    const auto is_stranger = [&](const MatchFacts::Player& other) {
        return other.user_id != player.user_id && other.user_id != seat->opponent_id;
    };
    // An empty table or one with just the opponent is fine; a single third player is enough to
    // refuse.
    return std::ranges::any_of(match.players, is_stranger) ? "not_your_match" : "";
}

/// From the moment at which both players are there, their round waits for them.
void Tournaments::describe_lobby(const MatchFacts& match, Json&)
{
    const auto tournament = match.event_id.empty() ? std::nullopt : find(match.event_id);
    if (!tournament || !tournament->has_rounds())
        return;
    // If a player leaves the full table again, the match no longer holds up the round.
    if (int(match.players.size()) == match.size)
        _matches[tournament->id].insert(match.id);
    else
        _forget_match(match);
    for (const auto& player : match.players) {
        // The presence has to be noted first, as `_end_vain_wait` ignores players whose
        // `came_at_ms` is still 0.
        _rounds.note_presence(*tournament, player.user_id);
        _end_vain_wait(*tournament, player.user_id);
    }
}

bool Tournaments::_is_playing(const Tournament& tournament, const std::string& user_id) const
{
    const auto matches = _matches.find(tournament.id);
    return matches != _matches.end() && std::ranges::any_of(matches->second, [&](const std::string& match_id) {
        // A match that is no longer found doesn't count as being played.
        const OnlineMatch* match = _back_end.part<Matches>().find(match_id);
        return match && match->has_player(user_id);
    });
}

/// Nobody has to wait a whole round for an opponent who has left the tournament. If both are at their table already,
/// the match decides.
void Tournaments::_end_vain_wait(Tournament tournament, const std::string& user_id)
{
    const auto seat = _rounds.seat_of(tournament, user_id);
    if (!seat || seat->came_at_ms == 0 || !seat->outcome.empty() || member(tournament, seat->opponent_id))
        return;
    const auto opponent = _rounds.seat_of(tournament, seat->opponent_id);
    if (!opponent || _is_playing(tournament, user_id))
        return;
    // Both seats get an outcome; with one of them left open, the pair would still look undecided.
    _rounds.decide(tournament, opponent->user_id, Rounds::ABSENT);
    _rounds.decide(tournament, user_id, Rounds::WIN);
    _tell(tournament, user_id, HAS_WAITED);
    _end_if_decided(tournament);
}

/// Ends the last round once it is decided, as there is no next one for which players could wait.
void Tournaments::_end_if_decided(Tournament& tournament)
{
    if (!_is_complete(tournament))
        return;
    // `_go_on` only takes tournaments whose `next_at` has come, so waking the timer alone wouldn't
    // be enough.
    tournament.next_at = std::min(tournament.next_at, _now());
    _store(tournament);
    _next_step.set(0);
}

void Tournaments::begins(const MatchFacts& match)
{
    // The match may be there already from its full lobby; the set keeps it once.
    if (!match.event_id.empty() && find(match.event_id))
        _matches[match.event_id].insert(match.id);
}

void Tournaments::_forget_match(const MatchFacts& match)
{
    const auto matches = _matches.find(match.event_id);
    if (matches == _matches.end())
        return;
    matches->second.erase(match.id);
    // An empty set must go as well, because `_go_on` only asks whether the tournament has an
    // entry.
    if (matches->second.empty()) {
        _matches.erase(matches);
        _next_step.set(0); // the round may only have waited for this match
    }
}

void Tournaments::ended(const MatchFacts& match)
{
    if (match.event_id.empty())
        return;
    // This comes before the checks of the state, so that matches of arenas and of tournaments
    // called off are forgotten too.
    _forget_match(match);
    auto tournament = find(match.event_id);
    if (!tournament || tournament->state != Tournament::RUNNING || !tournament->has_rounds())
        return;
    const auto is_there = [&](const std::string& user_id) {
        return user_id.empty() || std::ranges::count(match.players, user_id, &MatchFacts::Player::user_id) > 0;
    };
    for (const auto& player : match.players) {
        const auto seat = _rounds.seat_of(*tournament, player.user_id);
        if (!seat || !is_there(seat->opponent_id))
            continue; // the match was begun in a former round
        // The first player in the list is the winner. The addresses are compared, so the loop has
        // to go over references and not copies.
        const bool has_won = &player == &match.players.front();
        _rounds.decide(*tournament, player.user_id,
            has_won                           ? Rounds::WIN
                : player.left_because.empty() ? Rounds::LOSS
                                              : Rounds::ABSENT);
    }
    _end_if_decided(*tournament);
}
