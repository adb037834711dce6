/*
 * Keeps one row per player and event in the database and adds each counted match to it, so totals
 * need no list of matches. `count()` asks `_why_not()` first and only writes if that gives no
 * reason. The order in `best_of()` and the comparisons in `rank_of()` have to agree, or a player's
 * own rank would contradict the list.
 */
#include "server/events/event_scores.h"
#include "game/shared/goods/economy_config.h"
#include "game/shared/goods/event_plan.h"
#include "server/base/back_end.h"
#include "server/economy/winnings.h"

EventScores::EventScores(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // `ON CONFLICT` in `count()` relies on the primary key. `event_ranking` has its columns in the
    // order of `best_of()`, so the best rows can be read without sorting them all.
    _database.lay_out("event scores", {R"(
        CREATE TABLE event_scores (
            event_id TEXT NOT NULL,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            points BIGINT NOT NULL,
            wins BIGINT NOT NULL,
            played BIGINT NOT NULL,
            day BIGINT NOT NULL,
            played_that_day BIGINT NOT NULL,
            reached_at BIGINT NOT NULL,
            PRIMARY KEY (event_id, user_id));
        CREATE INDEX event_ranking ON event_scores (event_id, points DESC, wins DESC, reached_at, user_id);
        CREATE INDEX scores_of_player ON event_scores (user_id, reached_at);)"});
}

// The first reason that applies is returned. The daily limit comes last, as it is the only one
// that needs the database.
std::string EventScores::_why_not(const EventScoring& event, const MatchFacts& match, const std::string& user_id) const
{
    const auto player = std::ranges::find(match.players, user_id, &MatchFacts::Player::user_id);
    const std::int64_t began_at = match.began_at_ms / 1000;
    if (player == match.players.end() || !player->left_because.empty())
        return "left";
    // Both ends belong to the event: with `ends_at` 1000, a match that began at 1000.9 seconds
    // still counts, because the milliseconds are cut off.
    if (began_at < event.starts_at || began_at > event.ends_at)
        return "not_running";
    // People who left the match still count here, as they stay in its list of players.
    if (std::ranges::count(match.players, false, &MatchFacts::Player::is_computer) < event.people)
        return std::string(SKIPPED_TOO_FEW_HUMANS);
    if (player->turns < MatchPay::shared().least_turns)
        return std::string(SKIPPED_HARDLY_PLAYED);
    // `played_that_day` isn't reset when a new day begins, so it is only read if `day` is today.
    // With a limit of 3, the fourth match of the day finds 3 and is refused.
    const int today = _database
                          .first<int>("SELECT played_that_day FROM event_scores WHERE event_id = $1 AND user_id = $2 "
                                      "AND day = $3",
                              event.id, user_id, payment_day(_back_end))
                          .value_or(0);
    return event.counted_a_day > 0 && today >= event.counted_a_day ? std::string(SKIPPED_DAILY_CAP) : "";
}

std::string EventScores::count(const EventScoring& event, const MatchFacts& match, const std::string& user_id)
{
    if (std::string reason = _why_not(event, match, user_id); !reason.empty())
        return reason;
    // `_why_not()` has found the player already, so the result of the search can be dereferenced.
    const bool has_won = std::ranges::find(match.players, user_id, &MatchFacts::Player::user_id)->place == 1;
    // One statement creates or updates the row. A daily counter of 2 becomes 3 on the same day and
    // 1 on another. `reached_at` moves with each counted match, even one that gives 0 points.
    _database.run("INSERT INTO event_scores (event_id, user_id, points, wins, played, day, played_that_day, "
                  "reached_at) VALUES ($1, $2, $3, $4, 1, $5, 1, $6) "
                  "ON CONFLICT (event_id, user_id) DO UPDATE SET points = event_scores.points + excluded.points, "
                  "wins = event_scores.wins + excluded.wins, played = event_scores.played + 1, "
                  "played_that_day = CASE WHEN event_scores.day = excluded.day "
                  "THEN event_scores.played_that_day + 1 ELSE 1 END, "
                  "day = excluded.day, reached_at = excluded.reached_at",
        event.id, user_id, has_won ? event.win : event.played, has_won, payment_day(_back_end),
        _back_end.clock.unix_seconds());
    return "";
}

EventScores::Score EventScores::score_of(const std::string& user_id, const std::string& event_id) const
{
    const auto found = _database.first<int, int, int>(
        "SELECT points, wins, played FROM event_scores WHERE event_id = $1 AND user_id = $2", event_id, user_id);
    const auto [points, wins, played] = found.value_or(std::tuple(0, 0, 0));
    return {user_id, points, wins, played};
}

std::vector<EventScores::Score> EventScores::best_of(const std::string& event_id, int most) const
{
    std::vector<Score> best;
    for (const auto& [user_id, points, wins, played] : _database.all<std::string, int, int, int>(
             "SELECT user_id, points, wins, played FROM event_scores WHERE event_id = $1 "
             "ORDER BY points DESC, wins DESC, reached_at, user_id LIMIT $2",
             event_id, most))
        best.push_back({user_id, points, wins, played});
    return best;
}

/// As rankings are long, each count only goes through its part of their index.
int EventScores::rank_of(const std::string& user_id, const std::string& event_id) const
{
    // Adds up those with more points, those with equal points and more wins, and those ahead by
    // time or id. With 2, 1 and 0 of them, the rank is 4. The ids settle what is left, so no two
    // players share a rank.
    return _database
        .first<int>("SELECT 1 + (SELECT COUNT(*) FROM event_scores o WHERE o.event_id = $1 AND o.points > me.points) "
                    "+ (SELECT COUNT(*) FROM event_scores o WHERE o.event_id = $1 AND o.points = me.points "
                    "AND o.wins > me.wins) "
                    "+ (SELECT COUNT(*) FROM event_scores o WHERE o.event_id = $1 AND o.points = me.points "
                    "AND o.wins = me.wins AND (o.reached_at < me.reached_at "
                    "OR (o.reached_at = me.reached_at AND o.user_id < me.user_id))) "
                    "FROM event_scores me WHERE me.event_id = $1 AND me.user_id = $2",
            event_id, user_id)
        .value_or(0);
}

int EventScores::participants_of(const std::string& event_id) const
{
    return _database.first<int>("SELECT COUNT(*) FROM event_scores WHERE event_id = $1", event_id).value_or(0);
}

std::vector<std::pair<std::string, EventScores::Score>> EventScores::scores_of(
    const std::string& user_id, std::int64_t since) const
{
    std::vector<std::pair<std::string, Score>> scores;
    // `reached_at` is the time of the latest counted match, so an event comes with its whole score
    // even if most of it was won before `since`.
    for (const auto& [event_id, points, wins, played] : _database.all<std::string, int, int, int>(
             "SELECT event_id, points, wins, played FROM event_scores WHERE user_id = $1 AND reached_at >= $2 "
             "ORDER BY reached_at",
             user_id, since))
        scores.push_back({event_id, {user_id, points, wins, played}});
    return scores;
}
