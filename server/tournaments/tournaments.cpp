/*
 * Keeps tournaments and their members in the database, and moves entry fees between the players
 * and the pot. Lookups of tournaments hand a condition to `_all`, which turns rows into Tournament
 * values. These are copies: a change lasts only once SQL has written it, through `_store` for the
 * course of a tournament, or through `found`, `join`, `leave` and `check_in` for registrations. A
 * row in tournament_members stands for a paid registration, so fee, row and pot have to change
 * together.
 */
#include "server/tournaments/tournaments.h"
#include "engine/base/random.h"
#include "engine/base/secrets.h"
#include "game/shared/goods/tournament_pay.h"
#include "server/accounts/accounts.h"
#include "server/accounts/shared_phones.h"
#include "server/standings/played_matches.h"
#include "server/tournaments/organizers.h"

// The entries after the first add indexes and a column to tables which the first creates, so their
// order matters. Deleting an account removes its memberships and seats, but a tournament outlives
// its organiser, whose id becomes NULL.
Tournaments::Tournaments(BackEnd& back_end)
    : _back_end(back_end),
      _database(back_end.database),
      _economy(back_end.part<Economy>()),
      _rounds(back_end)
{
    // `next_at` is when the tournament next goes on by itself. `entry` identifies a registration in the ledger: a
    // player who leaves and comes back pays again.
    _database.lay_out("tournaments",
        {R"(
        CREATE TABLE tournaments (
            id TEXT PRIMARY KEY,
            code TEXT NOT NULL UNIQUE,
            organizer_id TEXT REFERENCES users (id) ON DELETE SET NULL,
            name TEXT NOT NULL,
            description TEXT NOT NULL,
            theme_color TEXT NOT NULL,
            format TEXT NOT NULL,
            is_public BIGINT NOT NULL,
            party_size BIGINT NOT NULL,
            max_players BIGINT NOT NULL,
            entry_fee BIGINT NOT NULL,
            round_minutes BIGINT NOT NULL,
            starts_at BIGINT NOT NULL,
            ends_at BIGINT NOT NULL,
            next_at BIGINT NOT NULL,
            state BIGINT NOT NULL DEFAULT 0,
            round BIGINT NOT NULL DEFAULT 0,
            rounds BIGINT NOT NULL DEFAULT 0,
            reason TEXT NOT NULL DEFAULT '',
            pot BIGINT NOT NULL DEFAULT 0,
            refund TEXT NOT NULL DEFAULT '',
            qualified BIGINT NOT NULL DEFAULT -1,
            same_phone BIGINT NOT NULL DEFAULT 0);
        CREATE INDEX tournaments_of_organizer ON tournaments (organizer_id, starts_at);
        CREATE INDEX tournaments_to_come ON tournaments (next_at) WHERE state < 2;
        CREATE TABLE tournament_members (
            tournament_id TEXT NOT NULL REFERENCES tournaments (id) ON DELETE CASCADE,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            joined_at_ms BIGINT NOT NULL,
            entry TEXT NOT NULL,
            device TEXT NOT NULL,
            lot BIGINT NOT NULL,
            has_left BIGINT NOT NULL DEFAULT 0,
            is_present BIGINT NOT NULL DEFAULT 0,
            place BIGINT NOT NULL DEFAULT 0,
            prize BIGINT NOT NULL DEFAULT 0,
            PRIMARY KEY (tournament_id, user_id));
        CREATE INDEX tournaments_of_member ON tournament_members (user_id);
        CREATE TABLE tournament_seats (
            tournament_id TEXT NOT NULL REFERENCES tournaments (id) ON DELETE CASCADE,
            round BIGINT NOT NULL,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            opponent_id TEXT REFERENCES users (id) ON DELETE SET NULL,
            came_at_ms BIGINT NOT NULL DEFAULT 0,
            outcome TEXT NOT NULL DEFAULT '',
            PRIMARY KEY (tournament_id, round, user_id));
        CREATE INDEX tournament_seats_of_user ON tournament_seats (user_id, tournament_id);
        CREATE INDEX tournament_seats_of_opponent ON tournament_seats (opponent_id);)",
            R"(CREATE INDEX tournaments_for_all ON tournaments (starts_at, id) WHERE state < 2 AND is_public = 1;)", R"(
        ALTER TABLE tournament_members ADD COLUMN is_going_home BIGINT NOT NULL DEFAULT 0;
        CREATE INDEX members_going_home ON tournament_members (tournament_id, joined_at_ms, user_id)
            WHERE is_going_home = 1;)",
            R"(CREATE INDEX places_in_tournament ON tournament_members (tournament_id, has_left, place);)"});
    // Both alarms are set at construction, so that steps and refunds left in the tables by an
    // earlier run are taken up without waiting for a player to do something.
    _next_step.set(0);
    _next_refunds.set(0);
}

// ---------------------------------------------------------------------------------------------------------------------
// Finding tournaments

template <class... Values>
std::vector<Tournament> Tournaments::_all(const std::string& condition, const Values&... values) const
{
    // `condition` becomes part of the SQL text, so it must be fixed text in which data appears
    // only as $1, $2 and so on, filled from `values`. The names, the types and the SELECT list
    // have to keep the same order; `next_at` is selected after `rounds`, yet goes after `ends_at`
    // in the Tournament. An organiser whose account is gone is read as "".
    std::vector<Tournament> all;
    for (auto& [id, code, organizer_id, name, description, theme_color, format, is_public, party_size, max_players,
             entry_fee, round_minutes, starts_at, ends_at, state, round, rounds, next_at, reason, pot, refund,
             qualified, same_phone] : _database.all<std::string, std::string, std::string, std::string, std::string,
             std::string, std::string, bool, int, int, int, int, std::int64_t, std::int64_t, int, int, int,
             std::int64_t, std::string, int, std::string, int, int>(
             "SELECT id, code, COALESCE(organizer_id, ''), name, description, theme_color, format, is_public, "
             "party_size, max_players, entry_fee, round_minutes, starts_at, ends_at, state, round, rounds, next_at, "
             "reason, pot, refund, qualified, same_phone FROM tournaments WHERE "
                 + condition,
             values...))
        all.push_back({std::move(id), std::move(code), std::move(organizer_id), std::move(name), std::move(description),
            std::move(theme_color), std::move(format), is_public, party_size, max_players, entry_fee, round_minutes,
            starts_at, ends_at, next_at, Tournament::State(state), round, rounds, std::move(reason), pot,
            std::move(refund), qualified, same_phone});
    return all;
}

// The id is the primary key, so there is at most one row to take.
std::optional<Tournament> Tournaments::find(const std::string& id) const
{
    auto found = _all("id = $1", id);
    return found.empty() ? std::nullopt : std::optional(std::move(found[0]));
}

std::optional<Tournament> Tournaments::find_by_code(const std::string& code) const
{
    auto found = _all("code = $1", code);
    return found.empty() ? std::nullopt : std::optional(std::move(found[0]));
}

/// Nobody reads longer lists.
static constexpr int MOST_LISTED = 50;

// The id settles the order of tournaments that start in the same second, so the limit cuts the
// list at the same place each time.
std::vector<Tournament> Tournaments::organized_by(const std::string& user_id) const
{
    return _all("organizer_id = $1 ORDER BY starts_at DESC, id LIMIT $2", user_id, MOST_LISTED);
}

// Organisers join their own tournaments in `found`, so these are listed here too until the
// organiser leaves.
std::vector<Tournament> Tournaments::joined_by(const std::string& user_id) const
{
    return _all("id IN (SELECT tournament_id FROM tournament_members WHERE user_id = $1 AND has_left = 0) "
                "ORDER BY starts_at DESC, id LIMIT $2",
        user_id, MOST_LISTED);
}

std::vector<Tournament> Tournaments::open_to_all() const
{
    // This order only decides which tournaments survive the limit. Distance from now counts both
    // ways: at time 1000, a start at 1300 (300 away) is preferred to one at 400 (600 away). The
    // condition matches that of the index tournaments_for_all, which covers only such rows.
    auto chosen = _all("state < 2 AND is_public = 1 ORDER BY EXISTS (SELECT 1 FROM organizers WHERE "
                       "user_id = organizer_id AND level = $1) DESC, ABS(starts_at - $2), id LIMIT $3",
        int(Organizers::PARTNER), _now(), MOST_LISTED);
    // The chosen ones are put in order of time for the reader, so the start at 400 now comes
    // before that at 1300, and partners no longer come first.
    std::ranges::sort(chosen, {}, [](const Tournament& one) { return std::pair(one.starts_at, one.id); });
    return chosen;
}

// The most overdue come first. There is no limit, so after a long pause everything that has fallen
// due is returned at once.
std::vector<Tournament> Tournaments::_due(std::int64_t time) const
{
    return _all("state < 2 AND next_at <= $1 ORDER BY next_at, id", time);
}

/// Stores what changes in the course of a tournament.
void Tournaments::_store(const Tournament& tournament)
{
    // The pot is left out on purpose of this list: `join` and `leave` change it directly in the
    // database, and writing the copy held in `tournament` could undo a fee added since it was
    // read. Any new field that changes during a tournament has to be added here, or it is lost.
    _database.run("UPDATE tournaments SET starts_at = $1, ends_at = $2, next_at = $3, state = $4, round = $5, "
                  "rounds = $6, reason = $7, refund = $8, qualified = $9, same_phone = $10 WHERE id = $11",
        tournament.starts_at, tournament.ends_at, tournament.next_at, int(tournament.state), tournament.round,
        tournament.rounds, tournament.reason, tournament.refund, tournament.qualified, tournament.same_phone,
        tournament.id);
    changed.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// Members

std::vector<Tournaments::Member> Tournaments::_members(
    const Tournament& tournament, bool have_left, int first_place, int last_place) const
{
    // `have_left` picks one group or the other, never both. Places are 0 until they are given, so
    // sorting by place first leaves the order of joining until then. The default range from 0 to
    // INT_MAX takes in everybody, while `first_ones` starts at 1 and so skips those without a
    // place: with `most` = 3 it gets places 1 to 3.
    std::vector<Member> members;
    for (auto& [user_id, device, is_present, place, prize] : _database.all<std::string, std::string, bool, int, int>(
             "SELECT user_id, device, is_present, place, prize FROM tournament_members "
             "WHERE tournament_id = $1 AND has_left = $2 AND place BETWEEN $3 AND $4 "
             "ORDER BY place, joined_at_ms, user_id",
             tournament.id, have_left, first_place, last_place))
        members.push_back({std::move(user_id), std::move(device), is_present, place, prize});
    return members;
}

// Players who have left get nothing here even though their row may still exist; `has_paid` is the
// one that finds them.
std::optional<Tournaments::Member> Tournaments::member(const Tournament& tournament, const std::string& user_id) const
{
    const auto found =
        _database.first<std::string, bool, int, int>("SELECT device, is_present, place, prize FROM tournament_members "
                                                     "WHERE tournament_id = $1 AND user_id = $2 AND has_left = 0",
            tournament.id, user_id);
    if (!found)
        return {};
    const auto& [device, is_present, place, prize] = *found;
    return Member{user_id, device, is_present, place, prize};
}

// The mere existence of a row is enough, because `leave` deletes it while the tournament is OPEN
// and only marks it later. It is therefore also true for members of a tournament without a fee.
bool Tournaments::has_paid(const Tournament& tournament, const std::string& user_id) const
{
    return _database
        .first<int>(
            "SELECT 1 FROM tournament_members WHERE tournament_id = $1 AND user_id = $2", tournament.id, user_id)
        .has_value();
}

int Tournaments::member_count(const Tournament& tournament) const
{
    return _database
        .first<int>("SELECT COUNT(*) FROM tournament_members WHERE tournament_id = $1 AND has_left = 0", tournament.id)
        .value_or(0);
}

// Leaving doesn't clear `is_present`, so those who have left must be excluded here. Somebody who
// comes back through `join` counts as present again without a new check-in.
int Tournaments::present_count(const Tournament& tournament) const
{
    return _database
        .first<int>("SELECT COUNT(*) FROM tournament_members "
                    "WHERE tournament_id = $1 AND has_left = 0 AND is_present = 1",
            tournament.id)
        .value_or(0);
}

// Reaching the threshold is enough: if it were 5, a player with 4 finished matches would be a
// newcomer, and one with 5 would not.
bool Tournaments::is_newcomer(const std::string& user_id) const
{
    return _back_end.part<PlayedMatches>().finished_count(user_id) < TournamentPay::shared().matches_to_qualify;
}

// An id that the caller has chosen is kept. The row must be inserted before `join` is called,
// since the member's row refers to it and the fee is added to its pot.
std::optional<Tournament> Tournaments::found(Tournament plan, const std::string& device)
{
    if (plan.id.empty())
        plan.id = "tournament_" + secrets::make_id();
    // Whatever the plan says, the first step is due at the start, which is when `_due` begins to
    // return the tournament.
    plan.next_at = plan.starts_at;
    // The column is UNIQUE, so a code already in use would make the INSERT fail; another is drawn
    // until one is free.
    do
        plan.code = secrets::make_code();
    while (find_by_code(plan.code));
    _database.run("INSERT INTO tournaments (id, code, organizer_id, name, description, theme_color, format, is_public, "
                  "party_size, max_players, entry_fee, round_minutes, starts_at, ends_at, next_at) "
                  "VALUES ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12, $13, $14, $15)",
        plan.id, plan.code, plan.organizer_id, plan.name, plan.description, plan.theme_color, plan.format,
        plan.is_public, plan.party_size, plan.max_players, plan.entry_fee, plan.round_minutes, plan.starts_at,
        plan.ends_at, plan.next_at);
    if (!join(plan, plan.organizer_id, device))
        return {};
    // The alarm may be waiting for a later moment than the new tournament's start, so it is set
    // off afresh.
    _next_step.set(0);
    return plan;
}

// Whether the tournament still takes players has to be settled before the call. A member who joins
// again isn't charged, as their row is found first; a returning player keeps the old entry, lot
// and time of joining.
bool Tournaments::join(const Tournament& tournament, const std::string& user_id, const std::string& device)
{
    changed.emit();
    // A player who has left after the beginning has already paid.
    if (_database.run("UPDATE tournament_members SET has_left = 0 WHERE tournament_id = $1 AND user_id = $2",
            tournament.id, user_id))
        return true;
    const std::string entry = secrets::make_id();
    // The charge comes before the row, so a player who can't pay leaves no trace among the
    // members. Without a fee, the ledger isn't touched.
    if (tournament.entry_fee > 0
        && _economy.charge(user_id, {.coins = tournament.entry_fee}, PLACE, entry) != Economy::DONE)
        return false;
    _database.run("INSERT INTO tournament_members (tournament_id, user_id, joined_at_ms, entry, device, lot) "
                  "VALUES ($1, $2, $3, $4, $5, $6)",
        tournament.id, user_id, _back_end.clock.unix_milliseconds(), entry, device, chance().next());
    // The database does the sum, as `tournament.pot` may be out of date: two fees of 50 on a pot
    // of 100 give 200 even if both callers had read 100. The caller's copy stays as it was.
    _database.run("UPDATE tournaments SET pot = pot + $1 WHERE id = $2", tournament.entry_fee, tournament.id);
    if (auto* phones = _back_end.find<SharedPhones>())
        phones->note_device(user_id, device);
    return true;
}

bool Tournaments::leave(const Tournament& tournament, const std::string& user_id)
{
    changed.emit();
    // Once the tournament has begun, the fee stays in the pot and the row is kept, so that the
    // player can return. An opponent may be waiting for them, and that wait has to be ended.
    if (tournament.state != Tournament::OPEN) {
        _database.run("UPDATE tournament_members SET has_left = 1 WHERE tournament_id = $1 AND user_id = $2",
            tournament.id, user_id);
        if (const auto seat = _rounds.seat_of(tournament, user_id))
            _end_vain_wait(tournament, seat->opponent_id);
        return false;
    }
    // The entry must be read before its row is deleted, because the refund is booked under it.
    // Without a row the method stops here, so leaving twice can't lower the pot twice.
    const auto entry = _database.first<std::string>(
        "SELECT entry FROM tournament_members WHERE tournament_id = $1 AND user_id = $2", tournament.id, user_id);
    if (!entry)
        return false;
    _database.run("DELETE FROM tournament_members WHERE tournament_id = $1 AND user_id = $2", tournament.id, user_id);
    _database.run("UPDATE tournaments SET pot = pot - $1 WHERE id = $2", tournament.entry_fee, tournament.id);
    // The suffix keeps the refund apart from the charge in the ledger: entry "abc" is paid back as
    // "abc:back".
    return tournament.entry_fee > 0
        && _economy.pay(user_id, {.coins = tournament.entry_fee}, PLACE, *entry + ":back") == Economy::DONE;
}

// This only marks an existing row, so checking in never makes anybody a member, and doing it again
// changes nothing.
void Tournaments::check_in(const Tournament& tournament, const std::string& user_id)
{
    _database.run("UPDATE tournament_members SET is_present = 1 WHERE tournament_id = $1 AND user_id = $2",
        tournament.id, user_id);
}
