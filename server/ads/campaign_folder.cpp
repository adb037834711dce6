/*
 * Turns a folder of JSON files and media into what games can fetch. Each JSON file is parsed,
 * checked for unknown names and wrong types, has its media published, and is then converted to a
 * HouseAdCampaign and validated. Faults found on the way keep the entry out of the manifest,
 * except unknown names, which are only reported. Media addresses are replaced before the campaign
 * is built, so that validation sees the final ones.
 */
#include "server/ads/campaign_folder.h"
#include "engine/base/text.h"
#include "engine/files/folder.h"
#include "engine/images/codec.h"
#include "game/shared/campaigns/house_ad_config.h"
#include "game/shared/campaigns/house_ad_manifest.h"
#include "game/shared/campaigns/house_ad_video_file.h"

// HouseAds::answer takes the same prefix apart as "/ads/" and "media/", so the two must change
// together.
static constexpr char MEDIA_PLACE[] = "/ads/media/";

std::string CampaignFolder::state_of(const std::filesystem::path& folder)
{
    // Uses names, sizes and times, not contents, which keeps it cheap enough to be called at every
    // check of the folder.
    std::string state;
    for (const Folder::Entry& entry : Folder(folder).list())
        state += fmt::format("{} {} {}\n", entry.name, entry.size, entry.modified);
    return state;
}

namespace {

/// Publishes files of the folder, if games accept them.
class MediaPublisher {
public:
    // Keeps a reference to `found`, which must outlive the publisher, and adds to its `media`.
    MediaPublisher(std::filesystem::path folder, CampaignFolder& found) : _folder(std::move(folder)), _found(found) { }

    /// `place` is a file name, and is replaced by the address where games find the file. Addresses of other servers
    /// don't change. Returns what is wrong with the file, or "".
    std::string publish(std::string& place)
    {
        const std::string name = trimmed(place);
        // Text that is blank after trimming is no fault here, and `place` stays as it was.
        if (name.empty() || name.find("://") != name.npos)
            return "";
        const std::filesystem::path file = _folder / name;
        std::error_code error;
        // Refuses names with a directory: "../x.png" has the file name "x.png", which differs from
        // it. With `error`, a missing file gives false instead of an exception.
        if (std::filesystem::path(name).filename() != name || !std::filesystem::is_regular_file(file, error))
            return fmt::format("\"{}\" is not a file in the folder \"ads\"", name);
        // In lower case, because HouseAds chooses the content type by endings such as ".png";
        // "PHOTO.PNG" is therefore published with ".png".
        const std::string extension = lower(file.extension().string());
        const bool is_film = extension == ".ogv";
        const std::int64_t most = is_film ? _config.video_max_bytes() : _config.media_max_bytes();
        // Checked before the contents, as _is_picture reads the whole file into memory.
        if (std::int64_t(std::filesystem::file_size(file, error)) > most)
            return fmt::format("\"{}\" is larger than {} bytes", name, most);
        // A film is recognised by its extension and then has to prove it by its signature;
        // anything else has to be measurable as a picture.
        if (is_film ? !HouseAdVideoFile::has_theora_signature(file) : !_is_picture(name))
            return fmt::format("\"{}\" is neither a PNG, JPEG or WebP picture nor an Ogg Theora video (.ogv)", name);
        // The name follows from the content. Two campaigns with the same picture share one entry,
        // and a changed picture gets a new address, so games don't mistake it for the one they
        // have.
        const std::string public_name = HouseAdVideoFile::hash_of_file(file) + extension;
        _found.media[public_name] = file;
        place = MEDIA_PLACE + public_name;
        return "";
    }

private:
    bool _is_picture(const std::string& name) const
    {
        return measure_image(Folder(_folder).read(name).value_or("")).width > 0;
    }

    const std::filesystem::path _folder;
    CampaignFolder& _found;
    const HouseAdConfig _config = HouseAdConfig::load();
};

}

/// Without a "campaign_id", the campaign is named after its file.
static Json _read_entry(const Folder& folder, const std::string& file)
{
    // A file that can't be read or parsed becomes null, which `read` reports as not being a JSON
    // object.
    Json entry = parse_json(folder.read(file).value_or("")).value_or(Json());
    if (entry.is_object() && text_in(entry, "campaign_id").empty())
        entry["campaign_id"] = std::filesystem::path(file).stem().string();
    return entry;
}

// Tells a date that was left out from one that could not be understood, since both end up as 0 in
// the campaign.
static bool _is_unset(const Json& entry, const char* key)
{
    const Json value = entry.value(key, Json());
    return value.is_null() || value == 0 || value == "";
}

/// Reports unknown names: because of a misspelt "starts_at", a campaign would run at once.
static std::vector<std::string> _unknown_names_in(const Json& entry)
{
    // A new field of campaigns must be added here too, or its use is reported as unknown.
    static const std::set<std::string> KNOWN = {"campaign_id", "title", "media_type", "media_url", "media_url_wide",
        "media_orientation", "click_url", "reward_type", "reward_amount", "min_watch_seconds", "platforms", "countries",
        "exclude_payers", "weight", "daily_cap", "starts_at", "ends_at", "enabled", "sector", "exclusivity",
        "placement", "event_id"};
    std::vector<std::string> faults;
    for (const auto& [name, value] : entry.items())
        if (!KNOWN.contains(name))
            faults.push_back(
                fmt::format("{} is unknown and ignored; known names are {}", name, fmt::join(KNOWN, ", ")));
    return faults;
}

/// Reports values that would count as missing: a campaign with "enabled": "false" would be shown, and one with
/// "countries": "SN" in all countries.
static std::vector<std::string> _wrong_values_in(const Json& entry)
{
    std::vector<std::string> faults;
    // Missing and null values pass, as they count as not given. "weight": 5 passes, while
    // "weight": "5" is text and gets reported.
    const auto check = [&](std::initializer_list<const char*> names, bool (Json::*is_right)() const noexcept,
                           const char* right) {
        for (const char* name : names)
            if (const Json value = entry.value(name, Json()); !value.is_null() && !(value.*is_right)())
                faults.push_back(fmt::format("{} is {}; write {}", name, to_text(value), right));
    };
    check({"reward_amount", "min_watch_seconds", "weight", "daily_cap"}, &Json::is_number, "a number, without quotes");
    check({"enabled", "exclude_payers"}, &Json::is_boolean, "true or false, without quotes");
    check({"platforms", "countries"}, &Json::is_array, "a list in square brackets");
    return faults;
}

CampaignFolder CampaignFolder::read(const std::filesystem::path& folder)
{
    CampaignFolder found;
    MediaPublisher publisher(folder, found);
    Json entries = Json::array();
    for (const Folder::Entry& file : Folder(folder).list("", ".json")) {
        Json entry = _read_entry(Folder(folder), file.name);
        // Only records the fault. What keeps the campaign out is that `faults` isn't empty at the
        // end of the loop.
        const auto leave_out = [&](const std::string& fault) {
            found.faults.push_back(file.name + " is not shown: " + fault);
        };
        if (!entry.is_object()) {
            leave_out("it is not a valid JSON object");
            continue;
        }
        // These go straight to `found.faults` and not to `faults`, so the campaign is still shown.
        for (const std::string& fault : _unknown_names_in(entry))
            found.faults.push_back(file.name + ": " + fault);
        std::vector<std::string> faults = _wrong_values_in(entry);
        for (const char* const key : {"media_url", "media_url_wide"})
            if (std::string place = text_in(entry, key); !place.empty()) {
                // `place` goes in as a file name and comes back as the public address; after a
                // fault it is unchanged.
                if (const std::string fault = publisher.publish(place); !fault.empty())
                    faults.push_back(fault);
                entry[key] = place;
            }
        // Overrides whatever type the file states, and has to happen before from_dict reads the
        // entry.
        if (HouseAdVideoFile::is_video_url(text_in(entry, "media_url")))
            entry["media_type"] = "video";
        const auto campaign = HouseAdCampaign::from_dict(entry);
        for (const auto& [key, moment] : {std::pair("starts_at", campaign.starts_at), {"ends_at", campaign.ends_at}})
            if (moment == 0 && !_is_unset(entry, key)) // otherwise the campaign would run at once, or for ever
                faults.push_back(
                    fmt::format("{} is {}, which is not a valid date; write \"2027-02-14\" or \"2027-02-14 18:00\"",
                        key, to_text(entry[key])));
        if (faults.empty())
            faults = campaign.validate(HouseAdCampaign::LogLanguage::ENGLISH);
        // Comes last, so that a campaign with faults doesn't occupy its id. If two faultless files
        // both use "spring", the one listed first is published and the other reported.
        if (faults.empty() && !found.names.insert(campaign.campaign_id).second)
            faults.push_back(fmt::format("another file has the same campaign_id \"{}\"", campaign.campaign_id));
        std::ranges::for_each(faults, leave_out);
        if (faults.empty())
            entries.push_back(std::move(entry));
    }
    found.manifest = to_text({{"campaigns", std::move(entries)}});
    return found;
}
