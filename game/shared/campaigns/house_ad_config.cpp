/*
 * Fills the settings of the advertisements from a record, lists what is wrong with them and
 * replaces file names that can't be used. These are separate steps: load neither validates nor
 * mends, validate changes nothing, and mend_names reports nothing. To get bad names into the log,
 * call validate before mend_names, as they are gone afterwards.
 */
#include "game/shared/campaigns/house_ad_config.h"
#include "engine/base/text.h"

void HouseAdConfig::read(Record& from)
{
    from.field("manifest_url", manifest_url);
    from.field("telemetry_url", telemetry_url);
    from.field("geo_url", geo_url);
    from.field("request_timeout_seconds", request_timeout_seconds);
    from.field("video_timeout_seconds", video_timeout_seconds);
    from.field("refresh_on_screen_open", refresh_on_screen_open);
    from.field("max_campaigns", max_campaigns);
    from.field("max_impressions_per_day", max_impressions_per_day);
    from.field("min_seconds_between_ads", min_seconds_between_ads);
    from.field("telemetry_min_seconds_between_flushes", telemetry_min_seconds_between_flushes);
    from.field("geo_cache_max_age_days", geo_cache_max_age_days);
    from.field("cache_filename", cache_filename);
    from.field("state_filename", state_filename);
    from.field("media_cache_dirname", media_cache_dirname);
    from.field("prefetch_media", prefetch_media);
    from.field("prefetch_video", prefetch_video);
    from.field("media_cache_max_files", media_cache_max_files);
    // The bounds are in MiB: at 1000, media_max_bytes returns 1,048,576,000. The lower bound lets
    // 0 through, which validate then reports.
    from.field("media_max_size_mb", media_max_size_mb, 0, 1000);
    from.field("video_max_size_mb", video_max_size_mb, 0, 1000);
}

HouseAdConfig HouseAdConfig::load()
{
    return load_record<HouseAdConfig>("resources/campaigns/house_ad_config");
}

bool HouseAdConfig::_is_address(const std::string& address)
{
    const std::string given = trimmed(address);
    return !given.empty() && !given.starts_with("TODO_");
}

/// "." is refused because it is the player's whole folder.
static bool _is_plain_name(const std::string& name)
{
    // Both kinds of slash are refused on every platform, so a settings file gets the same verdict
    // everywhere. Two dots are refused anywhere in the name, so "ads..json" fails as well.
    return !trimmed(name).empty() && trimmed(name) != "." && name.find_first_of("/\\") == name.npos
        && name.find("..") == name.npos;
}

std::vector<std::string> HouseAdConfig::validate() const
{
    std::vector<std::string> faults;
    // Collects a fault and goes on, so that one call reports all of them.
    const auto check = [&](bool is_right, const std::string& fault) {
        if (!is_right)
            faults.push_back("HouseAdConfig: " + fault);
    };
    // Takes a double so that it serves both kinds of numbers; an int converts without loss. A NaN
    // is reported too, because it is not greater than 0.
    const auto check_positive = [&](const char* name, double value) {
        check(value > 0, std::string(name) + " doit être > 0.");
    };
    const auto check_not_negative = [&](const char* name, int value) {
        check(value >= 0, std::string(name) + " ne peut pas être négatif.");
    };
    check_positive("request_timeout_seconds", request_timeout_seconds);
    check_positive("max_campaigns", max_campaigns);
    // _is_plain_name refuses an empty name as well. It is tested first to give it a message of its
    // own, and only one fault per name.
    for (const auto& [name, value] : {std::pair("cache_filename", cache_filename), {"state_filename", state_filename},
             {"media_cache_dirname", media_cache_dirname}})
        if (trimmed(value).empty())
            check(false, std::string(name) + " vide.");
        else
            check(_is_plain_name(value),
                filled("%s doit être un simple nom de fichier du dossier du joueur (obtenu '%s').", name, value));
    // Both names are looked up in the player's folder, so equal names would make the list of
    // campaigns and the state share one file.
    check(cache_filename != state_filename, "cache_filename et state_filename doivent différer.");
    check_not_negative("max_impressions_per_day", max_impressions_per_day);
    check_not_negative("min_seconds_between_ads", min_seconds_between_ads);
    check_not_negative("telemetry_min_seconds_between_flushes", telemetry_min_seconds_between_flushes);
    check_not_negative("geo_cache_max_age_days", geo_cache_max_age_days);
    check_positive("media_cache_max_files", media_cache_max_files);
    check_positive("media_max_size_mb", media_max_size_mb);
    check_positive("video_max_size_mb", video_max_size_mb);
    check_positive("video_timeout_seconds", video_timeout_seconds);
    return faults;
}

void HouseAdConfig::mend_names()
{
    // A new object holds the defaults of the header. Through pointers to members, one loop tests
    // and replaces the three names: "../save" as state_filename becomes "house_ads_state.json",
    // while a plain name stays as it is.
    const HouseAdConfig usual;
    for (std::string HouseAdConfig::* const name :
        {&HouseAdConfig::cache_filename, &HouseAdConfig::state_filename, &HouseAdConfig::media_cache_dirname})
        if (!_is_plain_name(this->*name))
            this->*name = usual.*name;
}
