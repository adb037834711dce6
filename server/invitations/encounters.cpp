#include "server/invitations/encounters.h"
#include "server/live/live_figures.h"

static constexpr std::int64_t DAY = 24 * 3600, MEMORY_MS = 7 * DAY * 1000;

Encounters::Encounters(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    _database.lay_out("encounters", {R"(
        CREATE TABLE encounters (
            one_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            other_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            met_at_ms BIGINT NOT NULL,
            PRIMARY KEY (one_id, other_id));
        CREATE INDEX encounters_of_other ON encounters (other_id);)"});
    back_end.part<LiveFigures>().match_changed.connect(this, &Encounters::_note);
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

void Encounters::_note(const std::string& user_id)
{
    const auto& figures = _back_end.part<LiveFigures>();
    const std::string match_id = figures.match_of(user_id);
    if (match_id.empty())
        return;
    for (const std::string& met : figures.players_of(match_id)) {
        const auto& [first, second] = std::minmax(user_id, met);
        if (met != user_id)
            _database.run("INSERT INTO encounters (one_id, other_id, met_at_ms) VALUES ($1, $2, $3) "
                          "ON CONFLICT (one_id, other_id) DO UPDATE SET met_at_ms = excluded.met_at_ms",
                first, second, _back_end.clock.unix_milliseconds());
    }
}

void Encounters::_forget_old()
{
    _database.run("DELETE FROM encounters WHERE met_at_ms <= $1", _back_end.clock.unix_milliseconds() - MEMORY_MS);
    _clearance.set(DAY);
}
