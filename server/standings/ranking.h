#pragma once
#include "server/base/back_end.h"
#include "server/matches/match_extra.h"
#include "server/matches/matches.h"

/// Returns how many points the winner of a ranked match takes from one of the others: the more, the likelier that
/// player was to win. The sum of all ratings stays the same. Players who win as often as their rating predicts keep it
/// in the long run.
int points_taken(int winner, int loser, int player_count);

/// The ratings of all players who have played a ranked match.
class Ranking final : public MatchExtra, public Strengths {
public:
    static constexpr int FIRST_RATING = 1000;

    explicit Ranking(BackEnd& back_end);

    struct Place {
        std::string user_id;
        int rating = 0;
        int rank = 0; ///< among all players; those with the same rating share a rank
    };
    // Strongest first
    std::vector<Place> top(int limit) const;
    /// The player and those next to them. Empty if the player isn't ranked.
    std::vector<Place> around(const std::string& user_id, int limit) const;
    /// Those of the given players who are ranked, each once.
    std::vector<Place> among(const std::vector<std::string>& user_ids) const;

    int strength_of(const std::string& user_id) override;
    void ended(const MatchFacts& match) override;

private:
    using Ratings = std::vector<std::tuple<std::string, int>>;
    std::optional<int> _rating_of(const std::string& user_id) const;
    void _rate(const std::string& user_id, int rating);
    void _count(int rating, int change);
    void _forget_deleted();
    std::vector<Place> _with_ranks(const Ratings& ratings) const;

    Database& _database;
};
