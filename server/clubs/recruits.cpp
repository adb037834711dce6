/*
 * Records which player came into a club through whose code, and turns that into rewards for both.
 * `note_entry` decides once how an arrival counts and writes a row to `recruits`; `count` adds
 * matches to a pending row and, when enough are played, hands it to `_validate`, which pays. The
 * state between these steps is in the database, and recruits are read through `_all`, which also
 * decides whether a pending one has expired. The methods for clients only read.
 */
#include "server/clubs/recruits.h"
#include "engine/base/random.h"
#include "engine/base/secrets.h"
#include "server/accounts/accounts.h"
#include "server/clubs/club_weeks.h"

// A recruit's row survives the recruiter's account: `recruiter_id` becomes NULL and the progress
// stays. In `recruit_devices`, `user_id` is the recruiter, not the recruit, which is why these
// rows outlast the recruit's account. `paid` is only meaningful together with `paid_week`.
Recruits::Recruits(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // Only the hashes of phones are stored. Those of recruits stay when an account is deleted: otherwise one phone
    // could be a new player again and again.
    _database.lay_out("recruits", {R"(
        CREATE TABLE recruiters (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            code TEXT NOT NULL UNIQUE,
            has_had_club BIGINT NOT NULL DEFAULT 0,
            paid_week BIGINT NOT NULL DEFAULT 0,
            paid BIGINT NOT NULL DEFAULT 0);
        CREATE TABLE player_devices (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            device TEXT NOT NULL,
            PRIMARY KEY (user_id, device));
        CREATE TABLE recruit_devices (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            device TEXT NOT NULL,
            PRIMARY KEY (user_id, device));
        CREATE TABLE recruits (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            recruiter_id TEXT REFERENCES users (id) ON DELETE SET NULL,
            club_id TEXT NOT NULL,
            status TEXT NOT NULL,
            reason TEXT NOT NULL,
            prime_skipped TEXT NOT NULL,
            kind TEXT NOT NULL,
            since_ms BIGINT NOT NULL,
            games BIGINT NOT NULL DEFAULT 0,
            wins BIGINT NOT NULL DEFAULT 0,
            UNIQUE (user_id, recruiter_id));
        CREATE INDEX recruits_of_recruiter ON recruits (recruiter_id, since_ms);
        CREATE TABLE recruit_opponents (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            opponent TEXT NOT NULL,
            PRIMARY KEY (user_id, opponent));)"});
}

// ---------------------------------------------------------------------------------------------------------------------
// Codes and phones

std::string Recruits::code_of(const std::string& user_id)
{
    // One generator serves all calls; seeding it from entropy keeps a restarted server from
    // running through the same codes again.
    static Random random = Random::from_entropy();
    constexpr int MOST_TRIES = 100; // the new code may belong to somebody else
    for (int tries = 0; tries < MOST_TRIES; tries++) {
        // This query also confirms the insertion of the previous round, so a new code is returned
        // in the second round at the earliest. Another call may have stored a code for the same
        // player meanwhile; then that one is returned.
        if (const auto found = _database.first<std::string>("SELECT code FROM recruiters WHERE user_id = $1", user_id))
            return *found;
        std::string code;
        while (code.size() < ClubRules::REF_LENGTH)
            code += ClubRules::REF_ALPHABET[std::size_t(random.between(0, int(ClubRules::REF_ALPHABET.size()) - 1))];
        // A conflict can come from either column: the player already has a code, or the code is
        // taken. Both are ignored here, and the next round finds out which it was.
        _database.run("INSERT INTO recruiters (user_id, code) VALUES ($1, $2) ON CONFLICT DO NOTHING", user_id, code);
    }
    // No code could be stored. Callers get an empty text, which `owner_of` assigns to nobody.
    return "";
}

std::string Recruits::owner_of(const std::string& code) const
{
    return _database.first<std::string>("SELECT user_id FROM recruiters WHERE code = $1", code).value_or("");
}

// The device is stored as it comes, without hashing here. A repeated one changes nothing because
// of the primary key, and an empty one is skipped.
void Recruits::note_device(const std::string& user_id, const std::string& device)
{
    constexpr int MOST = 20; // per player; there is no point in making up more
    if (!device.empty()
        && _database.first<int>("SELECT COUNT(*) FROM player_devices WHERE user_id = $1", user_id).value_or(0) < MOST)
        _database.run(
            "INSERT INTO player_devices (user_id, device) VALUES ($1, $2) ON CONFLICT DO NOTHING", user_id, device);
}

// Joins the table with itself, so one common device is enough and the order of the two players
// doesn't matter. Phones in `recruit_devices` play no part here.
bool Recruits::have_shared(const std::string& one, const std::string& other) const
{
    return _database
        .first<int>("SELECT 1 FROM player_devices a, player_devices b "
                    "WHERE a.user_id = $1 AND b.user_id = $2 AND a.device = b.device",
            one, other)
        .has_value();
}

// A phone is known if the recruiter has used it or if an earlier recruit of the same recruiter
// joined on it. Another recruiter's recruits don't matter.
bool Recruits::_is_known_device(const std::string& recruiter_id, const std::string& device) const
{
    return _database
        .first<int>("SELECT 1 FROM player_devices WHERE user_id = $1 AND device = $2 "
                    "UNION SELECT 1 FROM recruit_devices WHERE user_id = $1 AND device = $2",
            recruiter_id, device)
        .has_value();
}

// ---------------------------------------------------------------------------------------------------------------------
// From joining to the reward

void Recruits::note_entry(
    const std::string& user_id, const std::string& club_id, const std::string& code, const std::string& device)
{
    note_device(user_id, device);
    // Called for its side effect: the UPDATE below needs a row in `recruiters`, and this creates
    // it for a new player.
    code_of(user_id);
    // Checking and marking are one statement, so only one entry per player can ever see a changed
    // row. It comes before the check of the code: a player who joins the first club without a code
    // has used up that chance, and a later club counts as a transfer.
    const bool is_first_club =
        _database.run("UPDATE recruiters SET has_had_club = 1 WHERE user_id = $1 AND has_had_club = 0", user_id) > 0;
    // From here on, the entry only matters if the code belongs to somebody else who is in this
    // very club now. A former member's code has no effect.
    const std::string recruiter_id = owner_of(code);
    if (recruiter_id.empty() || recruiter_id == user_id || _back_end.part<Clubs>().club_of(recruiter_id) != club_id)
        return;
    Recruit recruit{.status = "pending"};
    // A transfer is settled at once: it is never pending, so `count` ignores it and neither side
    // is paid. This case goes first, so a known phone doesn't turn a transfer into a rejection.
    if (!is_first_club)
        recruit = {.status = "validated", .prime_skipped = "not_eligible", .kind = "transfer"};
    else if (_is_known_device(recruiter_id, device))
        recruit = {.status = "rejected", .reason = "shared_device"};
    // The table is unique by player and recruiter. Somebody who returns through the same
    // recruiter, even into another club, keeps the first row with its status and counts.
    const int added = _database.run(
        "INSERT INTO recruits (user_id, recruiter_id, club_id, status, reason, prime_skipped, kind, since_ms) "
        "VALUES ($1, $2, $3, $4, $5, $6, $7, $8) ON CONFLICT DO NOTHING",
        user_id, recruiter_id, club_id, recruit.status, recruit.reason, recruit.prime_skipped, recruit.kind, _now());
    // Noted under the recruiter, and for rejected recruits and transfers too, so that the next
    // recruit on this phone is recognised. Empty texts are left out, or all recruits without a
    // device would look like one phone.
    if (added > 0 && !device.empty())
        _database.run("INSERT INTO recruit_devices (user_id, device) VALUES ($1, $2) ON CONFLICT DO NOTHING",
            recruiter_id, device);
}

// `condition` becomes part of the SQL text, so it must be written in the code and take outside
// values only through $1, $2 and so on. It may end with ORDER BY and LIMIT.
template <class... Values>
std::vector<Recruits::Recruit> Recruits::_all(const std::string& condition, const Values&... values) const
{
    std::vector<Recruit> recruits;
    for (auto& [user_id, recruiter_id, club_id, status, reason, prime_skipped, kind, since_ms, games, wins, opponents] :
        _database.all<std::string, std::string, std::string, std::string, std::string, std::string, std::string,
            std::int64_t, int, int, int>(
            "SELECT user_id, COALESCE(recruiter_id, ''), club_id, status, reason, prime_skipped, kind, since_ms, "
            "games, "
            "wins, (SELECT COUNT(*) FROM recruit_opponents o WHERE o.user_id = recruits.user_id) FROM recruits WHERE "
                + condition,
            values...)) {
        // Expiry is calculated here and never written: the row stays 'pending' in the table. SQL
        // that asks for 'pending' therefore still finds expired recruits, and callers must look at
        // the returned status. A recruit since 0 is over from 2,592,000,000 ms on.
        const bool is_over = status == "pending" && _now() >= since_ms + LIFE_MS;
        // The values are matched by position, so their order must follow the fields of `Recruit`.
        // A missing recruiter has become "" through COALESCE.
        recruits.push_back(
            {std::move(user_id), std::move(recruiter_id), std::move(club_id), is_over ? "expired" : std::move(status),
                std::move(reason), std::move(prime_skipped), std::move(kind), since_ms, games, wins, opponents});
    }
    return recruits;
}

void Recruits::count(
    const std::string& user_id, const std::string& club_id, const std::vector<std::string>& opponents, bool has_won)
{
    // Matches at most one row, as `note_entry` makes a pending one only for a player's first club.
    // The numbers $1 and $2 are taken, so the UPDATE below continues with $3.
    constexpr char OF_PLAYER[] = "user_id = $1 AND club_id = $2 AND status = 'pending'";
    // Matches in the first 24 hours after joining don't count. The status is tested again because
    // `_all` may have changed it to "expired".
    const auto is_due = [&](const Recruit& recruit) {
        return recruit.status == "pending" && _now() >= recruit.since_ms + FIRST_MATCH_AFTER_MS;
    };
    if (std::ranges::none_of(_all(OF_PLAYER, user_id, club_id), is_due))
        return;
    _database.run(fmt::format("UPDATE recruits SET games = games + 1, wins = wins + $3 WHERE {}", OF_PLAYER), user_id,
        club_id, has_won);
    // As hashes, because their accounts may be deleted before the recruit's 30 days are over.
    for (const std::string& opponent : opponents)
        _database.run("INSERT INTO recruit_opponents (user_id, opponent) VALUES ($1, $2) ON CONFLICT DO NOTHING",
            user_id, secrets::fingerprint(opponent));
    // Read again, because the decision needs the counts including this match. Somebody met in
    // three matches adds three games but one opponent, and both minimums must be reached.
    for (const Recruit& recruit : _all(OF_PLAYER, user_id, club_id))
        if (recruit.games >= ClubRules::RECRUIT_GAMES_NEEDED
            && recruit.opponents >= ClubRules::RECRUIT_OPPONENTS_NEEDED)
            _validate(recruit);
}

/// Returns false if the recruiter has reached this week's limit of rewards.
bool Recruits::_take_place(const std::string& recruiter_id)
{
    const std::int64_t week = _back_end.part<ClubWeeks>().this_week();
    // Starts a new count when the stored week isn't the present one. It must run before the next
    // statement, or last week's rewards would use up this week's places.
    _database.run(
        "UPDATE recruiters SET paid_week = $1, paid = 0 WHERE user_id = $2 AND paid_week <> $1", week, recruiter_id);
    // Testing the limit and taking the place are one statement, so two recruits can't get the same
    // last place. With a limit of 5, `paid` goes from 4 to 5 and this returns true; the next call
    // changes no row and returns false.
    return _database.run("UPDATE recruiters SET paid = paid + 1 WHERE user_id = $1 AND paid < $2", recruiter_id,
               RecruitPay::shared().weekly_cap)
        > 0;
}

// Calculates the recruiter's reward from the present state, so for a pending recruit it is what
// would be paid as things stand.
Worth Recruits::_prime_of(const Recruit& recruit)
{
    if (recruit.status == "rejected" || !recruit.prime_skipped.empty())
        return {};
    const RecruitPay::Reward& prime = RecruitPay::shared().prime;
    // Multiplied before it is divided, and rounded down: 25 becomes 75 / 2 = 37, while 3 / 2 on
    // its own would be 1.
    const auto with_star = [&](int amount) { return recruit.is_star() ? amount * 3 / 2 : amount; };
    return {.coins = with_star(prime.coins), .gems = with_star(prime.gems)};
}

// The recruit gets the gift in any case; the recruiter's reward depends on a free place this week.
// `count` is the only caller and has checked the matches.
void Recruits::_validate(const Recruit& recruit)
{
    auto& economy = _back_end.part<Economy>();
    // The place is taken first because the row must say whether the reward was skipped. A deleted
    // recruiter takes no place.
    const bool has_recruiter = !recruit.recruiter_id.empty(),
               is_paid = has_recruiter && _take_place(recruit.recruiter_id);
    // After this the row is no longer pending, so later matches leave it alone and can't bring the
    // rewards again.
    _database.run("UPDATE recruits SET status = 'validated', prime_skipped = $1 WHERE user_id = $2 AND club_id = $3 "
                  "AND status = 'pending'",
        is_paid || !has_recruiter ? "" : "weekly_cap", recruit.user_id, recruit.club_id);
    const RecruitPay::Reward& gift = RecruitPay::shared().gift;
    economy.grant(recruit.user_id, {.coins = gift.coins, .gems = gift.gems}, "Cadeau de bienvenue", "recruit gift", "");
    economy.tell(recruit.user_id);
    if (!is_paid)
        return;
    // `recruit` is still the copy from before the UPDATE, with an empty `prime_skipped` and the
    // wins of this last match, so a fourth win now still makes a star. The recruiter's entry
    // carries only a hash of the recruit's id.
    economy.grant(recruit.recruiter_id, _prime_of(recruit), "Prime de recrutement", "recruit",
        secrets::fingerprint(recruit.user_id));
    economy.tell(recruit.recruiter_id);
}

// ---------------------------------------------------------------------------------------------------------------------
// For clients

Json Recruits::_as_json(const Recruit& recruit) const
{
    const RecruitPay::Reward& gift = RecruitPay::shared().gift;
    // The minimums are sent beside the counts, so clients can show progress without knowing the
    // rules. `prime` is also filled for a pending recruit, so `prime_paid` is needed to tell a
    // promise from a payment.
    return {{"status", recruit.status}, {"reason", recruit.reason}, {"prime_skipped", recruit.prime_skipped},
        {"kind", recruit.kind}, {"name", player_name(_back_end, recruit.user_id)},
        {"recruiter_name", player_name(_back_end, recruit.recruiter_id)}, {"games", recruit.games},
        {"games_needed", ClubRules::RECRUIT_GAMES_NEEDED}, {"opponents", recruit.opponents},
        {"opponents_needed", ClubRules::RECRUIT_OPPONENTS_NEEDED}, {"expires_at_ms", recruit.since_ms + LIFE_MS},
        {"prime", as_json(_prime_of(recruit))}, {"gift", {{"coins", gift.coins}, {"gems", gift.gems}}},
        {"prime_paid", recruit.status == "validated" && recruit.prime_skipped.empty()}, {"star", recruit.is_star()}};
}

// Transfers are validated too, so `kind` keeps them out of the total; recruits beyond the weekly
// limit are included. `paid` is reset only when the next place is taken, hence the condition on
// the week: an older count gives 0.
Recruits::Tally Recruits::tally_of(const std::string& recruiter_id) const
{
    return {_database
                .first<int>("SELECT COUNT(*) FROM recruits WHERE recruiter_id = $1 AND status = 'validated' "
                            "AND kind = ''",
                    recruiter_id)
                .value_or(0),
        _database
            .first<int>("SELECT paid FROM recruiters WHERE user_id = $1 AND paid_week = $2", recruiter_id,
                _back_end.part<ClubWeeks>().this_week())
            .value_or(0)};
}

Json Recruits::list(const std::string& recruiter_id) const
{
    Json list = Json::array();
    // Ordering by `user_id` as well keeps the order stable for recruits who joined in the same
    // millisecond.
    for (const Recruit& recruit : _all("recruiter_id = $1 ORDER BY since_ms DESC, user_id LIMIT 50", recruiter_id))
        list.push_back(_as_json(recruit));
    return list;
}

Json Recruits::recruitment_of(const std::string& user_id, const std::string& club_id) const
{
    // Adds up to 37 days from joining, whatever the outcome: a recruit validated on day 10 is
    // shown for 27 more days, an expired one for 7.
    constexpr std::int64_t SHOWN_MS = LIFE_MS + 7 * DAY_MS; // after some time, nobody needs to know how it ended
    // Without transfers, a player has at most one row, so the first one found is the only one.
    const auto found =
        _all("user_id = $1 AND club_id = $2 AND kind = '' AND since_ms > $3", user_id, club_id, _now() - SHOWN_MS);
    return found.empty() ? Json() : _as_json(found[0]);
}
