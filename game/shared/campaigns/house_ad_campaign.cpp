/*
 * Reads an advertising campaign from JSON, lists what is wrong with it and tells whether a moment
 * lies in its time window. from_dict tidies the words and fills gaps with fallbacks but reports no
 * fault itself, so validate has to be called on the result before its values are relied on.
 * is_in_window looks at the two times alone, not at enabled or at the outcome of validate.
 */
#include "game/shared/campaigns/house_ad_campaign.h"
#include "engine/base/iso_text.h"
#include "engine/base/text.h"
#include "game/shared/campaigns/house_ad_video_file.h"
#include <algorithm>
#include <charconv>

using Words = std::initializer_list<std::string_view>;
// These lists hold lower case and _is_one_of compares exactly. media_type and reward_type are read
// without a change of case, so "Video" is refused, while the fields read by _word may be written
// in capitals.
static constexpr Words KNOWN_MEDIA_TYPES = {"image", "video"};
static constexpr Words KNOWN_REWARD_TYPES = {"coins"};
static constexpr Words KNOWN_PLATFORMS = {"pc", "android", "ios"};
static constexpr Words KNOWN_MEDIA_ORIENTATIONS = {"portrait", "landscape", "square"};
static constexpr Words KNOWN_SECTORS = {"musique", "evenement", "commerce", "boisson", "enseigne", "fintech", "autre"};
static constexpr Words KNOWN_EXCLUSIVITY = {"none", "restricted", "total"};
static constexpr Words KNOWN_PLACEMENTS = {
    HouseAdCampaign::PLACEMENT_REWARDED, HouseAdCampaign::PLACEMENT_EVENT_BANNER};

static bool _is_one_of(const std::string& word, Words words)
{
    return std::ranges::find(words, word) != words.end();
}

// ---------------------------------------------------------------------------------------------------------------------
// Reading

/// Also reads numbers as text, because people write ids without quotes.
static std::string _text(const Json& entry, std::string_view key, std::string_view fallback = "")
{
    const auto found = entry.find(key);
    return found != entry.end() && found->is_number() ? to_text(*found) : text_in(entry, key, fallback);
}

static std::string _word(const Json& entry, std::string_view key, std::string_view fallback = "")
{
    // The fallback also replaces a text of nothing but spaces. " Total " becomes "total".
    std::string word = lower(trimmed(_text(entry, key)));
    return word.empty() ? std::string(fallback) : word;
}

static std::vector<std::string> _words(const Json& entry, std::string_view key, std::string (*cased)(std::string_view))
{
    std::vector<std::string> words;
    // Items that aren't strings are turned into text, and blank ones are dropped: " fr " in
    // countries becomes "FR".
    for (const Json& item : list_in(entry, key))
        if (const std::string word = trimmed(item.is_string() ? item.get<std::string>() : to_text(item)); !word.empty())
            words.push_back(cased(word));
    return words;
}

/// Reads seconds, as a number or as text, or a date in UTC. Returns Unix seconds.
static std::int64_t _moment(const Json& entry, std::string_view key)
{
    const std::string text = trimmed(text_in(entry, key));
    if (text.empty())
        return int_in(entry, key);
    // from_chars takes a leading minus but no plus, so one plus is skipped.
    const std::string_view digits = std::string_view(text).substr(text.starts_with('+'));
    std::int64_t number = 0;
    // The number must fill the whole text. A date that starts with its year stops at the first
    // dash with characters left over and so goes on to written_time, as does a number too big for
    // 64 bits.
    if (const auto [end, fault] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
        fault == std::errc() && end == digits.data() + digits.size())
        return number;
    return written_time(text);
}

HouseAdCampaign HouseAdCampaign::from_dict(const Json& entry)
{
    // Several fields of this fresh campaign serve as their own fallbacks, so what the class sets
    // holds when the key is missing. A wrong word is kept, for validate to name.
    HouseAdCampaign campaign;
    campaign.campaign_id = _text(entry, "campaign_id");
    campaign.title = _text(entry, "title");
    campaign.media_type = _text(entry, "media_type", campaign.media_type);
    campaign.media_url = _text(entry, "media_url");
    campaign.media_url_wide = trimmed(_text(entry, "media_url_wide"));
    campaign.media_orientation = _word(entry, "media_orientation");
    campaign.click_url = _text(entry, "click_url");
    campaign.reward_type = _text(entry, "reward_type", campaign.reward_type);
    campaign.reward_amount = int32_in(entry, "reward_amount");
    campaign.min_watch_seconds = int32_in(entry, "min_watch_seconds");
    campaign.platforms = _words(entry, "platforms", lower);
    campaign.countries = _words(entry, "countries", upper);
    campaign.exclude_payers = bool_in(entry, "exclude_payers");
    campaign.weight = int32_in(entry, "weight", campaign.weight);
    campaign.daily_cap = int32_in(entry, "daily_cap");
    campaign.starts_at = _moment(entry, "starts_at");
    campaign.ends_at = _moment(entry, "ends_at");
    campaign.enabled = bool_in(entry, "enabled", true);
    campaign.sector = _word(entry, "sector");
    campaign.exclusivity = _word(entry, "exclusivity", campaign.exclusivity);
    campaign.placement = _word(entry, "placement", campaign.placement);
    campaign.event_id = trimmed(_text(entry, "event_id"));
    return campaign;
}

// ---------------------------------------------------------------------------------------------------------------------
// Checking

std::vector<std::string> HouseAdCampaign::validate(LogLanguage language) const
{
    // One pass can name several faults; an empty list means that none was found.
    std::vector<std::string> faults;
    // The French text begins with a %s for campaign_id, which is put before the other values, so
    // both texts must use the same values in the same order. The result is handed back so that a
    // check that depends on this one can be left out.
    const auto check = [&](bool is_right, std::string_view french, std::string_view english, const auto&... values) {
        if (!is_right && language == LogLanguage::ENGLISH)
            faults.push_back(filled(english, values...));
        else if (!is_right)
            faults.push_back(filled("HouseAdCampaign '%s': " + std::string(french), campaign_id, values...));
        return is_right;
    };
    // Written without check, whose French text would quote the empty id.
    if (trimmed(campaign_id).empty())
        faults.emplace_back(
            language == LogLanguage::ENGLISH ? "campaign_id is empty" : "HouseAdCampaign: campaign_id vide.");
    check(_is_one_of(media_type, KNOWN_MEDIA_TYPES), "media_type inconnu '%s'.",
        "media_type \"%s\" is unknown; use image or video", media_type);
    // The ending is looked at when there is a url and the medium is a video, so an empty url gives
    // one fault, not two.
    if (check(!trimmed(media_url).empty(), "media_url vide.", "media_url is empty") && is_video())
        check(!HouseAdVideoFile::pinned_hash_of_url(media_url).empty(),
            "media_url d'une vidéo doit se terminer par <empreinte SHA-256>.ogv (obtenu '%s').",
            "the media_url of a video must end with its SHA-256 hash and .ogv, but is \"%s\"", media_url);
    check(media_orientation.empty() || _is_one_of(media_orientation, KNOWN_MEDIA_ORIENTATIONS),
        "media_orientation inconnue '%s'.", "media_orientation \"%s\" is unknown; use portrait, landscape or square",
        media_orientation);
    check(_is_one_of(placement, KNOWN_PLACEMENTS), "placement inconnu '%s'.",
        "placement \"%s\" is unknown; use rewarded or event_banner", placement);
    if (placement == PLACEMENT_EVENT_BANNER) {
        check(!event_id.empty(), "placement event_banner sans event_id.", "an event_banner needs an event_id");
        check(media_type == "image", "une bannière d'événement doit être une image (obtenu '%s').",
            "an event_banner must be an image, not \"%s\"", media_type);
    } else {
        // An unknown placement also comes here and is held to the rules for rewards; an event
        // banner is spared them, whatever its reward fields hold.
        check(_is_one_of(reward_type, KNOWN_REWARD_TYPES), "reward_type '%s' non autorisé (seul 'coins' au lancement).",
            "reward_type \"%s\" is not allowed; use coins", reward_type);
        check(reward_amount > 0, "reward_amount doit être > 0 (obtenu %d).",
            "reward_amount must be greater than 0, but is %d", reward_amount);
    }
    // Zero passes for all three. The name is joined to the text before the values are filled in,
    // so it must hold no percent sign.
    for (const auto& [name, value] :
        {std::pair("min_watch_seconds", min_watch_seconds), {"weight", weight}, {"daily_cap", daily_cap}})
        check(
            value >= 0, std::string(name) + " ne peut pas être négatif.", std::string(name) + " must not be negative");
    for (const std::string& platform : platforms)
        check(_is_one_of(platform, KNOWN_PLATFORMS), "plateforme inconnue '%s'.",
            "the platform \"%s\" is unknown; use pc, android or ios", platform);
    check(starts_at >= 0 && ends_at >= 0, "starts_at/ends_at ne peuvent pas être négatifs.",
        "starts_at and ends_at must not be negative");
    // Zero leaves a side open, so the order counts when both are set: 200 to 100 is refused, 200
    // to 200 passes.
    check(starts_at <= 0 || ends_at <= 0 || ends_at >= starts_at, "fenêtre inversée (ends_at %d < starts_at %d).",
        "ends_at (%d) is before starts_at (%d)", ends_at, starts_at);
    check(sector.empty() || _is_one_of(sector, KNOWN_SECTORS), "secteur inconnu '%s'.",
        "sector \"%s\" is unknown; use musique, evenement, commerce, boisson, enseigne, fintech or autre", sector);
    // An unknown word gives one fault; "total" without a sector passes this test and fails the
    // next.
    if (check(_is_one_of(exclusivity, KNOWN_EXCLUSIVITY),
            "exclusivity inconnue '%s' (attendu none / restricted / total).",
            "exclusivity \"%s\" is unknown; use none, restricted or total", exclusivity))
        check(exclusivity == "none" || !sector.empty(), "exclusivity '%s' sans secteur — rien à garantir.",
            "exclusivity \"%s\" needs a sector", exclusivity);
    return faults;
}

bool HouseAdCampaign::is_in_window(std::int64_t unix_seconds) const
{
    // Both ends belong to the window: from 100 to 200, the second 200 is still in and 201 is out.
    // With ends_at at 0 it stays open for good.
    return (starts_at <= 0 || unix_seconds >= starts_at) && (ends_at <= 0 || unix_seconds <= ends_at);
}
