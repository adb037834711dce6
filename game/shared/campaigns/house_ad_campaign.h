#pragma once
#include "engine/base/json.h"

/// One advertisement of the game's own: a picture or a film that is watched for coins, or the banner of an event.
struct HouseAdCampaign {
    static constexpr std::string_view PLACEMENT_REWARDED = "rewarded", PLACEMENT_EVENT_BANNER = "event_banner";

    std::string campaign_id;
    std::string title; ///< for those who run it; nobody sees it
    std::string media_type = "image"; ///< or "video"
    std::string media_url; ///< a film's own name is the print of its content
    std::string media_url_wide; ///< a banner for wide screens
    std::string media_orientation; ///< "portrait", "landscape", "square" or nothing
    std::string click_url; ///< where a press on it leads; empty: nowhere
    std::string reward_type = "coins";
    int reward_amount = 0;
    int min_watch_seconds = 0;
    std::vector<std::string> platforms; ///< "pc", "android", "ios"; empty: all
    std::vector<std::string> countries; ///< "SN", "FR"; empty: all
    bool exclude_payers = false;
    int weight = 1; ///< how often it is drawn, and how far in front a banner stands
    int daily_cap = 0; ///< times a day on one device; 0: as often as any
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds, both within; 0: no bound
    bool enabled = true;
    std::string sector;
    std::string exclusivity = "none"; ///< "restricted" or "total" within its sector
    std::string placement{PLACEMENT_REWARDED};
    std::string event_id; ///< whose page shows the banner

    /// Whatever is missing or makes no sense has its default.
    static HouseAdCampaign from_dict(const Json& entry);
    /// Why it cannot be used, in French and for the log; empty when it can.
    std::vector<std::string> validate() const;
    bool is_in_window(std::int64_t unix_seconds) const;
    bool is_video() const { return media_type == "video"; }
};
