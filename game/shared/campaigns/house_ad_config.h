#pragma once
#include "engine/files/record.h"

/// How the game fetches, stores and shows its own advertisements, from `resources/campaigns/house_ad_config`.
///
/// An address that begins with "/" is on the server that the player uses. An address that is empty or begins with
/// "TODO_" is not configured.
struct HouseAdConfig {
    std::string manifest_url = "TODO_HOUSE_ADS_MANIFEST_URL"; ///< the list of campaigns
    std::string telemetry_url = "TODO_HOUSE_ADS_TELEMETRY_URL"; ///< receives how often each campaign was seen
    std::string geo_url = "TODO_HOUSE_ADS_GEO_URL"; ///< returns the player's country

    double request_timeout_seconds = 10, video_timeout_seconds = 90;
    bool refresh_on_screen_open = true;
    int max_campaigns = 50;
    int max_impressions_per_day = 6; ///< 0: no limit
    int min_seconds_between_ads = 120;
    int telemetry_min_seconds_between_flushes = 300;
    int geo_cache_max_age_days = 7;

    // Simple names in the player's folder
    std::string cache_filename = "house_ads_manifest.json";
    std::string state_filename = "house_ads_state.json";
    std::string media_cache_dirname = "house_ads_media";

    bool prefetch_media = true, prefetch_video = true; ///< videos are only played from the player's folder
    int media_cache_max_files = 12;
    double media_max_size_mb = 4, video_max_size_mb = 12; ///< in MiB

    void read(Record& from);
    static HouseAdConfig load();

    bool is_configured() const { return _is_address(manifest_url); }
    bool is_telemetry_configured() const { return _is_address(telemetry_url); }
    bool is_geo_configured() const { return _is_address(geo_url); }
    std::int64_t media_max_bytes() const { return std::int64_t(media_max_size_mb * 1024 * 1024); }
    std::int64_t video_max_bytes() const { return std::int64_t(video_max_size_mb * 1024 * 1024); }

    /// Returns everything that is wrong with the settings, in French for the log.
    std::vector<std::string> validate() const;
    /// Replaces names that could lead to other files by their defaults.
    void mend_names();

private:
    static bool _is_address(const std::string& address);
};
