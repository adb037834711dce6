#pragma once
#include "server/tournaments/tournaments.h"

/// Decides who may organise which tournaments: at first among friends only, then public ones after some that went well.
/// Partners are chosen by the operator.
class Organizers {
public:
    explicit Organizers(BackEnd& back_end);

    enum Level { NONE, BLOCKED, FRIENDS, ORGANIZER, PARTNER };
    /// For clients.
    static const char* name_of(Level level);
    Level level_of(const std::string& user_id) const;
    struct Limits {
        int max_active = 1;
        bool is_public_allowed = false; ///< the same holds for fees, and for tournaments with rounds
        int max_players = 32;
    };
    static Limits limits_of(Level level);
    static bool may_have(Level level, const std::string& format)
    {
        return format == Tournament::ARENA || limits_of(level).is_public_allowed;
    }
    int active_count(const std::string& user_id) const;

    /// What FRIENDS need to become an ORGANIZER: so many finished tournaments, each with so many players who qualified.
    static constexpr int PROMOTION_TOURNAMENTS = 3, PROMOTION_QUALIFIED = 16;
    /// What an account needs for any level: its age, and matches that it has finished.
    static constexpr int MIN_AGE_DAYS = 7, MIN_MATCHES = 20;
    struct Record {
        bool is_sanctioned = false;
        int age_days = 0, matches = 0;
        bool is_eligible() const { return !is_sanctioned && age_days >= MIN_AGE_DAYS && matches >= MIN_MATCHES; }
    };
    Record record_of(const std::string& user_id) const;

    // Decisions of the operator
    void block(const std::string& user_id, bool is_blocked);
    bool is_partner(const std::string& user_id) const { return _chosen_level_of(user_id) == PARTNER; }

    // Players who want to be partners
    static constexpr std::int64_t RETRY_SECONDS = 30 * 24 * 3600; ///< from a refusal to the next application
    struct Application {
        std::string link, city, country, message;
        int followers = 0;
        std::string status = {}, reason = {}; ///< "PENDING", "ACCEPTED", "REFUSED"
        std::int64_t decided_at = 0; ///< Unix seconds
    };
    std::optional<Application> application_of(const std::string& user_id) const;
    void apply(const std::string& user_id, const Application& application);
    std::vector<std::string> applicants() const;
    void answer(const std::string& user_id, bool is_accepted, const std::string& reason);

private:
    Level _chosen_level_of(const std::string& user_id) const;
    void _choose(const std::string& user_id, Level level);

    BackEnd& _back_end;
    Database& _database;
};
