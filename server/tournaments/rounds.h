#pragma once
#include "server/base/back_end.h"
#include "server/tournaments/tournament.h"

/// The rounds of tournaments in which players meet by twos: who meets whom, and what comes of it. Whoever loses in an
/// elimination is out; in a Swiss one all play on, against somebody with as many points.
class Rounds {
public:
    explicit Rounds(BackEnd& back_end);

    /// How many it takes until one player alone hasn't lost.
    static int count_for(int players);
    /// Everybody who is still in gets an opponent, or passes without one.
    void begin(const Tournament& tournament);

    // What came of it. Whoever comes to no match is ABSENT: he loses, and gets no points.
    static constexpr char WIN[] = "WIN", LOSS[] = "LOSS", BYE[] = "BYE", ABSENT[] = "ABSENT";
    struct Seat {
        std::string user_id, opponent_id; ///< "" without one
        std::int64_t came_at_ms = 0; ///< to the table, the last time; 0 when he hasn't
        std::string outcome; ///< "" until it is known
    };
    /// In the present round; nothing for whoever isn't in it.
    std::optional<Seat> seat_of(const Tournament& tournament, const std::string& user_id) const;
    void note_presence(const Tournament& tournament, const std::string& user_id);
    void decide(const Tournament& tournament, const std::string& user_id, const char* outcome);
    /// Where a match was not played, whoever was at the table last has won: whoever only looks in leaves it to the
    /// other. Gives those who have waited in vain.
    std::vector<std::string> close(const Tournament& tournament);
    bool is_decided(const Tournament& tournament) const;
    /// Of the seats in the present round.
    int decided_count(const Tournament& tournament) const;

    /// How many go on playing.
    int player_count(const Tournament& tournament) const;
    bool is_out(const Tournament& tournament, const std::string& user_id) const;
    /// Everybody who has played and is still a member, the first one first.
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
