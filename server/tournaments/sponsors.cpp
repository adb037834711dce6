/*
 * Stores at most one sponsor with its banner for each tournament and checks whether a picture can
 * serve as one. A proposal enters as PENDING through propose(), shows up in pending() and gets its
 * status from answer(). Lists leave the banner out, and banner_of() reads it by itself. fault_in()
 * works on the picture alone and doesn't touch the database.
 */
#include "server/tournaments/sponsors.h"
#include "engine/base/secrets.h"
#include "engine/images/codec.h"
#include "server/faces/pictures.h"

Sponsors::Sponsors(BackEnd& back_end) : _database(back_end.database)
{
    // The banner comes last, so that SQLite needn't go through it when lists are read.
    _database.lay_out("tournament sponsors", {R"(
        CREATE TABLE tournament_sponsors (
            tournament_id TEXT PRIMARY KEY REFERENCES tournaments (id) ON DELETE CASCADE,
            name TEXT NOT NULL,
            link TEXT NOT NULL,
            ref TEXT NOT NULL,
            status TEXT NOT NULL,
            reason TEXT NOT NULL,
            banner TEXT NOT NULL);)"});
}

std::string Sponsors::fault_in(std::string_view banner)
{
    constexpr ImageLimits LIMITS{.side = 1200, .pixels = 1200 * 600};
    constexpr int MIN_WIDTH = 300, MIN_HEIGHT = 100, MAX_HEIGHT = 600;
    constexpr double NARROWEST = 1.5, WIDEST = 5;
    // The checks go from cheap to costly: byte size, then format and measurements, and the full
    // decoding last.
    if (banner.size() > MOST_BYTES)
        return "banner_too_large";
    const ImageInfo info = measure_image(banner);
    if (info.format != ImageFormat::WEBP || !Pictures::is_bare(banner))
        return "invalid_banner";
    if (info.width < MIN_WIDTH || info.height < MIN_HEIGHT)
        return "banner_too_small";
    // The height is at least 100 here, so the division can't fail. A banner of 1200 x 400 has a
    // ratio of 3 and passes, while 600 x 600 has 1 and doesn't.
    const double ratio = double(info.width) / info.height;
    if (info.width > LIMITS.side || info.height > MAX_HEIGHT || ratio < NARROWEST || ratio > WIDEST)
        return "invalid_banner_size";
    // Finds pictures whose measurements are fine but whose contents can't be decoded.
    return decode_image(banner, LIMITS).is_empty() ? "invalid_banner" : "";
}

std::vector<Sponsors::Sponsor> Sponsors::_all(const std::string& condition, const std::string& value) const
{
    // The condition becomes part of the SQL text, so it must be a constant that uses $1. Only the
    // value is bound.
    std::vector<Sponsor> all;
    for (const auto& [tournament_id, name, link, ref, status, reason] :
        _database.all<std::string, std::string, std::string, std::string, std::string, std::string>(
            "SELECT tournament_id, name, link, ref, status, reason FROM tournament_sponsors WHERE " + condition
                + " ORDER BY tournament_id",
            value))
        all.push_back({tournament_id, name, link, ref, status, reason});
    return all;
}

std::optional<Sponsors::Sponsor> Sponsors::of_tournament(const std::string& tournament_id) const
{
    const auto found = _all("tournament_id = $1", tournament_id);
    return found.empty() ? std::nullopt : std::optional(found[0]);
}

std::vector<Sponsors::Sponsor> Sponsors::pending() const
{
    return _all("status = $1", "PENDING");
}

std::string Sponsors::banner_of(const std::string& tournament_id) const
{
    return _database
        .first<std::string>("SELECT banner FROM tournament_sponsors WHERE tournament_id = $1", tournament_id)
        .value_or("");
}

void Sponsors::propose(const Sponsor& sponsor, const std::string& banner)
{
    // Removing the old row first means that a changed sponsor has to be accepted again, and the
    // new ref tells its banner from the former one. The status and ref in the argument are
    // ignored.
    _database.run("DELETE FROM tournament_sponsors WHERE tournament_id = $1", sponsor.tournament_id);
    _database.run("INSERT INTO tournament_sponsors (tournament_id, name, link, ref, status, reason, banner) "
                  "VALUES ($1, $2, $3, $4, 'PENDING', '', $5)",
        sponsor.tournament_id, sponsor.name, sponsor.link, secrets::make_id(), banner);
}

void Sponsors::answer(const std::string& tournament_id, bool is_accepted, const std::string& reason)
{
    _database.run("UPDATE tournament_sponsors SET status = $1, reason = $2 WHERE tournament_id = $3",
        is_accepted ? "ACCEPTED" : "REFUSED", reason, tournament_id);
}
