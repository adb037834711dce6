/*
 * Records each match that has ended and answers clients' questions about a player's past matches.
 * A match gets one row of its own and one row per seat, while played_results only counts how often
 * each person had which result, so totals outlive the matches. After each match the person's list
 * of latest matches is shortened, and a match whose seats are all unlisted is deleted. The total
 * figures are read from the counts; history, details and the comparison of two players are read
 * from the seats that are left.
 */
#include "server/standings/played_matches.h"
#include "game/shared/goods/economy_config.h"
#include "server/accounts/accounts.h"

// The word is stored in the database and compared with what comes back. finished_count spells it
// out in its SQL, so changing it here alone would split old rows from new ones.
static constexpr char WIN[] = "WIN";

PlayedMatches::PlayedMatches(BackEnd& back_end) : _database(back_end.database)
{
    // The later steps alter tables that the first one creates, so the order matters. Deleting a
    // match takes its seats along. Deleting a user removes that user's counts but only empties
    // user_id in the seats, so the other players keep a complete match.
    _database.lay_out("played_matches",
        {R"(
        CREATE TABLE played_matches (
            number BIGINT PRIMARY KEY,
            id TEXT NOT NULL UNIQUE,
            mode TEXT NOT NULL,
            began_at_ms BIGINT NOT NULL,
            ended_at_ms BIGINT NOT NULL);
        CREATE TABLE played_seats (
            match BIGINT NOT NULL REFERENCES played_matches (number) ON DELETE CASCADE,
            seat BIGINT NOT NULL,
            user_id TEXT REFERENCES users (id) ON DELETE SET NULL,
            is_computer BIGINT NOT NULL,
            is_listed BIGINT NOT NULL,
            place BIGINT NOT NULL,
            result TEXT NOT NULL,
            PRIMARY KEY (match, seat));
        CREATE INDEX played_seats_of_user ON played_seats (user_id, is_listed, match);
        CREATE TABLE played_results (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            mode TEXT NOT NULL,
            result TEXT NOT NULL,
            place BIGINT NOT NULL,
            times BIGINT NOT NULL,
            PRIMARY KEY (user_id, mode, result, place));)",
            "ALTER TABLE played_results ADD COLUMN hardly_played BIGINT NOT NULL DEFAULT 0",
            "ALTER TABLE played_matches ADD COLUMN variant TEXT NOT NULL DEFAULT ''"});
    // The id that comes with the signal isn't needed: _forget_deleted looks for listed seats whose
    // user_id is NULL. That works only if the row in users is already gone when the signal
    // arrives.
    back_end.part<Accounts>().deleted.connect([this](const std::string&) { _forget_deleted(); });
}

// ---------------------------------------------------------------------------------------------------------------------
// Storing

static const char* _result_of(const MatchFacts::Player& player, bool is_draw)
{
    // Having left outweighs the place: somebody who left in place 1 is still stored as ABANDONED
    // or DISCONNECTED, never as a winner.
    if (!player.left_because.empty())
        return player.left_because == "disconnected" ? "DISCONNECTED" : "ABANDONED";
    if (player.place > 1)
        return "LOSS";
    // In a draw only those who share place 1 get here. Places 1, 1 and 3 give DRAW, DRAW and LOSS.
    return is_draw ? "DRAW" : WIN;
}

void PlayedMatches::ended(const MatchFacts& match)
{
    // One more than the greatest number stored, so 1 in an empty table, where MAX gives NULL. A
    // higher number means a later match, which is what the histories sort by and use as their
    // cursor.
    const auto number = _database.first<std::int64_t>("SELECT COALESCE(MAX(number), 0) + 1 FROM played_matches");
    // The match has to be stored before its seats, which refer to its number.
    _database.run("INSERT INTO played_matches (number, id, mode, began_at_ms, ended_at_ms, variant) "
                  "VALUES ($1, $2, $3, $4, $5, $6)",
        number.value_or(0), match.id, match.mode, match.began_at_ms, match.ended_at_ms, match.variant);
    // At most one player can get WIN: as soon as two share place 1, the match is a draw for both.
    const bool is_draw = std::ranges::count(match.players, 1, &MatchFacts::Player::place) > 1;
    for (const auto& player : match.players)
        _note(number.value_or(0), player, match.mode, _result_of(player, is_draw));
}

void PlayedMatches::_note(
    std::int64_t match, const MatchFacts::Player& player, const std::string& mode, const char* result)
{
    // Place 0 marks a player who left, so that the place held at that moment never becomes the
    // best placement in figures_of.
    const int place = player.left_because.empty() ? player.place : 0;
    // NULLIF turns the empty user_id of a computer player into NULL, which the reference to users
    // permits. Such a seat is never listed, so it can't keep a match from being deleted.
    _database.run("INSERT INTO played_seats (match, seat, user_id, is_computer, is_listed, place, result) "
                  "VALUES ($1, $2, NULLIF($3, ''), $4, $5, $6, $7)",
        match, player.seat, player.is_computer ? "" : player.user_id, player.is_computer, !player.is_computer, place,
        result);
    if (player.is_computer)
        return;
    // The first such result inserts a row with times 1 and later ones add to it. Two wins in the
    // same mode, one of them with fewer than least_turns turns, leave times 2 and hardly_played 1.
    _database.run("INSERT INTO played_results (user_id, mode, result, place, times, hardly_played) "
                  "VALUES ($1, $2, $3, $4, 1, $5) ON CONFLICT (user_id, mode, result, place) DO UPDATE SET "
                  "times = played_results.times + 1, "
                  "hardly_played = played_results.hardly_played + excluded.hardly_played",
        player.user_id, mode, result, place, player.turns < MatchPay::shared().least_turns);
    // Has to follow the insertion of the seat, so that the new match counts towards the limit.
    _shorten_history(player.user_id);
}

void PlayedMatches::_shorten_history(const std::string& user_id)
{
    // Skips the 100 latest listed matches and takes the next one, so nothing is found up to 100
    // and the oldest at 101. One is enough, since each call follows the addition of a single seat.
    // Lowering MOST_KEPT would therefore not shorten histories that are already longer.
    const auto oldest = _database.first<std::int64_t>(
        "SELECT match FROM played_seats WHERE user_id = $1 AND is_listed = 1 ORDER BY match DESC LIMIT 1 OFFSET $2",
        user_id, MOST_KEPT);
    if (!oldest)
        return;
    // Unlisting comes first, as otherwise this very seat would keep the match alive in
    // _forget_unless_listed.
    _database.run("UPDATE played_seats SET is_listed = 0 WHERE user_id = $1 AND match = $2", user_id, *oldest);
    _forget_unless_listed(*oldest);
}

/// Seats of deleted players stay in the histories of the others, without a name.
void PlayedMatches::_forget_deleted()
{
    // The matches are collected before the update, which makes them impossible to find by this
    // condition. Seats of computer players have no user_id either, but is_listed = 1 leaves them
    // out.
    const auto matches =
        _database.all<std::int64_t>("SELECT match FROM played_seats WHERE user_id IS NULL AND is_listed = 1");
    _database.run("UPDATE played_seats SET is_listed = 0 WHERE user_id IS NULL AND is_listed = 1");
    for (const std::int64_t match : matches)
        _forget_unless_listed(match);
}

void PlayedMatches::_forget_unless_listed(std::int64_t match)
{
    // One listed seat is enough to keep the match with all its seats, even those that are
    // unlisted. The counts in played_results aren't touched.
    _database.run("DELETE FROM played_matches WHERE number = $1 "
                  "AND NOT EXISTS (SELECT 1 FROM played_seats WHERE match = $1 AND is_listed = 1)",
        match);
}

// ---------------------------------------------------------------------------------------------------------------------
// For clients

namespace {

// Sums up rows of played_results. Draws have no figure of their own: they appear only as the part
// of played that the other three don't explain.
struct Counts {
    int played = 0, wins = 0, losses = 0, abandons = 0;

    void add(const std::string& result, int times)
    {
        played += times;
        wins += result == WIN ? times : 0;
        losses += result == "LOSS" ? times : 0;
        abandons += result == "ABANDONED" || result == "DISCONNECTED" ? times : 0;
    }
    Json as_json() const
    {
        // The rate is a percentage of all matches, including draws and those the player left: 3
        // wins in 8 matches give 37.5. Without matches it is -1, which also avoids a division by
        // zero.
        return {{"gamesPlayed", played}, {"wins", wins}, {"losses", losses}, {"abandons", abandons},
            {"winRate", played > 0 ? 100.0 * wins / played : -1.0}};
    }
};

}

int PlayedMatches::finished_count(const std::string& user_id) const
{
    // Matches that the player left are excluded by their result, short ones by subtracting
    // hardly_played. SUM over no rows is NULL, which COALESCE turns into 0.
    return _database
        .first<int>("SELECT COALESCE(SUM(times - hardly_played), 0) FROM played_results "
                    "WHERE user_id = $1 AND result IN ('WIN', 'LOSS', 'DRAW')",
            user_id)
        .value_or(0);
}

Json PlayedMatches::figures_of(const std::string& user_id) const
{
    Counts all;
    std::map<std::string, Counts> by_mode;
    int best_place = 0;
    // Each row goes into the total and into its mode, so the modes add up to the total. Matches
    // that have long left the history are still included.
    for (const auto& [mode, result, place, times] : _database.all<std::string, std::string, int, int>(
             "SELECT mode, result, place, times FROM played_results WHERE user_id = $1", user_id)) {
        all.add(result, times);
        by_mode[mode].add(result, times);
        // 0 means "none yet" in best_place and "left" in place, so neither may take part in the
        // comparison. Somebody who has left every match keeps a bestPlacement of 0.
        if (place > 0 && (best_place == 0 || place < best_place))
            best_place = place;
    }
    Json figures = all.as_json();
    figures["bestPlacement"] = best_place;
    figures["byMode"] = Json::object();
    for (const auto& [mode, counts] : by_mode)
        figures["byMode"][mode] = counts.as_json();
    return figures;
}

std::vector<PlayedMatches::Seat> PlayedMatches::_seats_of(std::int64_t match) const
{
    std::vector<Seat> seats;
    // The LEFT JOIN keeps seats without a user. A plain join would drop computer players and
    // deleted accounts, and playerCount would be too small.
    for (auto& [user_id, name, seat, place, result, is_computer] :
        _database.all<std::string, std::string, int, int, std::string, bool>(
            "SELECT s.user_id, u.display_name, s.seat, s.place, s.result, s.is_computer FROM played_seats s "
            "LEFT JOIN users u ON u.id = s.user_id WHERE s.match = $1 ORDER BY s.seat",
            match))
        seats.push_back({std::move(user_id), std::move(name), seat, place, std::move(result), is_computer});
    return seats;
}

Json PlayedMatches::history_of(const std::string& user_id, int limit, const std::string& cursor) const
{
    // The cursor is the number of the last match on the previous page, and an empty one starts
    // with the latest match. Text that isn't a number becomes 0 and gives an empty page, as
    // numbers start at 1.
    const std::int64_t before = cursor.empty() ? std::numeric_limits<std::int64_t>::max() : std::atoll(cursor.c_str());
    Json entries = Json::array();
    std::int64_t last = 0;
    // Asks for one match more than the page holds, to learn whether another page exists. With a
    // limit of 20, the arrival of a 21st row ends the loop and the 20th match becomes the cursor.
    for (const auto& [number, id, mode, began_at_ms, ended_at_ms] :
        _database.all<std::int64_t, std::string, std::string, std::int64_t, std::int64_t>(
            "SELECT m.number, m.id, m.mode, m.began_at_ms, m.ended_at_ms FROM played_seats s "
            "JOIN played_matches m ON m.number = s.match "
            "WHERE s.user_id = $1 AND s.is_listed = 1 AND s.match < $2 ORDER BY s.match DESC LIMIT $3",
            user_id, before, limit + 1)) {
        if (int(entries.size()) == limit) // there are older ones
            return {{"entries", std::move(entries)}, {"cursor", std::to_string(last)}};
        const std::vector<Seat> seats = _seats_of(number);
        // The winner stays empty after a draw. result and placement are added below from the
        // player's own seat, which exists because the query went through it.
        Json entry{{"matchId", id}, {"gameMode", mode}, {"endedAtMs", ended_at_ms},
            {"durationMs", ended_at_ms - began_at_ms}, {"winnerId", ""}, {"winnerName", ""},
            {"opponentNames", Json::array()}, {"playerCount", seats.size()}};
        for (const Seat& seat : seats) {
            if (seat.user_id == user_id) {
                entry["result"] = seat.result;
                entry["placement"] = seat.place;
            } else
                entry["opponentNames"].push_back(seat.name);
            if (seat.result == WIN) {
                entry["winnerId"] = seat.user_id;
                entry["winnerName"] = seat.name;
            }
        }
        entries.push_back(std::move(entry));
        last = number;
    }
    // An empty cursor tells the client that this was the last page.
    return {{"entries", std::move(entries)}, {"cursor", ""}};
}

std::optional<Json> PlayedMatches::details(const std::string& user_id, const std::string& match_id) const
{
    const auto match = _database.first<std::int64_t, std::string, std::string, std::int64_t, std::int64_t>(
        "SELECT number, mode, variant, began_at_ms, ended_at_ms FROM played_matches WHERE id = $1", match_id);
    if (!match)
        return {};
    const auto& [number, mode, variant, began_at_ms, ended_at_ms] = *match;
    const std::vector<Seat> seats = _seats_of(number);
    // What counts is a seat in the match, not whether it is still listed. A player can thus open a
    // match that has left their own history while it remains in somebody else's.
    if (std::ranges::find(seats, user_id, &Seat::user_id) == seats.end())
        return {};
    Json players = Json::array();
    std::string winner_id;
    for (const Seat& seat : seats) {
        players.push_back({{"userId", seat.user_id}, {"displayName", seat.name}, {"isComputer", seat.is_computer},
            {"seat", seat.seat}, {"placement", seat.place}, {"result", seat.result}});
        if (seat.result == WIN)
            winner_id = seat.user_id;
    }
    return Json{{"matchId", match_id}, {"gameMode", mode}, {"freestyle", variant}, {"startedAtMs", began_at_ms},
        {"endedAtMs", ended_at_ms}, {"durationMs", ended_at_ms - began_at_ms}, {"winnerId", winner_id},
        {"players", std::move(players)}};
}

Json PlayedMatches::head_to_head(const std::string& user_id, const std::string& other_id) const
{
    int together = 0, own_wins = 0, other_wins = 0;
    std::int64_t last_at_ms = 0;
    // Only the player's own seat has to be listed. The match counts even if it has already dropped
    // out of the other player's history.
    for (const auto& [own_result, other_result, ended_at_ms] : _database.all<std::string, std::string, std::int64_t>(
             "SELECT own.result, other.result, m.ended_at_ms FROM played_seats own "
             "JOIN played_seats other ON other.match = own.match AND other.user_id = $2 "
             "JOIN played_matches m ON m.number = own.match WHERE own.user_id = $1 AND own.is_listed = 1",
             user_id, other_id)) {
        together++;
        own_wins += own_result == WIN;
        other_wins += other_result == WIN;
        last_at_ms = std::max(last_at_ms, ended_at_ms);
    }
    const int played =
        _database.first<int>("SELECT SUM(times) FROM played_results WHERE user_id = $1", user_id).value_or(0);
    // truncated compares the count of all matches with the size of the history: from 101 matches
    // on, some are missing from the figures above.
    return {{"otherUserId", other_id}, {"gamesTogether", together}, {"myWins", own_wins}, {"theirWins", other_wins},
        {"lastPlayedAtMs", last_at_ms}, {"truncated", played > MOST_KEPT}};
}
