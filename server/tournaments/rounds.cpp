/*
 * Pairs players round by round and works out results from the tables tournament_seats and
 * tournament_members. begin() writes a seat for each player in the round that tournament.round
 * names, so that number must be set before the call. decide() gives a seat its outcome and counts
 * the points, and close() sends the seats still open through it. Who is in, who has met and the
 * standings are not kept in memory but derived anew from seats, members and scores, so they follow
 * when somebody leaves.
 */
#include "server/tournaments/rounds.h"
#include "server/accounts/block_list.h"
#include "server/economy/economy.h"
#include "server/tournaments/pairing.h"

Rounds::Rounds(BackEnd& back_end)
    : _back_end(back_end),
      _database(back_end.database),
      _scores(back_end.part<EventScores>())
{
}

int Rounds::count_for(int players)
{
    // Finds the smallest number of rounds whose power of two reaches the players: 5 and 8 both
    // give 3, while 1 and 0 give 0.
    int rounds = 0;
    while (1 << rounds < players)
        rounds++;
    return rounds;
}

// ---------------------------------------------------------------------------------------------------------------------
// Pairing

std::vector<Rounds::Played> Rounds::_all_played(const Tournament& tournament) const
{
    auto rows = _database.all<int, std::string, std::string, std::string>(
        "SELECT round, user_id, COALESCE(opponent_id, ''), outcome FROM tournament_seats "
        "WHERE tournament_id = $1 ORDER BY round, user_id",
        tournament.id);
    std::vector<Played> all;
    all.reserve(rows.size());
    // The time of presence isn't read here, so came_at_ms is 0 in each Played. Rows are sorted by
    // round, so later defeats come after earlier ones.
    for (auto& [round, user_id, opponent_id, outcome] : rows)
        all.push_back({{std::move(user_id), std::move(opponent_id), 0, std::move(outcome)}, round});
    return all;
}

std::vector<std::string> Rounds::_members_by_lot(const Tournament& tournament) const
{
    // The user_id settles equal lots, so the order is the same at each call. Pairing and ties in
    // the standings build on it.
    return _database.all<std::string>("SELECT user_id FROM tournament_members WHERE tournament_id = $1 "
                                      "AND is_present = 1 AND has_left = 0 ORDER BY lot, user_id",
        tournament.id);
}

int Rounds::player_count(const Tournament& tournament) const
{
    const bool is_swiss = tournament.format == Tournament::SWISS; // nobody is ever out
    // For a Swiss tournament _players_in() would give the same number, but would read all points
    // to sort the players first.
    return int((is_swiss ? _members_by_lot(tournament) : _players_in(tournament, _all_played(tournament))).size());
}

/// Returns those who are still in, in the order in which they should meet.
std::vector<std::string> Rounds::_players_in(const Tournament& tournament, const std::vector<Played>& played) const
{
    // Sorting by points puts players with similar results next to each other, which is the order
    // in which pair_up() lets them meet.
    if (tournament.format == Tournament::SWISS)
        return _by_points(tournament, played);
    // A single LOSS or ABSENT in any round puts a player out. WIN, BYE and undecided seats don't.
    std::set<std::string> out;
    for (const Played& seat : played)
        if (seat.outcome == LOSS || seat.outcome == ABSENT)
            out.insert(seat.user_id);
    auto players = _members_by_lot(tournament);
    std::erase_if(players, [&](const std::string& user_id) { return out.contains(user_id); });
    return players;
}

void Rounds::begin(const Tournament& tournament)
{
    const auto played = _all_played(tournament);
    const auto players = _players_in(tournament, played);
    // pair_up() knows players only by index, so this maps each user_id to its index in players.
    // The size is taken before the insertion, so the first gets 0.
    std::unordered_map<std::string, int> places;
    for (const std::string& user_id : players)
        places.emplace(user_id, int(places.size()));
    // Each match has two seats, one from each side, so both (one, other) and (other, one) get in,
    // and the lookup below needs only one direction.
    std::set<std::pair<int, int>> met;
    std::vector<int> times_without(players.size());
    for (const Played& seat : played) {
        const auto player = places.find(seat.user_id), opponent = places.find(seat.opponent_id);
        // Opponents who are out or have left have no index and can't be met again, so they are
        // skipped. So is the empty opponent of a BYE.
        if (player != places.end() && opponent != places.end())
            met.emplace(player->second, opponent->second);
        if (player != places.end())
            times_without[std::size_t(player->second)] += seat.outcome == BYE;
    }
    // Without a block list only former opponents are kept apart.
    const auto* blocks = _back_end.find<BlockList>();
    const auto opponents = pair_up(times_without, [&](int one, int other) {
        return met.contains({one, other})
            || (blocks && blocks->is_blocked(players[std::size_t(one)], players[std::size_t(other)]));
    });
    // Both players of a match get a row that names the other. NULLIF stores a missing opponent as
    // NULL, which is read back as "".
    for (std::size_t i = 0; i < players.size(); i++) {
        const bool is_alone = opponents[i] < 0;
        _database.run("INSERT INTO tournament_seats (tournament_id, round, user_id, opponent_id) "
                      "VALUES ($1, $2, $3, NULLIF($4, ''))",
            tournament.id, tournament.round, players[i], is_alone ? "" : players[std::size_t(opponents[i])]);
        // Must follow the INSERT, as decide() updates that row. Deciding it at once keeps
        // is_decided() from waiting for a match that won't take place.
        if (is_alone)
            decide(tournament, players[i], BYE);
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Results

std::optional<Rounds::Seat> Rounds::seat_of(const Tournament& tournament, const std::string& user_id) const
{
    const auto found = _database.first<std::string, std::int64_t, std::string>(
        "SELECT COALESCE(opponent_id, ''), came_at_ms, outcome FROM tournament_seats "
        "WHERE tournament_id = $1 AND round = $2 AND user_id = $3",
        tournament.id, tournament.round, user_id);
    if (!found)
        return {};
    const auto& [opponent_id, came_at_ms, outcome] = *found;
    return Seat{user_id, opponent_id, came_at_ms, outcome};
}

void Rounds::note_presence(const Tournament& tournament, const std::string& user_id)
{
    // Each visit overwrites the one before, so close() compares the last visits.
    _database.run("UPDATE tournament_seats SET came_at_ms = $1 "
                  "WHERE tournament_id = $2 AND round = $3 AND user_id = $4",
        _back_end.clock.unix_milliseconds(), tournament.id, tournament.round, user_id);
}

/// A player who passes or wins without a match gets the same points as for a match.
void Rounds::decide(const Tournament& tournament, const std::string& user_id, const char* outcome)
{
    // Only a seat without an outcome is changed. The first outcome therefore stays, and its points
    // are counted once even if this is called again. ABSENT is written too, but the method ends
    // before the points.
    if (!_database.run("UPDATE tournament_seats SET outcome = $1 "
                       "WHERE tournament_id = $2 AND round = $3 AND user_id = $4 AND outcome = ''",
            outcome, tournament.id, tournament.round, user_id)
        || outcome == std::string_view(ABSENT))
        return;
    constexpr int ALL_TURNS = 1000;
    // A BYE takes first place, as a WIN does.
    const int place = outcome == std::string_view(LOSS) ? 2 : 1;
    // The match is dated to the start of the tournament, in milliseconds, whenever it is decided.
    // That is within the time span that scoring() gives.
    MatchFacts match{.event_id = tournament.id, .began_at_ms = tournament.starts_at * 1000};
    match.players.push_back({.user_id = user_id, .place = place, .turns = ALL_TURNS});
    _scores.count(tournament.scoring(), match, user_id);
    _back_end.part<Economy>().tell(user_id); // the player's points are part of this
}

bool Rounds::is_decided(const Tournament& tournament) const
{
    // A round without seats counts as decided, since no open one is found.
    return !_database.first<int>(
        "SELECT 1 FROM tournament_seats WHERE tournament_id = $1 AND round = $2 AND outcome = '' LIMIT 1",
        tournament.id, tournament.round);
}

int Rounds::decided_count(const Tournament& tournament) const
{
    return _database
        .first<int>("SELECT COUNT(*) FROM tournament_seats WHERE tournament_id = $1 AND round = $2 AND outcome <> ''",
            tournament.id, tournament.round)
        .value_or(0);
}

std::vector<std::string> Rounds::close(const Tournament& tournament)
{
    std::vector<std::string> winners;
    // Holds only members who came and haven't left. Anyone else reads as 0 below, so a player who
    // came and then left is treated as absent.
    std::map<std::string, std::int64_t> came_at;
    for (const auto& [user_id, came_at_ms] : _database.all<std::string, std::int64_t>(
             "SELECT s.user_id, s.came_at_ms FROM tournament_seats s, tournament_members m "
             "WHERE s.tournament_id = $1 AND s.round = $2 AND m.tournament_id = $1 AND m.user_id = s.user_id "
             "AND m.has_left = 0 AND s.came_at_ms > 0",
             tournament.id, tournament.round))
        came_at[user_id] = came_at_ms;
    for (const auto& [user_id, opponent_id] :
        _database.all<std::string, std::string>("SELECT user_id, COALESCE(opponent_id, '') FROM tournament_seats "
                                                "WHERE tournament_id = $1 AND round = $2 AND outcome = ''",
            tournament.id, tournament.round)) {
        const bool has_come = came_at[user_id] > 0,
                   has_nobody = opponent_id.empty(); // the opponent's account is deleted
        // Both seats compare the same two pairs, so they can't both win. If A came at 5000 and B
        // at 7000, B wins and A has a LOSS; if only A came, A wins and B is ABSENT; if neither
        // came, both are ABSENT. At equal times the greater user_id wins.
        const bool has_won = has_nobody
            || (has_come && std::pair(came_at[user_id], user_id) > std::pair(came_at[opponent_id], opponent_id));
        decide(tournament, user_id, has_won ? WIN : has_come ? LOSS : ABSENT);
        // Somebody whose opponent's account is gone wins even without having come, but is listed
        // only if they did.
        if (has_won && has_come)
            winners.push_back(user_id);
    }
    return winners;
}

// ---------------------------------------------------------------------------------------------------------------------
// Standings

bool Rounds::is_out(const Tournament& tournament, const std::string& user_id) const
{
    return tournament.format == Tournament::ELIMINATION
        && _database.first<int>("SELECT 1 FROM tournament_seats WHERE tournament_id = $1 AND user_id = $2 "
                                "AND outcome IN ($3, $4)",
            tournament.id, user_id, LOSS, ABSENT);
}

std::unordered_map<std::string, int> Rounds::_points_in(const Tournament& tournament) const
{
    std::unordered_map<std::string, int> points;
    // Players without a score aren't in the map, and the callers' lookups then give 0.
    for (const auto& score : _scores.best_of(tournament.id, tournament.max_players))
        points[score.user_id] = score.points;
    return points;
}

/// Lowest key first. Players with the same key stay in their order.
template <class Key> static std::vector<std::string> _ordered(const std::vector<std::string>& players, Key key)
{
    // The index beside each key makes all entries different, so the sort, which isn't stable by
    // itself, keeps the order of equal keys. It also leads back to the player.
    std::vector<std::pair<std::invoke_result_t<Key, std::string>, std::size_t>> order;
    for (const std::string& user_id : players)
        order.emplace_back(key(user_id), order.size());
    std::ranges::sort(order);
    std::vector<std::string> ordered;
    for (const auto& [value, place] : order)
        ordered.push_back(players[place]);
    return ordered;
}

/// Among equal points, those come first who have met stronger opponents.
std::vector<std::string> Rounds::_by_points(const Tournament& tournament, const std::vector<Played>& played) const
{
    auto points = _points_in(tournament);
    std::unordered_map<std::string, int> points_of_opponents;
    // A BYE adds the points of "", which are 0. If two players have 6 points and their opponents 7
    // and 5 in total, the keys (-6, -7) and (-6, -5) put the first one ahead.
    for (const Played& seat : played)
        points_of_opponents[seat.user_id] += points[seat.opponent_id];
    return _ordered(_members_by_lot(tournament),
        [&](const std::string& user_id) { return std::pair(-points[user_id], -points_of_opponents[user_id]); });
}

/// Players who were eliminated in the same round are in the order of those who have beaten them.
std::vector<std::string> Rounds::_by_last_round(const Tournament& tournament, const std::vector<Played>& played) const
{
    std::map<std::string, Played> defeats;
    for (const Played& seat : played)
        if (seat.outcome == LOSS || seat.outcome == ABSENT)
            defeats[seat.user_id] = seat;
    auto points = _points_in(tournament);
    // The list starts with those still in, by points, and grows downwards from there.
    std::vector<std::string> order =
        _ordered(_players_in(tournament, played), [&](const std::string& user_id) { return -points[user_id]; });
    // The entry for "" sends players whose opponent was deleted behind the others of their round.
    // As it takes up one slot, the first real place is 1.
    std::map<std::string, int> places{{"", INT_MAX}};
    const auto members = _members_by_lot(tournament);
    // Goes backwards, because whoever won in a round went out later or not at all and so has a
    // place already. If A beats C and B beats D, then A beats B, round 2 adds B behind A, and
    // round 1 adds C before D, as A is placed before B.
    for (int round = tournament.round; round > 0; round--) {
        for (const std::string& user_id : order)
            places.emplace(user_id, int(places.size()));
        std::vector<std::string> out;
        std::ranges::copy_if(members, std::back_inserter(out), [&](const std::string& user_id) {
            const auto defeat = defeats.find(user_id);
            return defeat != defeats.end() && defeat->second.round == round;
        });
        std::ranges::move(_ordered(out,
                              [&](const std::string& user_id) {
                                  const Played& defeat = defeats[user_id];
                                  const auto winner = places.find(defeat.opponent_id);
                                  // False sorts before true, so those who lost come before those
                                  // who were absent in the same round. A winner who is no longer a
                                  // member has no place and counts as the last.
                                  return std::pair(
                                      defeat.outcome == ABSENT, winner == places.end() ? INT_MAX : winner->second);
                              }),
            std::back_inserter(order));
    }
    return order;
}

std::vector<std::string> Rounds::standings(const Tournament& tournament) const
{
    const auto played = _all_played(tournament);
    return tournament.format == Tournament::SWISS ? _by_points(tournament, played) : _by_last_round(tournament, played);
}
