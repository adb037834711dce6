#pragma once
#include "game/shared/goods/club_pay.h"
#include "server/accounts/shared_phones.h"
#include "server/clubs/clubs.h"
#include "server/economy/economy.h"

/// Remembers which players were brought into a club by the code of one of its members, and pays the rewards for both.
/// Only a player's first club counts, and each phone only once.
class Recruits final : public SharedPhones {
public:
    static constexpr std::int64_t DAY_MS = 24 * 3600 * std::int64_t(1000);
    static constexpr std::int64_t FIRST_MATCH_AFTER_MS = DAY_MS, LIFE_MS = 30 * DAY_MS;
    static constexpr int STAR_WINS = 4; ///< with so many wins, a recruit brings half as much again

    explicit Recruits(BackEnd& back_end);

    // Codes
    std::string code_of(const std::string& user_id);
    /// Returns the player to whom this code belongs, or "" if it belongs to nobody.
    std::string owner_of(const std::string& code) const;

    void note_device(const std::string& user_id, const std::string& device) override;
    bool have_shared(const std::string& one, const std::string& other) const override;
    /// Notes that the player has joined the club on this device. `code` belongs to the recruiter; "" or any other text
    /// has no effect.
    void note_entry(
        const std::string& user_id, const std::string& club_id, const std::string& code, const std::string& device);
    /// Notes that the player has played a match that counts for the club, against these opponents.
    void count(const std::string& user_id, const std::string& club_id, const std::vector<std::string>& opponents,
        bool has_won);

    struct Tally {
        int validated = 0; ///< recruits who have played enough, of all time
        int week_paid = 0; ///< rewards that the recruiter has received this week
    };
    Tally tally_of(const std::string& recruiter_id) const;
    /// In the form for clients, latest first.
    Json list(const std::string& recruiter_id) const;
    /// How the player was recruited into this club, or null if nobody has brought them there.
    Json recruitment_of(const std::string& user_id, const std::string& club_id) const;

private:
    struct Recruit {
        std::string user_id, recruiter_id, club_id;
        std::string status; ///< "pending", "validated", "rejected" or "expired"
        std::string reason; ///< "shared_device" if rejected
        std::string prime_skipped; ///< why the recruiter gets nothing: "not_eligible" or "weekly_cap"; otherwise ""
        std::string kind; ///< "transfer" for a player who comes from another club, otherwise ""
        std::int64_t since_ms = 0; ///< when the player joined, in Unix time
        int games = 0, wins = 0, opponents = 0; ///< matches that count, and different people met in them
        bool is_star() const { return wins >= STAR_WINS; }
    };
    template <class... Values> std::vector<Recruit> _all(const std::string& condition, const Values&... values) const;
    bool _is_known_device(const std::string& recruiter_id, const std::string& device) const;
    void _validate(const Recruit& recruit);
    bool _take_place(const std::string& recruiter_id);
    Json _as_json(const Recruit& recruit) const;
    static Worth _prime_of(const Recruit& recruit);
    std::int64_t _now() const { return _back_end.clock.unix_milliseconds(); }

    BackEnd& _back_end;
    Database& _database;
};
