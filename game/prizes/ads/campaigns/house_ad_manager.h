#pragma once
#include "engine/base/flow.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/images/codec.h"
#include "engine/scene/node.h"
#include "game/prizes/ads/campaigns/house_ad_media.h"
#include "game/prizes/ads/campaigns/house_ad_state.h"
#include "game/prizes/ads/campaigns/video_guard.h"
#include "game/shared/campaigns/house_ad_config.h"
#include "game/shared/campaigns/house_ad_manifest.h"

class Texture;
struct HttpReply;

/// Manages the game's own advertisements: fetches them, chooses the one that the player sees next, and counts how often
/// each was seen.
///
/// The back end sends the list of campaigns. Their pictures and videos are fetched before they are needed. If none of
/// them can be shown, there is still the built-in campaign, a picture of the game.
class HouseAdManager : public Node {
public:
    /// Shared with the views that show it; may be null.
    using Campaign = std::shared_ptr<const HouseAdCampaign>;

    static constexpr std::string_view BUILTIN_CAMPAIGN_ID = "builtin_tamo_ludo";
    static constexpr int BUILTIN_REWARD_COINS = 20, BUILTIN_MIN_WATCH_SECONDS = 5;
    static constexpr std::int64_t WATCH_MS_PER_VIEW_MAX = 600'000;
    /// No campaign needs larger pictures.
    static constexpr ImageLimits IMAGE_LIMITS{.side = 4096, .pixels = 8'000'000, .scans = 30, .enough = 1920};

    // Rewarded advertisements
    /// True if a campaign can be shown now, within the day's limits. Always false during a match.
    bool is_available() { return !_eligible_campaigns().empty(); }
    /// Returns the campaign to show next, or null if none is available.
    Campaign select_campaign();
    /// Used when the player asks for an advertisement. Never returns null.
    Campaign select_campaign_for_request();
    /// Returns null if the campaign can't be shown now.
    Campaign get_campaign(const std::string& campaign_id);
    static Campaign builtin_campaign();
    static bool is_builtin(const Campaign& campaign)
    {
        return campaign && campaign->campaign_id == BUILTIN_CAMPAIGN_ID;
    }

    /// Returns the built-in campaign's file. If this is empty, the network's advertisements are offered instead.
    std::filesystem::path builtin_picture() const;
    std::string builtin_texture_path = "pictures/ads/builtin_tamo_ludo.png"; ///< the path of an asset

    // Banners on the page of an event
    /// Sorted by weight, the highest first.
    std::vector<Campaign> get_event_banner_campaigns(const std::string& event_id) const;
    /// Returns the first of them, or null if there is none.
    Campaign get_event_banner_campaign(const std::string& event_id) const;

    // Pictures and videos
    /// Returns a campaign's file on this device, or an empty path if it isn't there. `wide` is the banner for wide
    /// screens.
    std::filesystem::path get_cached_media_path(const Campaign& campaign, bool wide = false) const;
    /// Returns null if the file isn't there or can't be read.
    std::shared_ptr<Texture> load_cached_texture(const Campaign& campaign, bool wide = false) const;
    /// Returns the full address of a campaign's picture or video, or "" while the server's address is unknown.
    std::string address_of(const std::string& media_url) const;
    /// Call before a video starts. This is saved, as the video may crash the game.
    void begin_video_attempt(const Campaign& campaign);
    /// Call when the video has ended. `clean` is false if it couldn't be played: it is then never shown again.
    void end_video_attempt(bool clean);
    /// Call if a campaign couldn't be shown. Its picture isn't shown again until the game restarts or the file has been
    /// fetched again; its video is never shown again.
    void report_failure(const Campaign& campaign);
    bool is_video_quarantined(const std::string& address) const { return _guard.is_quarantined(trimmed(address)); }

    // Statistics
    void record_impression(const std::string& campaign_id);
    void record_completion(const std::string& campaign_id) { _count(campaign_id, {.completions = 1}); }
    void record_click(const std::string& campaign_id) { _count(campaign_id, {.clicks = 1}); }
    void record_watch_time(const std::string& campaign_id, double seconds);
    /// Counts only once until the game restarts.
    void record_event_banner_impression(const std::string& campaign_id);
    HouseAdStats get_stats(const std::string& campaign_id) const;

    /// Fetches the list of campaigns. Calls made while a request is running share it.
    void refresh_async();
    /// Call when a screen opens that offers advertisements.
    void notify_screen_opened();

    Signal<> manifest_updated;
    Signal<std::string> media_cached; ///< the file's address, as in the campaign

private:
    using Campaigns = std::vector<Campaign>;

    void ready() override;
    void _scene_changed();
    void _contact_server();

    // Choosing
    Campaigns _targeted_campaigns(std::string_view placement) const;
    Campaigns _eligible_campaigns();
    Campaigns _fallback_campaigns() const;
    bool _is_showable(const HouseAdCampaign& campaign) const;
    Campaign _weighted_pick(const Campaigns& campaigns);
    Campaign _choose(const Campaigns& campaigns);
    std::string _device_country() const;

    // Counting
    void _roll_day_if_needed();
    void _count(const std::string& campaign_id, const HouseAdStats& more);
    void _load_state();
    void _save_state();
    std::string _today() const;

    // Fetching
    Task<HttpReply> _fetch(std::string address, std::string body = "");
    Task<> _refresh();
    void _apply_manifest_text(const std::string& text, std::string_view source);
    void _update_media();
    HouseAdMedia::Addresses _named_media() const;
    std::vector<std::string> _wanted_media() const;
    Task<> _prefetch();
    Task<bool> _download(std::string address);
    Task<> _maybe_flush_telemetry();
    Task<> _maybe_refresh_geo();

    HouseAdConfig _config;
    HouseAdState _state;
    HouseAdMedia _media{"", 0};
    VideoGuard _guard;
    std::string _manifest; ///< the campaigns as received
    Campaigns _campaigns;
    std::set<std::string> _banner_impressions_seen; ///< campaigns counted since the game started
    std::set<std::string> _refused_media; ///< not fetched again until the game restarts
    std::set<std::string> _failed_media; ///< not shown again until they have been fetched again
    bool _match_active = false;
    Random _rng = Random::from_entropy();
    OneFlight<> _refreshing, _prefetching, _telemetry_in_flight, _geo_in_flight;
};
