/*
 * Fetches the list of house advertisements, their pictures and videos, and the player's country,
 * and sends the daily figures back. A new manifest is stored, parsed, checked and cut to the
 * permitted number of campaigns; the media folder is then pruned and missing files are fetched one
 * by one. Media refused on the way drop out of the wanted files. A failed request leaves the
 * earlier campaigns, pending figures and country as they were.
 */
#include "engine/base/log.h"
#include "engine/net/network.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "game/connections/online/remote_config.h"
#include "game/connections/online/session/network_manager.h"
#include "game/prizes/ads/campaigns/house_ad_manager.h"
#include "game/shared/campaigns/house_ad_video_file.h"

/// Returns "https://example.com" for "https://example.com/ads/manifest".
static std::string _origin_of(const std::string& address)
{
    // The search for the path starts behind "://", or its slashes would be taken for the path. An
    // address without a path is returned whole.
    const auto host = address.find("://");
    return host == address.npos ? "" : address.substr(0, address.find('/', host + 3));
}

// A full address is returned trimmed. A path such as "/ads/a.png" is put behind the origin of the
// manifest or, if the manifest is itself given as a path, behind the address of the back end. An
// empty result means that there is nothing to ask, and callers check for it before they send a
// request.
std::string HouseAdManager::address_of(const std::string& media_url) const
{
    const std::string address = trimmed(media_url);
    if (!address.starts_with('/'))
        return address;
    const auto* manager = find_service<NetworkManager>();
    const std::string manifest = trimmed(_config.manifest_url);
    const std::string origin = !manifest.starts_with('/') ? _origin_of(manifest)
        : manager                                         ? manager->back_end_address()
                                                          : "";
    return origin.empty() ? "" : origin + address;
}

/// Sends a POST request if there is a body, otherwise a GET request.
Task<HttpReply> HouseAdManager::_fetch(std::string address, std::string body)
{
    // Limits replies that are held in memory to 1,048,576 bytes. Media go to a file instead, and
    // _download sets their limits.
    constexpr std::size_t MOST_BYTES = 1024 * 1024;
    HttpRequest request{
        .address = address_of(address), .patience = _config.request_timeout_seconds, .most_bytes = MOST_BYTES};
    if (!body.empty()) {
        request.method = "POST";
        request.headers = {{"Content-Type", "application/json"}};
        request.body = std::move(body);
    }
    co_return co_await service<Network>().fetch(std::move(request));
}

static bool _went_well(const HttpReply& reply)
{
    // The whole range counts, so a server may take the telemetry with a 204 and no body.
    return reply.status >= 200 && reply.status < 300;
}

// ---------------------------------------------------------------------------------------------------------------------
// The list of campaigns

void HouseAdManager::refresh_async()
{
    if (_config.is_configured() && !address_of(_config.manifest_url).empty())
        _refreshing.join([this] { return _refresh(); });
}

Task<> HouseAdManager::_refresh()
{
    const HttpReply reply = co_await _fetch(_config.manifest_url);
    // An unchanged text skips the write, the parsing and manifest_updated. The copy read from the
    // cache at the start counts too, as it also sets _manifest.
    if (reply.status == 200 && reply.body == _manifest)
        _update_media(); // other campaigns may be active now
    else if (reply.status == 200) {
        // The text is stored as received, and ready() puts it through the same checks when it
        // reads it back.
        user_folder().write(_config.cache_filename, reply.body);
        _apply_manifest_text(reply.body, "réseau");
    } else
        log_warning(
            "HouseAdManager: manifeste indisponible (result={}, http={}) — cache conservé.", reply.error, reply.status);
}

// Replaces the whole list, from the cache or the network alike. Campaigns are held by shared
// pointers, so one that was handed out earlier outlives the clearing of the list.
void HouseAdManager::_apply_manifest_text(const std::string& text, std::string_view source)
{
    _manifest = text;
    const auto given = house_ad_manifest::parse(text);
    for (const std::string& fault : house_ad_manifest::validate(given))
        log_warning("HouseAdManager: manifeste ({}) — {}", source, fault);
    const auto accepted = house_ad_manifest::accepted(given);
    // A negative setting becomes 0 before the cast, which would otherwise turn it into a huge
    // limit. With a limit of 3 and five accepted campaigns, the first three stay.
    const auto most = std::size_t(std::max(_config.max_campaigns, 0));
    if (accepted.size() > most)
        log_warning("HouseAdManager: manifeste ({}) tronqué à {} campagnes (sur {}).", source, most, accepted.size());
    _campaigns.clear();
    for (const HouseAdCampaign& campaign : accepted)
        if (_campaigns.size() < most)
            _campaigns.push_back(std::make_shared<const HouseAdCampaign>(campaign));
    // This comes after the list is filled, since the named and wanted files are both derived from
    // it, and before the signal, so that listeners find the new campaigns in place.
    _update_media();
    manifest_updated.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// Pictures and videos

void HouseAdManager::_update_media()
{
    const auto wanted = _wanted_media();
    _media.prune(_named_media(), {wanted.begin(), wanted.end()});
    if (_config.prefetch_media)
        _prefetching.join([this] { return _prefetch(); });
}

// Takes in all campaigns of the list, whatever their dates, platforms or countries. The file of a
// campaign that isn't active now is therefore still named, though not wanted.
HouseAdMedia::Addresses HouseAdManager::_named_media() const
{
    HouseAdMedia::Addresses named;
    for (const Campaign& campaign : _campaigns)
        for (const std::string& address : {trimmed(campaign->media_url), campaign->media_url_wide})
            if (!address.empty())
                named.insert(address);
    return named;
}

/// Returns the addresses of the files that are kept on this device. There are no more than fit, and always the same
/// ones; otherwise, they would be fetched and deleted by turns.
std::vector<std::string> HouseAdManager::_wanted_media() const
{
    std::vector<std::string> wanted;
    for (const std::string_view placement :
        {HouseAdCampaign::PLACEMENT_REWARDED, HouseAdCampaign::PLACEMENT_EVENT_BANNER})
        for (const Campaign& campaign : _targeted_campaigns(placement))
            for (const std::string& address : {trimmed(campaign->media_url), campaign->media_url_wide}) {
                // The kind of file has to match the kind of campaign: a picture named by a video
                // campaign is passed over, and so is a video named by a picture campaign.
                const bool is_film = HouseAdVideoFile::is_video_url(address);
                const bool is_wanted = !address.empty() && is_film == campaign->is_video()
                    && (!is_film || (_config.prefetch_video && !_guard.is_quarantined(address)))
                    && !_refused_media.contains(address) && std::ranges::find(wanted, address) == wanted.end();
                // Places are given out in a fixed order, rewarded campaigns before event banners
                // and each in the order of the manifest. This keeps the choice stable. A limit of
                // 0 or less keeps nothing.
                if (is_wanted && int(wanted.size()) < _config.media_cache_max_files)
                    wanted.push_back(address);
            }
    return wanted;
}

/// Fetches one file after the other. Failed ones are tried again when the list is next fetched.
Task<> HouseAdManager::_prefetch()
{
    std::set<std::string> tried;
    while (true) {
        // The list is worked out anew on each turn, because the campaigns, the time and the
        // refused files may have changed during the last download.
        const auto wanted = _wanted_media();
        const auto next = std::ranges::find_if(wanted, [&](const std::string& address) {
            return _media.find(address).empty() && !tried.contains(address) && !address_of(address).empty();
        });
        if (next == wanted.end())
            co_return;
        const std::string address = *next;
        // Noted before the download, or a file that keeps failing would be chosen again without
        // end. The set lasts for one run only.
        tried.insert(address);
        if (co_await _download(address)) {
            // Makes a campaign showable again whose file had been reported as failed.
            _failed_media.erase(address);
            media_cached.emit(address);
        }
    }
}

// Fetches into the place that _media gives, has the file checked, and reports the outcome to
// _media.finish, after a failure as well as a success. Without a place, no request is sent.
Task<bool> HouseAdManager::_download(std::string address)
{
    const bool is_film = HouseAdVideoFile::is_video_url(address);
    const auto wanted = _wanted_media();
    const std::filesystem::path place = _media.begin(address, _named_media(), {wanted.begin(), wanted.end()});
    if (place.empty())
        co_return false;
    const HttpReply reply = co_await service<Network>().fetch({.address = address_of(address),
        .patience = is_film ? _config.video_timeout_seconds : _config.request_timeout_seconds,
        .most_bytes = std::size_t(is_film ? _config.video_max_bytes() : _config.media_max_bytes()),
        .file = place});
    std::string fault;
    // Only a complete reply is worth checking. The worker gets its own copies of the path and the
    // address.
    if (_went_well(reply))
        fault = co_await service<Worker>().run([place, address] { return HouseAdMedia::fault_in(place, address); });
    else
        log_warning("HouseAdManager: {} indisponible '{}' (result={}, http={}).", is_film ? "vidéo" : "visuel", address,
            reply.error, reply.status);
    if (!fault.empty())
        log_warning(
            "HouseAdManager: {} '{}' ignoré{} ({}).", is_film ? "vidéo" : "visuel", address, is_film ? "e" : "", fault);
    // A file with a fault is refused whatever its kind. A failed request refuses only a video, so
    // a picture can be tried again in a later run.
    if (!fault.empty() || (is_film && !_went_well(reply)))
        _refused_media.insert(address);
    co_return _media.finish(_went_well(reply) && fault.empty());
}

// ---------------------------------------------------------------------------------------------------------------------
// Telemetry and location

Task<> HouseAdManager::_maybe_flush_telemetry()
{
    const std::int64_t now = tree().clock().unix_seconds(), since = now - _state.last_telemetry_flush_unix;
    // A stored time of 0 means that nothing was sent yet. If the clock was set back, the
    // difference is negative and doesn't hold up the sending. With a minimum of 300 seconds, a
    // flush 100 seconds after the last is too soon.
    const bool is_too_soon =
        _state.last_telemetry_flush_unix > 0 && since >= 0 && since < _config.telemetry_min_seconds_between_flushes;
    if (!_config.is_telemetry_configured() || _state.pending_telemetry.empty() || is_too_soon
        || address_of(_config.telemetry_url).empty())
        co_return;
    // Stored before the request, so that a failed attempt also has to wait for the full interval.
    _state.last_telemetry_flush_unix = now;
    _save_state();
    // Taken before the request: if midnight passes while it is under way, the figures of the day
    // that has just ended are still kept and sent once more.
    const std::string today = _today();
    const auto& config = service<RemoteConfig>();
    const HttpReply reply = co_await _fetch(_config.telemetry_url,
        to_text({{"device_id", _state.device_id}, {"platform", config.platform_key()},
            {"app_version", config.app_version()}, {"days", _state.pending_to_json()}}));
    if (!_went_well(reply)) {
        log_warning(
            "HouseAdManager: télémétrie non remise (result={}, http={}) — rollup conservé.", reply.error, reply.status);
        co_return;
    }
    // Keep the figures of the day on which they were sent: they may have grown since, and are then sent again.
    std::erase_if(_state.pending_telemetry, [&](const auto& entry) { return entry.first < today; });
    _save_state();
}

/// "XX" stands for an unknown country.
static bool _looks_like_country_code(const std::string& code)
{
    return code.size() == 2 && code != "XX" && std::ranges::all_of(code, [](char c) { return c >= 'A' && c <= 'Z'; });
}

Task<> HouseAdManager::_maybe_refresh_geo()
{
    constexpr std::int64_t DAY = 86400;
    const std::int64_t age = tree().clock().unix_seconds() - _state.geo_country_fetched_unix;
    // A time of 0 or one that lies in the future counts as stale. With a maximum age of 7 days,
    // the country is kept for 604,800 seconds.
    const bool is_fresh = _state.geo_country_fetched_unix > 0 && age >= 0 && age < _config.geo_cache_max_age_days * DAY;
    if (!_config.is_geo_configured() || is_fresh || address_of(_config.geo_url).empty())
        co_return;
    const HttpReply reply = co_await _fetch(_config.geo_url);
    if (!_went_well(reply)) {
        log_warning("HouseAdManager: /geo indisponible (result={}, http={}) — repli locale conservé.", reply.error,
            reply.status);
        co_return;
    }
    const auto location = parse_json(reply.body);
    if (!location || !location->is_object()) {
        log_warning("HouseAdManager: /geo — réponse illisible, repli locale conservé.");
        co_return;
    }
    const std::string country = upper(trimmed(text_in(*location, "country")));
    // A code such as "XX" or "FRA" clears the country, and _device_country then goes by the
    // locale. The time is stored even so, which puts off the next request; the failures above
    // leave it alone, so they are retried at the next contact.
    _state.geo_country = _looks_like_country_code(country) ? country : "";
    _state.geo_country_fetched_unix = tree().clock().unix_seconds();
    _save_state();
}
