#pragma once
#include "engine/base/json.h"

/// One of the game's own advertisements: a picture or a video that is watched for coins, or the banner of an event.
struct HouseAdCampaign {
    static constexpr std::string_view PLACEMENT_REWARDED = "rewarded", PLACEMENT_EVENT_BANNER = "event_banner";

    std::string campaign_id;
    std::string title; ///< for operators; players don't see it
    std::string media_type = "image"; ///< or "video"
    std::string media_url; ///< a video is named after the hash of its content
    std::string media_url_wide; ///< a banner for wide screens
    std::string media_orientation; ///< "portrait", "landscape", "square" or ""
    std::string click_url; ///< opened by a tap on the advertisement; empty: nothing
    std::string reward_type = "coins";
    int reward_amount = 0;
    int min_watch_seconds = 0;
    std::vector<std::string> platforms; ///< "pc", "android", "ios"; empty: all
    std::vector<std::string> countries; ///< "SN", "FR"; empty: all
    bool exclude_payers = false; ///< without effect, as the game doesn't know who has paid
    int weight = 1; ///< how often it is chosen; of several banners, the heaviest comes first
    int daily_cap = 0; ///< most views a day on one device; 0: no limit
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds, both included; 0: no limit
    bool enabled = true;
    std::string sector;
    std::string exclusivity = "none"; ///< "restricted" or "total" within its sector
    std::string placement{PLACEMENT_REWARDED};
    std::string event_id; ///< the event whose page shows the banner

    /// Missing and invalid values get their defaults.
    static HouseAdCampaign from_dict(const Json& entry);
    /// Returns why the campaign can't be used, or an empty list if it can. The game logs the reasons in French, the
    /// server in English.
    enum class LogLanguage { FRENCH, ENGLISH };
    std::vector<std::string> validate(LogLanguage language = LogLanguage::FRENCH) const;
    bool is_in_window(std::int64_t unix_seconds) const;
    bool is_video() const { return media_type == "video"; }
};
