/*
 * Turns a published text into campaigns and picks out those that can be used. The result of parse
 * still holds invalid campaigns and duplicates: validate explains them, and accepted leaves them
 * out.
 */
#include "game/shared/campaigns/house_ad_manifest.h"
#include "engine/base/text.h"
#include <set>

house_ad_manifest::Campaigns house_ad_manifest::parse(std::string_view text)
{
    const Json document = parse_json(text).value_or(Json());
    Campaigns campaigns;
    // Entries that are not objects are skipped without a fault.
    for (const Json& entry : document.is_array() ? document : list_in(document, "campaigns"))
        if (entry.is_object())
            campaigns.push_back(HouseAdCampaign::from_dict(entry));
    return campaigns;
}

std::vector<std::string> house_ad_manifest::validate(const Campaigns& campaigns)
{
    std::vector<std::string> faults;
    std::set<std::string> names;
    for (const HouseAdCampaign& campaign : campaigns) {
        const auto own = campaign.validate();
        faults.insert(faults.end(), own.begin(), own.end());
        // Blank ids are not counted as duplicates of each other; only the first use of an id goes
        // unreported.
        if (!trimmed(campaign.campaign_id).empty() && !names.insert(campaign.campaign_id).second)
            faults.push_back(filled("HouseAdManifest: campaign_id dupliqué '%s'.", campaign.campaign_id));
    }
    return faults;
}

house_ad_manifest::Campaigns house_ad_manifest::accepted(const Campaigns& campaigns)
{
    Campaigns valid;
    std::set<std::string> names;
    // The order of the two tests matters: an id is only taken once its campaign is valid. An
    // invalid campaign therefore doesn't keep out a later valid one with the same id.
    for (const HouseAdCampaign& campaign : campaigns)
        if (campaign.validate().empty() && names.insert(campaign.campaign_id).second)
            valid.push_back(campaign);
    return valid;
}
