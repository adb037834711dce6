/*
 * Converts the saved counts and settings to JSON and back. The rows of counts have one pair of
 * helpers, used both for the totals and for each day of the pending telemetry. The pending part
 * can also be converted alone, and `to_json` uses the same method for it, so both have the same
 * form.
 */
#include "game/prizes/ads/campaigns/house_ad_state.h"
#include "engine/base/text.h"

HouseAdStats HouseAdStats::from_json(const Json& row)
{
    // A negative watch time in the file is raised to 0; the other counts are taken as they are.
    return {int_in(row, "impressions"), int_in(row, "completions"), int_in(row, "clicks"),
        std::max<std::int64_t>(int_in(row, "watch_ms"), 0)};
}

Json HouseAdStats::to_json() const
{
    Json row{{"impressions", impressions}, {"completions", completions}, {"clicks", clicks}};
    if (watch_ms > 0)
        row["watch_ms"] = watch_ms;
    return row;
}

HouseAdStats& HouseAdStats::operator+=(const HouseAdStats& more)
{
    // Adds field by field, so a row with only `clicks` set to 1 leaves the other counts unchanged.
    impressions += more.impressions;
    completions += more.completions;
    clicks += more.clicks;
    watch_ms += more.watch_ms;
    return *this;
}

static HouseAdState::Rows _rows_in(const Json& document)
{
    HouseAdState::Rows rows;
    // Anything but an object gives no rows, so a damaged entry can't stop the rest from loading.
    if (document.is_object())
        for (const auto& [id, row] : document.items())
            rows[id] = HouseAdStats::from_json(row);
    return rows;
}

static Json _as_json(const HouseAdState::Rows& rows)
{
    // Starts as an object, so that an empty map is saved as {} and not as null.
    Json document = Json::object();
    for (const auto& [id, row] : rows)
        document[id] = row.to_json();
    return document;
}

HouseAdState HouseAdState::from_json(const Json& document)
{
    HouseAdState state;
    state.last_campaign_id = text_in(document, "last_campaign_id");
    state.stats = _rows_in(dictionary_in(document, "stats"));
    state.day = text_in(document, "day");
    state.day_total = int32_in(document, "day_total");
    for (const auto& [id, count] : dictionary_in(document, "day_by_campaign").items())
        state.day_by_campaign[id] = int32_in(dictionary_in(document, "day_by_campaign"), id);
    state.last_impression_unix = int_in(document, "last_impression_unix");
    state.device_id = text_in(document, "device_id");
    // Two levels: the day, then the campaigns counted on it.
    for (const auto& [day, rows] : dictionary_in(document, "pending_telemetry").items())
        state.pending_telemetry[day] = _rows_in(rows);
    state.last_telemetry_flush_unix = int_in(document, "last_telemetry_flush_unix");
    // Stored in capitals, whatever the file holds, so "fr" becomes "FR".
    state.geo_country = upper(text_in(document, "geo_country"));
    state.geo_country_fetched_unix = int_in(document, "geo_country_fetched_unix");
    return state;
}

Json HouseAdState::pending_to_json() const
{
    Json pending = Json::object();
    for (const auto& [day, rows] : pending_telemetry)
        pending[day] = _as_json(rows);
    return pending;
}

Json HouseAdState::to_json() const
{
    constexpr int VERSION = 3;
    // The keys must stay the same as in `from_json`: if one is renamed here alone, its value is
    // lost at the next start.
    return {{"version", VERSION}, {"last_campaign_id", last_campaign_id}, {"stats", _as_json(stats)}, {"day", day},
        {"day_total", day_total}, {"day_by_campaign", day_by_campaign}, {"last_impression_unix", last_impression_unix},
        {"device_id", device_id}, {"pending_telemetry", pending_to_json()},
        {"last_telemetry_flush_unix", last_telemetry_flush_unix}, {"geo_country", geo_country},
        {"geo_country_fetched_unix", geo_country_fetched_unix}};
}
