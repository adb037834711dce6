#pragma once
#include "game/shared/campaigns/house_ad_campaign.h"

/// The list of campaigns that a server publishes: [ … ] or {"campaigns": [ … ]}.
namespace house_ad_manifest {

using Campaigns = std::vector<HouseAdCampaign>;

/// Returns the campaigns in their order, or an empty list if the text is invalid.
Campaigns parse(std::string_view text);
/// Returns everything that is wrong with the campaigns, including duplicate ids.
std::vector<std::string> validate(const Campaigns& campaigns);
/// Returns the valid campaigns. Of several with the same id, only the first is used.
Campaigns accepted(const Campaigns& campaigns);

}
