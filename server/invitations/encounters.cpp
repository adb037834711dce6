/*
 * Keeps one row for each pair of human players who began a match together, and reports for seven
 * days that they have met. Writing and asking both put the smaller id first, so that row answers
 * for either order.
 */
#include "server/invitations/encounters.h"

static constexpr std::int64_t DAY = 24 * 3600, MEMORY_MS = 7 * DAY * 1000;

Encounters::Encounters(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // The primary key leads with `one_id`; the extra index lets the cascade find rows by
    // `other_id`.
    _database.lay_out("encounters", {R"(
        CREATE TABLE encounters (
            one_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            other_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            met_at_ms BIGINT NOT NULL,
            PRIMARY KEY (one_id, other_id));
        CREATE INDEX encounters_of_other ON encounters (other_id);)"});
    back_end.provide<MatchExtra>(*this);
    _forget_old();
}

bool Encounters::have_met(const std::string& one, const std::string& other) const
{
    const auto& [first, second] = std::minmax(one, other);
    return _database
        .first<int>("SELECT 1 FROM encounters WHERE one_id = $1 AND other_id = $2 AND met_at_ms > $3", first, second,
            _back_end.clock.unix_milliseconds() - MEMORY_MS)
        .has_value();
}

void Encounters::begins(const MatchFacts& match)
{
    for (const auto& one : match.players)
        for (const auto& other : match.players)
            if (one.user_id < other.user_id && !one.is_computer && !other.is_computer)
                _database.run("INSERT INTO encounters (one_id, other_id, met_at_ms) VALUES ($1, $2, $3) "
                              "ON CONFLICT (one_id, other_id) DO UPDATE SET met_at_ms = excluded.met_at_ms",
                    one.user_id, other.user_id, match.began_at_ms);
}

void Encounters::_forget_old()
{
    // Deletes only rows that `have_met` already ignores, so a late clearance changes no answer.
    _database.run("DELETE FROM encounters WHERE met_at_ms <= $1", _back_end.clock.unix_milliseconds() - MEMORY_MS);
    _clearance.set(DAY);
}
