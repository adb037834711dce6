#pragma once
#include "server/base/back_end.h"
#include "server/tournaments/tournament.h"

/// The rounds of tournaments in which players meet in pairs: who meets whom, and the results. In an elimination
/// tournament the loser is out; in a Swiss one everybody plays on, against somebody with as many points.
class Rounds {
public:
    explicit Rounds(BackEnd& back_end);

    /// How many rounds it takes until only one player hasn't lost.
    static int count_for(int players);
    /// Everybody who is still in gets an opponent, or passes without one.
    void begin(const Tournament& tournament);

    // Outcomes. Players who don't come to their match are ABSENT: they lose, and get no points.
    static constexpr char WIN[] = "WIN", LOSS[] = "LOSS", BYE[] = "BYE", ABSENT[] = "ABSENT";
    struct Seat {
        std::string user_id, opponent_id; ///< "" without one
        std::int64_t came_at_ms = 0; ///< when the player last came to the table, in Unix time; 0: never
        std::string outcome; ///< "" until it is known
    };
    /// The player's seat in the current round, or nothing if they aren't in it.
    std::optional<Seat> seat_of(const Tournament& tournament, const std::string& user_id) const;
    void note_presence(const Tournament& tournament, const std::string& user_id);
    void decide(const Tournament& tournament, const std::string& user_id, const char* outcome);
    /// Decides matches that were not played: the player who was at the table last has won, as one who only looks in
    /// leaves the match to the other. Returns the winners who have waited in vain.
    std::vector<std::string> close(const Tournament& tournament);
    bool is_decided(const Tournament& tournament) const;
    /// How many seats are decided in the current round.
    int decided_count(const Tournament& tournament) const;

    /// How many players are still in.
    int player_count(const Tournament& tournament) const;
    bool is_out(const Tournament& tournament, const std::string& user_id) const;
    /// Everybody who has played and is still a member, best first.
    std::vector<std::string> standings(const Tournament& tournament) const;

private:
    struct Played : Seat {
        int round = 0;
    };
    std::vector<Played> _all_played(const Tournament& tournament) const;
    std::vector<std::string> _members_by_lot(const Tournament& tournament) const;
    std::vector<std::string> _players_in(const Tournament& tournament, const std::vector<Played>& played) const;
    std::unordered_map<std::string, int> _points_in(const Tournament& tournament) const;
    std::vector<std::string> _by_points(const Tournament& tournament, const std::vector<Played>& played) const;
    std::vector<std::string> _by_last_round(const Tournament& tournament, const std::vector<Played>& played) const;

    BackEnd& _back_end;
    Database& _database;
    EventScores& _scores;
};
