/*
 * Keeps the operator's sanctions with the time at which each ends, and tells players when one
 * begins or is lifted. A sanction ends by itself: `silence_of` compares its end with the clock,
 * and `why_not` uses that answer to keep suspended players out of matches.
 */
#include "server/safety/sanctions.h"
#include "server/notifications/notifications.h"

Sanctions::Sanctions(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // One row for each kind of sanction, so a silence and a suspension can run side by side with
    // different ends.
    _database.lay_out("sanctions", {R"(
        CREATE TABLE sanctions (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            silence BIGINT NOT NULL,
            until_ms BIGINT NOT NULL,
            PRIMARY KEY (user_id, silence));)"});
}

Silences::Silence Sanctions::silence_of(const std::string& user_id) const
{
    // Of the sanctions still running, the one with the highest number counts, so the values of
    // `Silence` must rise with their severity.
    return Silence(_database
            .first<int>("SELECT MAX(silence) FROM sanctions WHERE user_id = $1 AND until_ms > $2", user_id,
                _back_end.clock.unix_milliseconds())
            .value_or(NONE));
}

void Sanctions::impose(const std::string& user_id, Silence silence, int days, const std::string& reason)
{
    // 64 bits are needed: 25 days are 2,160,000,000 ms, more than a 32-bit int can hold.
    constexpr std::int64_t DAY_MS = 24 * 3600 * 1000;
    const std::int64_t until_ms = _back_end.clock.unix_milliseconds() + days * DAY_MS;
    // A new ruling of the same kind replaces the end, so it can also shorten a sanction.
    _database.run("INSERT INTO sanctions (user_id, silence, until_ms) VALUES ($1, $2, $3) "
                  "ON CONFLICT (user_id, silence) DO UPDATE SET until_ms = excluded.until_ms",
        user_id, int(silence), until_ms);
    // Turns a date such as "2031-04-09" into "09/04/2031".
    const std::string date = iso_time(until_ms);
    const std::string day = fmt::format("{}/{}/{}", date.substr(8, 2), date.substr(5, 2), date.substr(0, 4));
    const char* consequence = silence == SUSPENDED ? "Ton compte est suspendu" : "Tu ne peux plus écrire aux autres";
    _back_end.part<Notifications>().send(user_id,
        {.code = NotificationCode::SYSTEM,
            .subject = fmt::format("{} jusqu'au {}", consequence, day),
            // The value of "actorName" isn't translated.
            .content = {{"body", reason}, {"actorName", day}}});
}

bool Sanctions::lift(const std::string& user_id)
{
    // Ends every kind at once. Rows that have already run out aren't counted, so nobody is told of
    // a sanction that was over anyway.
    const int lifted = _database.run(
        "DELETE FROM sanctions WHERE user_id = $1 AND until_ms > $2", user_id, _back_end.clock.unix_milliseconds());
    if (lifted > 0)
        _back_end.part<Notifications>().send(user_id,
            {.code = NotificationCode::SYSTEM, .subject = "Tu peux de nouveau jouer et écrire à tout le monde"});
    return lifted > 0;
}
