/*
 * Chooses which house advertisement to show and counts what was shown. At the start, the settings
 * and the saved state are loaded, the cached manifest is applied, and then the server is
 * contacted; going online or back to the home screen can start further requests. A choice narrows
 * the campaigns by placement, dates, platform and country, then by the day's limits, and draws one
 * by weight. Counting feeds those limits, the lasting statistics and the telemetry, which share
 * one saved state.
 */
#include "game/prizes/ads/campaigns/house_ad_manager.h"
#include "engine/base/log.h"
#include "engine/files/assets.h"
#include "engine/gpu/texture.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/public_site.h"
#include "game/connections/online/remote_config.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/ludo/match/game_events.h"
#include "game/shared/identity/country_catalog.h"
#include <cmath>
#include <sodium.h>

/// Returns a random UUID, version 4.
static std::string _new_device_id()
{
    std::array<std::uint8_t, 16> bytes;
    randombytes_buf(bytes.data(), bytes.size());
    // The upper four bits of byte 6 hold the version and the upper two of byte 8 the variant: 0xAB
    // becomes 0x4B in the first, and 0xFF becomes 0xBF in the second.
    bytes[6] = (bytes[6] & 0x0F) | 0x40;
    bytes[8] = (bytes[8] & 0x3F) | 0x80;
    std::string id;
    // Hyphens before bytes 4, 6, 8 and 10 give groups of 8, 4, 4, 4 and 12 digits.
    for (std::size_t i = 0; i < bytes.size(); i++)
        id += (i == 4 || i == 6 || i == 8 || i == 10 ? "-" : "") + fmt::format("{:02x}", bytes[i]);
    return id;
}

// The order matters. The names in the settings are mended before any file is opened under them,
// and the state is loaded before the manifest is applied, because choosing the wanted media needs
// the stored country.
void HouseAdManager::ready()
{
    _config = HouseAdConfig::load();
    for (const std::string& fault : _config.validate())
        log_warning("HouseAdManager: {}", fault);
    _config.mend_names();
    _media = {_config.media_cache_dirname, _config.media_cache_max_files};

    service<GameEvents>().match_context_started.connect(this, [this] { _match_active = true; });
    service<GameEvents>().match_context_ended.connect(this, [this] { _match_active = false; });
    tree().scene_changed.connect(this, &HouseAdManager::_scene_changed);
    service<BackendTransport>().online_ready.connect(this, [this](bool is_online) {
        if (is_online)
            _contact_server();
    });

    _load_state();
    // If the guard hands back a film, its file goes before the manifest is applied, so that the
    // first look at the media no longer finds it.
    if (const std::string film = _guard.recover(); !film.empty())
        _media.remove(film);
    if (const auto manifest = user_folder().read(_config.cache_filename))
        _apply_manifest_text(*manifest, "cache");
    tree().defer(*this, [this] { _contact_server(); });
}

void HouseAdManager::_load_state()
{
    _state = HouseAdState::from_json(user_folder().read_json(_config.state_filename).value_or(Json()));
    if (!_state.device_id.empty())
        return;
    // Created once and then saved, so that later starts report under the same id.
    _state.device_id = _new_device_id();
    _save_state();
}

void HouseAdManager::_save_state()
{
    // The state is converted when the deferred call runs, so changes made after the request to
    // save are written too.
    tree().defer_once(*this, "save", [this] { user_folder().write_json(_config.state_filename, _state.to_json()); });
}

/// A player who leaves a match early comes to another screen. All screens that offer an advertisement are reached from
/// the home screen.
void HouseAdManager::_scene_changed()
{
    const std::string scene = service<NavStack>().current_scene_path();
    if (scene != NavStack::MATCH_SCENE)
        _match_active = false;
    if (scene == NavStack::MAIN_MENU_SCENE)
        notify_screen_opened();
}

void HouseAdManager::_contact_server()
{
    refresh_async();
    _telemetry_in_flight.join([this] { return _maybe_flush_telemetry(); });
    _geo_in_flight.join([this] { return _maybe_refresh_geo(); });
}

// Unlike _contact_server, this leaves the country alone and fetches the list only if the settings
// ask for it. Telemetry can be tried each time, as it keeps its own interval.
void HouseAdManager::notify_screen_opened()
{
    if (_config.refresh_on_screen_open)
        refresh_async();
    _telemetry_in_flight.join([this] { return _maybe_flush_telemetry(); });
}

// ---------------------------------------------------------------------------------------------------------------------
// Choosing

std::string HouseAdManager::_device_country() const
{
    const auto* device = find_service<Device>();
    // The country that the server reported goes before the one guessed from the locale.
    return !_state.geo_country.empty() ? _state.geo_country
                                       : CountryCatalog::country_from_locale(device ? device->facts().locale : "");
}

// An empty list of platforms or countries allows all of them. The result is a filtered copy in the
// order of the manifest, on which the choice of wanted media and the order of equal banners
// depend. Limits on showing are left to the callers.
HouseAdManager::Campaigns HouseAdManager::_targeted_campaigns(std::string_view placement) const
{
    const std::int64_t now = tree().clock().unix_seconds();
    const std::string platform = service<RemoteConfig>().platform_key(), country = _device_country();
    const auto allows = [](const std::vector<std::string>& allowed, const std::string& one) {
        return allowed.empty() || std::ranges::find(allowed, one) != allowed.end();
    };
    Campaigns campaigns = _campaigns;
    std::erase_if(campaigns, [&](const Campaign& campaign) {
        return campaign->placement != placement || !campaign->enabled || !campaign->is_in_window(now)
            || !allows(campaign->platforms, platform) || !allows(campaign->countries, country);
    });
    return campaigns;
}

/// A video has to be on this device already, while a picture can still be fetched.
bool HouseAdManager::_is_showable(const HouseAdCampaign& campaign) const
{
    const std::string address = trimmed(campaign.media_url);
    // An address that was reported as failed stays out until _prefetch has fetched it anew.
    return !_failed_media.contains(address)
        && (!campaign.is_video() || (!_guard.is_quarantined(address) && !_media.find(address).empty()));
}

HouseAdManager::Campaigns HouseAdManager::_eligible_campaigns()
{
    if (_match_active)
        return {};
    // Has to come before the totals are read, or yesterday's figures would still block today's
    // advertisements.
    _roll_day_if_needed();
    const std::int64_t since = tree().clock().unix_seconds() - _state.last_impression_unix;
    // A daily limit of 0 or less means no limit. With a pause of 60 seconds, nothing is eligible
    // 45 seconds after the last impression, but at 60 it is. A clock that was set back doesn't
    // prolong the pause.
    if ((_config.max_impressions_per_day > 0 && _state.day_total >= _config.max_impressions_per_day)
        || (_state.last_impression_unix > 0 && since >= 0 && since < _config.min_seconds_between_ads))
        return {};
    Campaigns campaigns = _targeted_campaigns(HouseAdCampaign::PLACEMENT_REWARDED);
    std::erase_if(campaigns, [this](const Campaign& campaign) {
        const auto found = _state.day_by_campaign.find(campaign->campaign_id);
        // With a cap of 3, a campaign passes after two impressions today and drops out after the
        // third. A cap of 0 means none.
        return !_is_showable(*campaign)
            || (campaign->daily_cap > 0 && found != _state.day_by_campaign.end()
                && found->second >= campaign->daily_cap);
    });
    return campaigns;
}

/// Ignores the day's limits. Returns the campaigns whose file is on this device or, if there are none, those whose file
/// can be fetched.
HouseAdManager::Campaigns HouseAdManager::_fallback_campaigns() const
{
    Campaigns campaigns = _targeted_campaigns(HouseAdCampaign::PLACEMENT_REWARDED);
    std::erase_if(campaigns, [this](const Campaign& campaign) { return !_is_showable(*campaign); });
    Campaigns cached = campaigns;
    std::erase_if(cached, [this](const Campaign& campaign) { return _media.find(campaign->media_url).empty(); });
    return cached.empty() ? campaigns : cached;
}

// The list must not be empty, which _choose makes sure of. A random point in the total weight is
// walked down campaign by campaign: with weights 1 and 3, a draw of 2 leaves 1 after the first and
// -2 after the second, which is chosen. The second thus wins three times out of four.
HouseAdManager::Campaign HouseAdManager::_weighted_pick(const Campaigns& campaigns)
{
    double total = 0;
    for (const Campaign& campaign : campaigns)
        total += campaign->weight;
    // Without any weight to go by, all have the same chance.
    if (total <= 0)
        return campaigns[_rng.below(std::uint32_t(campaigns.size()))];
    double drawn = _rng.unit() * total;
    for (const Campaign& campaign : campaigns)
        if ((drawn -= campaign->weight) < 0)
            return campaign;
    // Reached if rounding leaves a remainder of 0 or slightly more after the last weight.
    return campaigns.back();
}

HouseAdManager::Campaign HouseAdManager::_choose(const Campaigns& campaigns)
{
    if (campaigns.empty())
        return nullptr;
    Campaign chosen = _weighted_pick(campaigns);
    // Remembered on being chosen, not on being shown, so the next choice avoids it in either case.
    _state.last_campaign_id = chosen->campaign_id;
    _save_state();
    return chosen;
}

// Leaves out the campaign chosen last, unless it is the only one eligible. Two eligible campaigns
// therefore take turns, whatever their weights. Returns null if none is eligible.
HouseAdManager::Campaign HouseAdManager::select_campaign()
{
    const Campaigns eligible = _eligible_campaigns();
    Campaigns others = eligible;
    std::erase_if(
        others, [this](const Campaign& campaign) { return campaign->campaign_id == _state.last_campaign_id; });
    return _choose(others.empty() ? eligible : others);
}

// Always returns a campaign: an eligible one, else one that ignores the match, the pause and the
// caps, else the built-in one.
HouseAdManager::Campaign HouseAdManager::select_campaign_for_request()
{
    if (Campaign campaign = select_campaign())
        return campaign;
    if (Campaign campaign = _choose(_fallback_campaigns()))
        return campaign;
    return builtin_campaign();
}

// Searches only what may be shown now. A campaign that is in the list but has reached its cap
// gives null, as does any campaign during a match.
HouseAdManager::Campaign HouseAdManager::get_campaign(const std::string& campaign_id)
{
    for (const Campaign& campaign : _eligible_campaigns())
        if (campaign->campaign_id == campaign_id)
            return campaign;
    return nullptr;
}

HouseAdManager::Campaign HouseAdManager::builtin_campaign()
{
    auto campaign = std::make_shared<HouseAdCampaign>();
    // By this id, the counting methods recognise the campaign and leave it out.
    campaign->campaign_id = BUILTIN_CAMPAIGN_ID;
    campaign->title = "Tamo Ludo (pub intégrée)";
    campaign->media_orientation = "portrait";
    campaign->click_url = PublicSite::load().site;
    campaign->reward_amount = BUILTIN_REWARD_COINS;
    campaign->min_watch_seconds = BUILTIN_MIN_WATCH_SECONDS;
    return campaign;
}

// Returns an empty path if no picture is set or the asset doesn't exist.
std::filesystem::path HouseAdManager::builtin_picture() const
{
    const bool is_there = !builtin_texture_path.empty() && assets::exists(builtin_texture_path);
    return is_there ? assets::path_of(builtin_texture_path) : std::filesystem::path();
}

std::vector<HouseAdManager::Campaign> HouseAdManager::get_event_banner_campaigns(const std::string& event_id) const
{
    const std::string wanted = trimmed(event_id);
    if (wanted.empty())
        return {};
    Campaigns banners;
    // Each banner goes in front of the first lighter one, so the heaviest comes first and equal
    // ones keep their order. Weights 1, 5 and 5 end up as the two fives, then the 1.
    for (const Campaign& campaign : _targeted_campaigns(HouseAdCampaign::PLACEMENT_EVENT_BANNER))
        if (campaign->event_id == wanted)
            banners.insert(
                std::ranges::find_if(banners, [&](const Campaign& other) { return other->weight < campaign->weight; }),
                campaign);
    return banners;
}

HouseAdManager::Campaign HouseAdManager::get_event_banner_campaign(const std::string& event_id) const
{
    const Campaigns banners = get_event_banner_campaigns(event_id);
    return banners.empty() ? nullptr : banners.front();
}

// ---------------------------------------------------------------------------------------------------------------------
// Pictures and videos

std::filesystem::path HouseAdManager::get_cached_media_path(const Campaign& campaign, bool wide) const
{
    const std::string address = !campaign ? "" : trimmed(wide ? campaign->media_url_wide : campaign->media_url);
    return address.empty() ? std::filesystem::path() : _media.find(address);
}

std::shared_ptr<Texture> HouseAdManager::load_cached_texture(const Campaign& campaign, bool wide) const
{
    const std::filesystem::path file = get_cached_media_path(campaign, wide);
    // A file that isn't here yet is an ordinary case and isn't logged, unlike one that can't be
    // decoded.
    if (file.empty())
        return nullptr;
    const std::string bytes = Folder(file.parent_path()).read(file.filename().string()).value_or("");
    const Image picture = decode_image(bytes, IMAGE_LIMITS);
    if (!picture.is_empty())
        return std::make_shared<Texture>(picture, TextureOptions{.has_mipmaps = true});
    log_warning("HouseAdManager: visuel de bannière illisible '{}'.", file.string());
    return nullptr;
}

// Opens an attempt that end_video_attempt closes. Pictures and a null campaign are passed over.
void HouseAdManager::begin_video_attempt(const Campaign& campaign)
{
    if (campaign && campaign->is_video())
        _guard.begin(campaign->media_url);
}

void HouseAdManager::end_video_attempt(bool clean)
{
    // If the guard names a film at the end of the attempt, its file is deleted, and _is_showable
    // then no longer offers it.
    if (const std::string film = _guard.end(clean); !film.empty())
        _media.remove(film);
}

// The campaign must not be null here. The open attempt is closed as unclean first.
void HouseAdManager::report_failure(const Campaign& campaign)
{
    end_video_attempt(false);
    const std::string address = trimmed(campaign->media_url);
    // An address whose file is here is refused, so it isn't fetched again. One without a file is
    // only marked as failed, and a later download can lift that mark.
    if (!_media.find(address).empty()) {
        _media.remove(address);
        _refused_media.insert(address);
    }
    _failed_media.insert(address);
}

// ---------------------------------------------------------------------------------------------------------------------
// Counting

std::string HouseAdManager::_today() const
{
    // The first ten characters are the year, month and day. Days written like this sort by date as
    // plain text, which the clean-up after sending telemetry relies on.
    return iso_time(tree().clock().unix_milliseconds()).substr(0, 10);
}

void HouseAdManager::_roll_day_if_needed()
{
    // The exchange stores today and returns the day before it, so the counts are cleared once per
    // change of day.
    if (const std::string today = _today(); std::exchange(_state.day, today) != today) {
        _state.day_total = 0;
        _state.day_by_campaign.clear();
    }
}

/// The built-in campaign isn't counted.
void HouseAdManager::_count(const std::string& campaign_id, const HouseAdStats& more)
{
    if (trimmed(campaign_id).empty() || campaign_id == BUILTIN_CAMPAIGN_ID)
        return;
    // Adds to two tallies: the figures per day, which are dropped once delivered, and the totals,
    // which stay.
    _state.pending_telemetry[_today()][campaign_id] += more;
    _state.stats[campaign_id] += more;
    _save_state();
}

void HouseAdManager::record_impression(const std::string& campaign_id)
{
    // Checked here as well as in _count, because the day's counts change before _count is called.
    if (trimmed(campaign_id).empty() || campaign_id == BUILTIN_CAMPAIGN_ID)
        return;
    _roll_day_if_needed();
    _state.day_total++;
    _state.day_by_campaign[campaign_id]++;
    _state.last_impression_unix = tree().clock().unix_seconds();
    _count(campaign_id, {.impressions = 1});
    _telemetry_in_flight.join([this] { return _maybe_flush_telemetry(); });
}

void HouseAdManager::record_watch_time(const std::string& campaign_id, double seconds)
{
    // NaN would pass through the clamp, and casting it to an integer is undefined.
    if (!std::isfinite(seconds))
        return;
    // 2.5 seconds become 2500 ms. A negative time becomes 0 and isn't counted, and a very long one
    // is cut to the maximum per view.
    const double milliseconds = std::clamp(std::round(seconds * 1000), 0.0, double(WATCH_MS_PER_VIEW_MAX));
    if (milliseconds > 0)
        _count(campaign_id, {.watch_ms = std::int64_t(milliseconds)});
}

// Counts a campaign once, however often its banner comes into view. The day's total and the time
// of the last impression stay untouched, so banners don't use up the limits of rewarded
// advertisements.
void HouseAdManager::record_event_banner_impression(const std::string& campaign_id)
{
    if (trimmed(campaign_id).empty() || !_banner_impressions_seen.insert(campaign_id).second)
        return;
    _count(campaign_id, {.impressions = 1});
    _telemetry_in_flight.join([this] { return _maybe_flush_telemetry(); });
}

// A campaign without figures gives empty statistics, and looking it up adds no entry.
HouseAdStats HouseAdManager::get_stats(const std::string& campaign_id) const
{
    const auto found = _state.stats.find(campaign_id);
    return found == _state.stats.end() ? HouseAdStats() : found->second;
}
