#pragma once
#include "server/base/back_end.h"
#include "server/matches/match_extra.h"
#include "server/matches/matches.h"

/// What the winner of a ranked match takes from one of the others: the more, the likelier that one was to win. Nothing
/// is made or lost, and whoever wins as often as his rating says keeps it in the long run.
int points_taken(int winner, int loser, int player_count);

/// How strong everybody is who has played a ranked match.
class Ranking final : public MatchExtra, public Strengths {
public:
    static constexpr int FIRST_RATING = 1000;

    explicit Ranking(BackEnd& back_end);

    struct Place {
        std::string user_id;
        int rating = 0;
        int rank = 0; ///< among all; whoever has the same rating has the same rank
    };
    // The strongest first
    std::vector<Place> top(int limit) const;
    /// Those next to a player, with himself; nobody while he is not ranked.
    std::vector<Place> around(const std::string& user_id, int limit) const;
    /// Those of them who are ranked, each once.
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
