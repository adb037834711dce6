#pragma once
#include "server/matches/match_extra.h"

class BackEnd;
class Database;

/// How matches count for an event, be it one of the calendar or one that players organise.
struct EventScoring {
    std::string id;
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds; matches that begin in between count
    int win = 3, played = 1;
    int counted_a_day = 3; ///< matches a day, by UTC; 0: all
    int people = 2; ///< the least number of people in a match
};

/// The players' scores in events.
class EventScores {
public:
    explicit EventScores(BackEnd& back_end);

    struct Score {
        std::string user_id;
        int points = 0, wins = 0, played = 0;
    };
    /// Counts a finished match for one of its players; call this once for each. Returns why it didn't count, such as
    /// SKIPPED_DAILY_CAP, or "" if it did.
    std::string count(const EventScoring& event, const MatchFacts& match, const std::string& user_id);
    /// All values are 0 if the player has no match.
    Score score_of(const std::string& user_id, const std::string& event_id) const;
    /// Best first. Among equal points, more wins count, then who got there sooner.
    std::vector<Score> best_of(const std::string& event_id, int most) const;
    /// 1 for the best player; 0 if the player has no match.
    int rank_of(const std::string& user_id, const std::string& event_id) const;
    int participants_of(const std::string& event_id) const;
    /// The ids of the events for which the player has played since then, in Unix seconds, with the player's scores.
    std::vector<std::pair<std::string, Score>> scores_of(const std::string& user_id, std::int64_t since) const;

private:
    std::string _why_not(const EventScoring& event, const MatchFacts& match, const std::string& user_id) const;

    BackEnd& _back_end;
    Database& _database;
};
