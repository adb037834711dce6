/*
 * Serves campaigns to games and stores how often they were seen. The folder is read once at the
 * start; after that an alarm compares its state regularly and has a changed folder read in the
 * background. The result replaces _published as a whole, so the manifest, the media and the ids
 * accepted in reports come from the same reading. Reports become rows of ad_views, one for each
 * day, campaign and device, which `figures` adds up.
 */
#include "server/ads/house_ads.h"
#include "engine/base/log.h"
#include "server/base/call.h"

// Two checks in a row must see the same state, so a change is picked up some 10 to 20 seconds
// after the last edit.
static constexpr double SECONDS_BETWEEN_CHECKS = 10;
// Older rows are deleted and older days in reports skipped. The call "ad_figures" accepts up to
// the same number of days.
static constexpr int DAYS_KEPT = 100;

// An empty path stays empty; with "ads" appended, it would mean a folder in the working directory.
static std::filesystem::path _folder_in(const std::filesystem::path& data)
{
    return data.empty() ? data : data / "ads";
}

HouseAds::HouseAds(BackEnd& back_end) : _back_end(back_end), _folder(_folder_in(back_end.settings.folder))
{
    // Without a folder no alarm is set either, and the manifest stays an empty list.
    if (_folder.empty())
        return;
    // Read only here, so changed lists of countries take effect when the back end starts again.
    for (const char* const list : {"countries", "countries6"})
        _countries.read(_folder / list);
    // Not in the background: if the list were empty for a moment, games would delete the files that they have.
    _seen = _read = CampaignFolder::state_of(_folder);
    // The state was taken before this reading, so a file that changes meanwhile still differs from
    // _read and is noticed later.
    publish(CampaignFolder::read(_folder));
    _next_check.set(SECONDS_BETWEEN_CHECKS);
}

void HouseAds::publish(CampaignFolder found)
{
    _published = std::move(found);
    for (const std::string& fault : _published.faults)
        log_warning("HouseAds: ads/{}", fault);
}

void HouseAds::_read_if_changed()
{
    // An alarm rings once. Setting it before the early return keeps the checks going.
    _next_check.set(SECONDS_BETWEEN_CHECKS);
    const std::string state = CampaignFolder::state_of(_folder);
    // Stores the new state and compares the previous one with it. If checks see A, B, B, the
    // second finds the folder in motion and the third reads it.
    const bool is_at_rest = std::exchange(_seen, state) == state;
    if (!is_at_rest || _read == state)
        return;
    // Set before the work starts, so that the next check doesn't start the same reading again.
    _read = state;
    const auto found = std::make_shared<CampaignFolder>();
    // The work gets its own copy of the path and a shared result; `this` is touched only in the
    // second function, on the back end's thread.
    _back_end.background().run(
        Background::HEAVY, [folder = _folder, found] { *found = CampaignFolder::read(folder); },
        [this, found] { publish(std::move(*found)); });
}

// ---------------------------------------------------------------------------------------------------------------------
// Requests of games

static Page _json(std::string text, int status = 200)
{
    return {status, std::move(text), "application/json"};
}

static std::string _type_of(const std::string& name)
{
    return name.ends_with(".ogv") ? "video/ogg"
        : name.ends_with(".png")  ? "image/png"
        : name.ends_with(".webp") ? "image/webp"
                                  : "image/jpeg";
}

Page HouseAds::answer(const PageRequest& request)
{
    constexpr std::string_view HERE = "/ads/", MEDIA = "media/";
    if (!request.target.starts_with(HERE))
        return {404};
    const std::string path = request.target.substr(HERE.size());
    // Comes before any other work, so unknown paths below "/ads/" use up the allowance too.
    if (!_readings.take(request.address, _back_end.clock.milliseconds()))
        return _json(R"({"message":"rate_limited"})", 429);
    if (request.method == "POST" && path == "telemetry") {
        const Reply reply = _note_views(parse_json(request.body).value_or(Json()), request.address);
        return reply.refusal.empty() ? _json("{}") : _json(to_text({{"message", reply.refusal}}), reply.status);
    }
    if (request.method != "GET")
        return {404};
    if (path == "manifest")
        return _json(_published.manifest);
    if (path == "country")
        return _json(to_text({{"country", _countries.country_of(request.address)}}));
    // The requested name is only looked up in the map and never made into a path, so nothing but
    // published media can be fetched.
    const auto found =
        path.starts_with(MEDIA) ? _published.media.find(path.substr(MEDIA.size())) : _published.media.end();
    return found == _published.media.end() ? Page{404} : Page{.type = _type_of(path), .file = found->second};
}

// ---------------------------------------------------------------------------------------------------------------------
// How often campaigns were seen

std::string HouseAds::_day(int days_ago) const
{
    constexpr std::int64_t DAY_MS = 86'400'000;
    // Keeps the date, as in "2027-02-14". Such texts sort like the days they name, which the
    // comparisons here and in SQL rely on. -1 gives tomorrow.
    return iso_time(_back_end.clock.unix_milliseconds() - days_ago * DAY_MS).substr(0, 10);
}

Reply HouseAds::_note_views(const Json& report, const std::string& address)
{
    constexpr std::size_t MOST_ID = 64;
    constexpr std::int64_t MOST_SEEN = 1000, LONGEST_WATCH_MS = 86'400'000;
    const std::string device = text_in(report, "device_id"), platform = text_in(report, "platform").substr(0, 16);
    if (device.empty() || device.size() > MOST_ID)
        return refuse("malformed");
    const std::string oldest = _day(DAYS_KEPT), newest = _day(-1); // the clocks of devices may be wrong
    return _back_end.calls.together([&] {
        Database& database = _back_end.database;
        // Deleting is final: if the clock had leapt ahead by mistake, valid counts would be lost.
        // So it waits until the clock is trusted.
        if (_back_end.seconds_in_doubt() <= 0)
            database.run("DELETE FROM ad_views WHERE day < $1", oldest);
        for (const auto& [day, campaigns] : dictionary_in(report, "days").items()) {
            // The length is compared first, because dates only sort correctly as text if written
            // in full; "2027-2-14" is skipped.
            if (day.size() != oldest.size() || day < oldest || day > newest)
                continue;
            for (const auto& [campaign, views] : campaigns.items()) {
                if (!_published.names.contains(campaign))
                    continue;
                // Counts each row, not each report, as one report can hold many days and
                // campaigns.
                if (!_rows.take(address, _back_end.clock.milliseconds()))
                    return refuse("rate_limited", 429);
                const auto count = [&views = views](const char* name, std::int64_t most) {
                    return std::clamp<std::int64_t>(int_in(views, name), 0, most);
                };
                // Devices send totals for the day, so a new report overwrites the row: 3
                // impressions and later 5 make 5, not 8. Sending a report twice changes nothing.
                database.run("INSERT INTO ad_views (day, campaign_id, device_id, platform, impressions, completions, "
                             "clicks, watch_ms) VALUES ($1, $2, $3, $4, $5, $6, $7, $8) "
                             "ON CONFLICT (day, campaign_id, device_id) DO UPDATE SET impressions = "
                             "excluded.impressions, completions = excluded.completions, clicks = excluded.clicks, "
                             "watch_ms = excluded.watch_ms",
                    day, campaign, device, platform, count("impressions", MOST_SEEN), count("completions", MOST_SEEN),
                    count("clicks", MOST_SEEN), count("watch_ms", LONGEST_WATCH_MS));
            }
        }
        return Reply();
    });
}

// Today is included: on 2027-02-14, 7 days means later than 2027-02-07, that is the 8th to the
// 14th. Devices are counted as distinct, since each has a row for every day.
Json HouseAds::figures(int days) const
{
    Json campaigns = Json::object();
    for (const auto& [id, devices, impressions, completions, clicks, watch_ms] :
        _back_end.database.all<std::string, std::int64_t, std::int64_t, std::int64_t, std::int64_t, std::int64_t>(
            "SELECT campaign_id, COUNT(DISTINCT device_id), SUM(impressions), SUM(completions), SUM(clicks), "
            "SUM(watch_ms) FROM ad_views WHERE day > $1 GROUP BY campaign_id ORDER BY campaign_id",
            _day(days)))
        campaigns[id] = {{"devices", devices}, {"impressions", impressions}, {"completions", completions},
            {"clicks", clicks}, {"watch_seconds", watch_ms / 1000}};
    return campaigns;
}
