#pragma once
#include "engine/base/json.h"
#include <map>

/// How often something was seen.
struct HouseAdStats {
    std::int64_t impressions = 0, completions = 0, clicks = 0;
    std::int64_t watch_ms = 0; ///< of films

    static HouseAdStats from_json(const Json& row);
    Json to_json() const;
    HouseAdStats& operator+=(const HouseAdStats& more);
};

/// What the game remembers of its own advertisements from one run to the next.
struct HouseAdState {
    using Rows = std::map<std::string, HouseAdStats>; ///< by campaign

    std::string last_campaign_id; ///< not to be shown again at once
    Rows stats; ///< since the beginning
    std::string day; ///< in UTC, to which these three belong
    int day_total = 0;
    std::map<std::string, int> day_by_campaign;
    std::int64_t last_impression_unix = 0;

    std::string device_id; ///< a random one, nobody's name
    std::map<std::string, Rows> pending_telemetry; ///< by day: not told yet, or of a day that goes on
    std::int64_t last_telemetry_flush_unix = 0;
    std::string geo_country;
    std::int64_t geo_country_fetched_unix = 0;

    static HouseAdState from_json(const Json& document);
    Json to_json() const;
    Json pending_to_json() const;
};
