/*
 * Stores players, their proofs and their sessions in the database, and keeps recently used tokens
 * in memory. A sign-in finds or creates the player by a proof and then opens a session; later
 * calls are identified by the token, first in `_known` and then in the database. Since `_known` is
 * asked first, whatever ends a session must remove it from there as well as from its table. Tokens
 * are stored and looked up by fingerprint, while the plain ones appear only in the reply.
 */
#include "server/accounts/accounts.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "game/shared/identity/made_up_name.h"

Accounts::Accounts(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // Later steps change what earlier ones have created, so their order matters.
    // `session_clearance` holds a single row, which starts at 0: the first clearance therefore
    // sees a gap of more than a day and begins to count anew.
    _database.lay_out("accounts",
        {R"(
        CREATE TABLE users (
            id TEXT PRIMARY KEY,
            username TEXT NOT NULL UNIQUE,
            display_name TEXT NOT NULL DEFAULT '',
            avatar_url TEXT NOT NULL DEFAULT '',
            location TEXT NOT NULL DEFAULT '',
            created_at BIGINT NOT NULL);
        CREATE TABLE proofs (
            provider TEXT NOT NULL,
            subject TEXT NOT NULL,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            password TEXT NOT NULL,
            PRIMARY KEY (provider, subject));
        CREATE INDEX proofs_of_user ON proofs (user_id);
        CREATE TABLE sessions (
            id TEXT PRIMARY KEY,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            token TEXT NOT NULL UNIQUE,
            expires_at BIGINT NOT NULL,
            refresh_token TEXT NOT NULL UNIQUE,
            refresh_expires_at BIGINT NOT NULL);
        CREATE INDEX sessions_of_user ON sessions (user_id);
        CREATE INDEX sessions_by_end ON sessions (refresh_expires_at);)",
            R"(
        ALTER TABLE users ADD COLUMN searched_name TEXT NOT NULL DEFAULT '';
        CREATE INDEX users_by_name ON users (searched_name);)",
            R"(
        CREATE TABLE session_clearance (last_at BIGINT NOT NULL, steady_since BIGINT NOT NULL);
        INSERT INTO session_clearance (last_at, steady_since) VALUES (0, 0);)",
            "UPDATE users SET searched_name = replace(replace(searched_name, 'œ', 'oe'), 'æ', 'ae');"});
    // Fills in the folded name for players who have a display name but no folded one yet, by
    // giving them their own name again.
    for (const auto& [id, display_name] : _database.all<std::string, std::string>(
             "SELECT id, display_name FROM users WHERE searched_name = '' AND display_name <> ''"))
        rename(id, display_name);
    _clearance.set(HOUR);
}

std::string KnownPlayer::name() const
{
    if (!display_name.empty())
        return display_name;
    // create() derives the user name from the id. If it still equals that, the player has never
    // got another one, and the readable form of the made-up name is shown.
    return username == MadeUpName::username(id) ? MadeUpName::shown(id) : username;
}

std::string player_name(const BackEnd& back_end, const std::string& user_id)
{
    const auto player = back_end.part<Accounts>().find(user_id);
    return player ? player->name() : "";
}

Json as_json(const KnownPlayer& player)
{
    return {{"id", player.id}, {"username", player.username}, {"display_name", player.display_name},
        {"avatar_url", player.avatar_url}, {"location", player.location}};
}

// ---------------------------------------------------------------------------------------------------------------------
// Players

std::optional<KnownPlayer> Accounts::find(const std::string& user_id) const
{
    const auto row = _database.first<std::string, std::string, std::string, std::string>(
        "SELECT username, display_name, avatar_url, location FROM users WHERE id = $1", user_id);
    if (!row)
        return {};
    const auto& [username, display_name, avatar_url, location] = *row;
    return KnownPlayer{user_id, username, display_name, avatar_url, location};
}

// Writes both columns together: search() looks only at the folded one, so a display name changed
// elsewhere would still be found under its old spelling.
void Accounts::rename(const std::string& user_id, const std::string& display_name)
{
    _database.run("UPDATE users SET display_name = $1, searched_name = $2 WHERE id = $3", display_name,
        folded(display_name), user_id);
}

std::vector<KnownPlayer> Accounts::search(const std::string& beginning, int most) const
{
    // Two queries: with a single one, SQLite would look at all names that begin like this and sort them, for a few
    // results.
    constexpr char HAS_ACCOUNT[] = "EXISTS (SELECT 1 FROM proofs WHERE user_id = users.id AND provider <> 'device')";
    // Turns "begins with" into a range that the index on `searched_name` can serve. For "an" it
    // reaches from "an" up to "an" plus the highest code point, so "anna" is inside and "ao" is
    // not.
    const std::string from = folded(beginning), to = from + "\U0010FFFF";
    auto ids =
        _database.all<std::string>(fmt::format("SELECT id FROM users WHERE username = $1 AND {}", HAS_ACCOUNT), from);
    // The exact user name comes first and is excluded here, so nobody is listed twice. It also
    // uses up a place: with `most` at 10 and one exact hit, 9 remain.
    for (const std::string& id : _database.all<std::string>(
             fmt::format("SELECT id FROM users WHERE searched_name >= $1 AND searched_name < $2 AND username <> $1 "
                         "AND {} ORDER BY searched_name, id LIMIT $3",
                 HAS_ACCOUNT),
             from, to, most - int(ids.size())))
        ids.push_back(id);
    std::vector<KnownPlayer> found;
    for (const std::string& id : ids)
        found.push_back(*find(id));
    return found;
}

void Accounts::remove(const std::string& user_id)
{
    // The order matters: listeners of `leaves` can still read the player's data, which the next
    // statement deletes, with proofs and sessions declared to go along by cascade.
    leaves.emit(user_id);
    _database.run("DELETE FROM users WHERE id = $1", user_id);
    // Without this, identify() would go on accepting the player's tokens from memory until they
    // expire.
    std::erase_if(_known, [&](const auto& entry) { return entry.second.asker.user_id == user_id; });
    _back_end.lines.close_all([&](const Line& line) { return line.asker.user_id == user_id; }, "signed out");
    deleted.emit(user_id);
}

std::string Accounts::owner_of(const Proof& proof) const
{
    return _database
        .first<std::string>(
            "SELECT user_id FROM proofs WHERE provider = $1 AND subject = $2", proof.provider, proof.subject)
        .value_or("");
}

// Gives "" both for an unknown proof and for one without a password, so callers that must tell
// these apart need owner_of().
std::string Accounts::password_of(const Proof& proof) const
{
    return _database
        .first<std::string>(
            "SELECT password FROM proofs WHERE provider = $1 AND subject = $2", proof.provider, proof.subject)
        .value_or("");
}

std::string Accounts::create(const Proof& proof, const std::string& password)
{
    const std::string id = secrets::make_id();
    // The player has to be inserted before the proof, whose `user_id` refers to this row.
    _database.run(
        "INSERT INTO users (id, username, created_at) VALUES ($1, $2, $3)", id, MadeUpName::username(id), _now());
    _database.run("INSERT INTO proofs (provider, subject, user_id, password) VALUES ($1, $2, $3, $4)", proof.provider,
        proof.subject, id, password);
    return id;
}

void Accounts::link(const std::string& user_id, const Proof& proof, const std::string& password)
{
    // A proof that already belongs to somebody stays with its owner, and the caller isn't told.
    _database.run("INSERT INTO proofs (provider, subject, user_id, password) VALUES ($1, $2, $3, $4) "
                  "ON CONFLICT (provider, subject) DO NOTHING",
        proof.provider, proof.subject, user_id, password);
}

void Accounts::unlink_device(const std::string& user_id, const std::string& device)
{
    // Anyone who isn't a guest has a proof other than the device, so the account stays reachable.
    // The proof's subject is the fingerprint of the device, not the plain value passed in.
    if (!is_guest(user_id))
        unlink(user_id, {"device", secrets::fingerprint(device)});
}

bool Accounts::unlink(const std::string& user_id, const Proof& proof)
{
    if (_database.first<int>("SELECT COUNT(*) FROM proofs WHERE user_id = $1", user_id) <= 1)
        return false;
    // The user id is part of the condition so that nobody can remove another player's proof. The
    // result is true even if no row matched.
    _database.run("DELETE FROM proofs WHERE user_id = $1 AND provider = $2 AND subject = $3", user_id, proof.provider,
        proof.subject);
    return true;
}

bool Accounts::is_guest(const std::string& user_id)
{
    // A player without any proof, or an unknown id, also counts as a guest.
    return !_database.first<int>("SELECT 1 FROM proofs WHERE user_id = $1 AND provider <> 'device'", user_id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Sessions

static Json _session(const std::string& user_id, const std::string& token, const std::string& refresh_token)
{
    return {
        {"user_id", user_id}, {"token", token}, {"expires_in", Accounts::TOKEN_LIFE}, {"refresh_token", refresh_token}};
}

Json Accounts::open_session(const std::string& user_id)
{
    // Skips the 9 sessions that last longest and closes the rest, which leaves room for the new
    // one: with 10 open, one is closed. SQLite accepts OFFSET only after a LIMIT, hence the 1000.
    for (const std::string& oldest : _database.all<std::string>(
             "SELECT id FROM sessions WHERE user_id = $1 ORDER BY refresh_expires_at DESC LIMIT 1000 OFFSET $2",
             user_id, MOST_SESSIONS - 1))
        close_session(oldest);
    const std::string token = secrets::make(), refresh_token = secrets::make();
    _database.run("INSERT INTO sessions (id, user_id, token, expires_at, refresh_token, refresh_expires_at) "
                  "VALUES ($1, $2, $3, $4, $5, $6)",
        secrets::make_id(), user_id, secrets::fingerprint(token), _now() + TOKEN_LIFE,
        secrets::fingerprint(refresh_token), _now() + REFRESH_LIFE);
    return _session(user_id, token, refresh_token);
}

std::optional<Json> Accounts::renew_session(const std::string& refresh_token)
{
    constexpr std::int64_t GRACE = 60; // for calls that are on their way with the former token
    // An expired refresh token is refused only if the clock has been steady for a day and the last
    // clearance lies within the past day. If the clock leaps a year ahead, `last_at` is too old;
    // if it leaps back, `last_at` lies in the future. Either way the token is still accepted.
    const auto row = _database.first<std::string, std::string, std::string, std::int64_t>(
        "SELECT user_id, id, token, expires_at FROM sessions WHERE refresh_token = $1 AND (refresh_expires_at > $2 OR "
        "NOT EXISTS (SELECT 1 FROM session_clearance WHERE steady_since <= $3 AND last_at BETWEEN $3 AND $2))",
        secrets::fingerprint(refresh_token), _now(), _now() - DAY);
    if (!row)
        return {};
    const auto& [user_id, session, former_token, former_end] = *row;
    // The update below removes the former token from the table, so it lives on in memory alone.
    // With an hour left it gets 60 seconds, with 10 seconds left it keeps those 10. This also
    // replaces a remembered entry, which would otherwise last until its former end.
    _remember(former_token, {{user_id, session}, std::min(former_end, _now() + GRACE)});
    const std::string token = secrets::make();
    // The end of the refresh token moves along, so a session lapses 90 days after its last
    // renewal, not after the sign-in.
    _database.run("UPDATE sessions SET token = $1, expires_at = $2, refresh_expires_at = $3 WHERE refresh_token = $4",
        secrets::fingerprint(token), _now() + TOKEN_LIFE, _now() + REFRESH_LIFE, secrets::fingerprint(refresh_token));
    return _session(user_id, token, refresh_token);
}

void Accounts::close_session(const std::string& session)
{
    _database.run("DELETE FROM sessions WHERE id = $1", session);
    // Forgets the remembered tokens too, including a former one in its grace period, and then
    // closes the open lines.
    std::erase_if(_known, [&](const auto& entry) { return entry.second.asker.session == session; });
    _back_end.lines.close_all([&](const Line& line) { return line.asker.session == session; }, "signed out");
}

/// Players who renew their session again and again leave many expired tokens, which are removed here.
const Accounts::Known& Accounts::_remember(const std::string& fingerprint, Known known)
{
    // Sweeps only when the map has grown enough, so that the cost is spread over many insertions.
    // If 800 entries survive, the next sweep comes at 1600; if 300 do, at 1000 again.
    if (_known.size() >= _next_clearance) {
        std::erase_if(_known, [&](const auto& entry) { return entry.second.expires_at <= _now(); });
        _next_clearance = std::max<std::size_t>(1000, 2 * _known.size());
    }
    // The returned reference survives later insertions, as unordered_map doesn't move its
    // elements, but not the removal of this entry.
    return _known[fingerprint] = std::move(known);
}

// The result points into `_known`, so use or copy it before anything closes the session or sweeps
// the map.
const Asker* Accounts::identify(std::string_view token)
{
    if (token.empty())
        return nullptr;
    const std::string fingerprint = secrets::fingerprint(token);
    const auto found = _known.find(fingerprint);
    const Known* known = found == _known.end() ? nullptr : &found->second;
    if (!known) {
        const auto row = _database.first<std::string, std::string, std::int64_t>(
            "SELECT user_id, id, expires_at FROM sessions WHERE token = $1", fingerprint);
        // Unknown tokens aren't remembered, so made-up ones can't fill the map.
        if (!row)
            return nullptr;
        const auto& [user_id, session, expires_at] = *row;
        known = &_remember(fingerprint, {{user_id, session}, expires_at});
    }
    // The end is checked at each call, because expired entries stay in the map until a sweep.
    return known->expires_at > _now() ? &known->asker : nullptr;
}

/// Deletes expired sessions, but only once the clock has run steadily for a day: one that is wrong for a while must not
/// sign anybody out for good. The database remembers since when it runs, as a server may be restarted every day.
void Accounts::_clear_expired()
{
    const std::int64_t now = _now();
    // Has to run before `last_at` is overwritten, as it compares the previous run with now. A run
    // an hour ago leaves `steady_since` alone; one in the future or more than a day ago starts the
    // count anew.
    _database.run("UPDATE session_clearance SET steady_since = $1 WHERE last_at > $1 OR last_at < $2", now, now - DAY);
    _database.run("UPDATE session_clearance SET last_at = $1", now);
    _database.run("DELETE FROM sessions WHERE refresh_expires_at <= $1 "
                  "AND EXISTS (SELECT 1 FROM session_clearance WHERE steady_since <= $2)",
        now, now - DAY);
    // Sets the alarm for the next run, which keeps the hourly clearance going.
    _clearance.set(HOUR);
}
