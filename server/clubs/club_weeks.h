#pragma once
#include "game/shared/goods/club_pay.h"
#include "server/clubs/clubs.h"
#include "server/economy/winnings.h"

/// Counts what the members of a club achieve together in a week, and gives them chests for it. A week begins on Monday
/// at midnight UTC. A match counts if it is paid, public, and played against somebody who isn't in the club.
class ClubWeeks final : public MatchExtra {
public:
    explicit ClubWeeks(BackEnd& back_end);

    /// Weeks since 1970.
    std::int64_t this_week() const;
    static std::int64_t end_of(std::int64_t week); ///< Unix time in milliseconds

    int points_of(const std::string& club_id, std::int64_t week) const;
    struct Score {
        std::string user_id;
        int matches = 0, points = 0;
        bool is_active() const { return matches >= ClubRules::ACTIVE_MIN_MATCHES; }
    };
    /// What the player has done for this club.
    Score score_of(const std::string& user_id, const std::string& club_id, std::int64_t week) const;
    std::vector<Score> best_of(const std::string& club_id, std::int64_t week, int most) const;
    int active_count(const std::string& club_id, std::int64_t week) const;

    // Chests. A goal that was reached stays reached, whoever joins or leaves.
    struct Chest {
        std::string tier;
        int goal = 0;
        bool is_reached = false, is_claimed = false;
        Worth reward;
    };
    std::vector<Chest> chests_of(const std::string& user_id, const std::string& club_id, std::int64_t week) const;
    /// The chest that only the chief can open.
    Chest chief_chest_of(const std::string& user_id, const std::string& club_id, std::int64_t week) const;
    /// Returns false if the player has opened a chest of this tier in this week before, in whichever club.
    bool open(const std::string& user_id, const std::string& club_id, std::int64_t week, const Chest& chest);

    // Ranking
    struct Place {
        std::string club_id;
        int points = 0;
    };
    std::vector<Place> best_clubs(int most) const;
    /// The rank among all clubs with points in this week, or 0 if this club has none.
    int rank_of(const std::string& club_id) const;

    void describe_lobby(const MatchFacts& match, Json& lobby_state) override;
    void describe_start(const MatchFacts& match, Json& match_start) override;
    void ended(const MatchFacts& match) override;

private:
    void _count(const std::string& user_id, const std::string& club_id, bool has_won);
    int _reached(const std::string& club_id, std::int64_t week) const;
    void _note_reached(const std::string& club_id);
    void _tell_of_chest(const std::string& user_id, const std::string& club_id);

    BackEnd& _back_end;
    Database& _database;
    Clubs& _clubs;
};
