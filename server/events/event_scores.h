#pragma once
#include "server/matches/match_extra.h"

class BackEnd;
class Database;

/// What counts for an event: the calendar's, and those that players organise.
struct EventScoring {
    std::string id;
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds; a match that began by then still counts
    int win = 3, played = 1;
    int counted_a_day = 3; ///< matches; days are those of UTC. 0 for all
    int people = 2; ///< at the table, at least
};

/// Who has reached how much in which event.
class EventScores {
public:
    explicit EventScores(BackEnd& back_end);

    // Why a match did not count, as games know it
    static constexpr std::string_view TOO_FEW_HUMANS = "too_few_humans", DAILY_CAP = "daily_cap";

    struct Score {
        std::string user_id;
        int points = 0, wins = 0, played = 0;
    };
    /// Counts a match that is over, once for each of its players. Why it counted for nothing, in one word as games know
    /// it; "" when it counted.
    std::string count(const EventScoring& event, const MatchFacts& match, const std::string& user_id);
    /// All 0 without any match.
    Score score_of(const std::string& user_id, const std::string& event_id) const;
    /// The first one first. Among equals it is who has won more, then who got there sooner.
    std::vector<Score> best_of(const std::string& event_id, int most) const;
    /// 1 for the first one; 0 without any match.
    int rank_of(const std::string& user_id, const std::string& event_id) const;
    int participants_of(const std::string& event_id) const;
    /// In which events he has scored since then, in Unix seconds, and how much.
    std::vector<std::pair<std::string, Score>> scores_of(const std::string& user_id, std::int64_t since) const;

private:
    std::string _why_not(const EventScoring& event, const MatchFacts& match, const std::string& user_id) const;

    BackEnd& _back_end;
    Database& _database;
};
