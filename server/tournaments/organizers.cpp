/*
 * Works out what a player may organise, and keeps the applications of those who want to be
 * partners. Only the operator's choices are stored as levels; FRIENDS and ORGANIZER are derived on
 * each call from the account and its finished tournaments. An application is stored as pending by
 * apply(), listed by applicants() and closed by answer(), which on acceptance also stores the
 * level PARTNER.
 */
#include "server/tournaments/organizers.h"
#include "server/accounts/silences.h"
#include "server/notifications/notifications.h"
#include "server/standings/played_matches.h"

Organizers::Organizers(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // The user is the primary key of both tables, so there is at most one chosen level and one
    // application per player. Both rows go when the user is deleted.
    _database.lay_out("organizers", {R"(
        CREATE TABLE organizers (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            level BIGINT NOT NULL);
        CREATE TABLE partner_applications (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            link TEXT NOT NULL,
            city TEXT NOT NULL,
            country TEXT NOT NULL,
            message TEXT NOT NULL,
            followers BIGINT NOT NULL,
            status TEXT NOT NULL,
            reason TEXT NOT NULL,
            decided_at BIGINT NOT NULL);)"});
}

// ---------------------------------------------------------------------------------------------------------------------
// Levels

const char* Organizers::name_of(Level level)
{
    // Indexed by Level, so the names must stay in the order of the enum. The database holds levels
    // as numbers too: inserting one in the middle would change the meaning of stored rows.
    static constexpr const char* NAMES[] = {"NONE", "BLOCKED", "FRIENDS", "ORGANIZER", "PARTNER"};
    return NAMES[level];
}

Organizers::Limits Organizers::limits_of(Level level)
{
    switch (level) {
    case PARTNER:
        return {5, true, 1000};
    case ORGANIZER:
        return {2, true, 256};
    // NONE and BLOCKED get the same default limits as FRIENDS, one active tournament of up to 32
    // players. The limits alone therefore don't tell whether someone may organise at all; the
    // level does.
    default:
        return {};
    }
}

Organizers::Record Organizers::record_of(const std::string& user_id) const
{
    constexpr int DAY = 24 * 3600;
    const auto created_at =
        _database.first<std::int64_t>("SELECT created_at FROM users WHERE id = $1", user_id).value_or(0);
    // Any reason for a silence counts as a sanction. The age is in whole days: 6 days and 23 hours
    // give 6, which is still below MIN_AGE_DAYS.
    return {!Silences::why(_back_end, user_id).empty(), int((_back_end.clock.unix_seconds() - created_at) / DAY),
        _back_end.part<PlayedMatches>().finished_count(user_id)};
}

/// Returns NONE if the operator hasn't chosen any.
Organizers::Level Organizers::_chosen_level_of(const std::string& user_id) const
{
    return Level(_database.first<int>("SELECT level FROM organizers WHERE user_id = $1", user_id).value_or(NONE));
}

// Inserts or overwrites the player's single row, so a new choice replaces the one before.
void Organizers::_choose(const std::string& user_id, Level level)
{
    _database.run("INSERT INTO organizers (user_id, level) VALUES ($1, $2) "
                  "ON CONFLICT (user_id) DO UPDATE SET level = excluded.level",
        user_id, int(level));
}

// A block comes first, then the conditions for the account, which hold for partners too: a
// sanctioned partner is at NONE until the sanction ends, while is_partner() remains true because
// the stored choice isn't touched.
Organizers::Level Organizers::level_of(const std::string& user_id) const
{
    const Level chosen = _chosen_level_of(user_id);
    if (chosen == BLOCKED)
        return BLOCKED;
    if (!record_of(user_id).is_eligible())
        return NONE;
    // Counts only tournaments that are exactly OVER with enough qualified players. With 16, 20 and
    // 40 qualified in three of them the player is an ORGANIZER; with 15, 20 and 40 only two count,
    // and the level is FRIENDS.
    const int successes = _database
                              .first<int>("SELECT COUNT(*) FROM tournaments WHERE organizer_id = $1 AND state = $2 "
                                          "AND qualified >= $3",
                                  user_id, int(Tournament::OVER), PROMOTION_QUALIFIED)
                              .value_or(0);
    return chosen == PARTNER ? PARTNER : successes >= PROMOTION_TOURNAMENTS ? ORGANIZER : FRIENDS;
}

int Organizers::active_count(const std::string& user_id) const
{
    // Relies on the order of the states: whatever comes before OVER takes up one of the places in
    // max_active.
    return _database
        .first<int>(
            "SELECT COUNT(*) FROM tournaments WHERE organizer_id = $1 AND state < $2", user_id, int(Tournament::OVER))
        .value_or(0);
}

// Lifting a block stores NONE, which lets level_of() derive the level again. It would also end a
// partnership.
void Organizers::block(const std::string& user_id, bool is_blocked)
{
    _choose(user_id, is_blocked ? BLOCKED : NONE);
}

// ---------------------------------------------------------------------------------------------------------------------
// Partners

std::optional<Organizers::Application> Organizers::application_of(const std::string& user_id) const
{
    // The types, the selected columns and the fields of Application have to keep the same order,
    // since they are matched by position.
    const auto found = _database.first<std::string, std::string, std::string, std::string, int, std::string,
        std::string, std::int64_t>("SELECT link, city, country, message, followers, status, reason, decided_at "
                                   "FROM partner_applications WHERE user_id = $1",
        user_id);
    if (!found)
        return {};
    const auto& [link, city, country, message, followers, status, reason, decided_at] = *found;
    return Application{link, city, country, message, followers, status, reason, decided_at};
}

// Replaces an earlier application along with its answer. The new one starts as PENDING whatever
// status, reason and time the argument holds. RETRY_SECONDS isn't checked here.
void Organizers::apply(const std::string& user_id, const Application& application)
{
    _database.run("DELETE FROM partner_applications WHERE user_id = $1", user_id);
    _database.run("INSERT INTO partner_applications (user_id, link, city, country, message, followers, status, reason, "
                  "decided_at) VALUES ($1, $2, $3, $4, $5, $6, 'PENDING', '', 0)",
        user_id, application.link, application.city, application.country, application.message, application.followers);
}

std::vector<std::string> Organizers::applicants() const
{
    return _database.all<std::string>(
        "SELECT user_id FROM partner_applications WHERE status = 'PENDING' ORDER BY user_id");
}

// Callers make sure that there is an application: without one the update changes no row, but the
// level and the notification would still follow.
void Organizers::answer(const std::string& user_id, bool is_accepted, const std::string& reason)
{
    _database.run("UPDATE partner_applications SET status = $1, reason = $2, decided_at = $3 WHERE user_id = $4",
        is_accepted ? "ACCEPTED" : "REFUSED", reason, _back_end.clock.unix_seconds(), user_id);
    // Acceptance overwrites any earlier choice, even BLOCKED. A refusal leaves the chosen level as
    // it is.
    if (is_accepted)
        _choose(user_id, PARTNER);
    // The player reads the operator's reason word for word, as the body of the message.
    _back_end.part<Notifications>().send(user_id,
        {.code = NotificationCode::SYSTEM,
            .subject = is_accepted ? "Te voilà Partenaire Tamo Ludo" : "Ta demande de partenariat n'a pas été retenue",
            .content = {{"body", reason}}});
}
