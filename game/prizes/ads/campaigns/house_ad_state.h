#pragma once
#include "engine/base/json.h"
#include <map>

/// How often a campaign was seen.
struct HouseAdStats {
    std::int64_t impressions = 0, completions = 0, clicks = 0;
    std::int64_t watch_ms = 0; ///< only for videos

    static HouseAdStats from_json(const Json& row);
    Json to_json() const;
    HouseAdStats& operator+=(const HouseAdStats& more);
};

/// What the game saves about its own advertisements.
struct HouseAdState {
    using Rows = std::map<std::string, HouseAdStats>; ///< by campaign

    std::string last_campaign_id; ///< isn't shown twice in a row
    Rows stats; ///< since the game was installed
    std::string day; ///< the day of the next three values, in UTC
    int day_total = 0;
    std::map<std::string, int> day_by_campaign;
    std::int64_t last_impression_unix = 0;

    std::string device_id; ///< random, and not linked to the player
    std::map<std::string, Rows> pending_telemetry; ///< by day: not sent yet, or of the current day
    std::int64_t last_telemetry_flush_unix = 0;
    std::string geo_country; ///< two letters, as the server has located the device; "" if unknown
    std::int64_t geo_country_fetched_unix = 0;

    static HouseAdState from_json(const Json& document);
    Json to_json() const;
    Json pending_to_json() const;
};
