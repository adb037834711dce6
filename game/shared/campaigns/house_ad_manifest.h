#pragma once
#include "game/shared/campaigns/house_ad_campaign.h"

/// The list of campaigns that a back end publishes: [ … ] or {"campaigns": [ … ]}.
namespace house_ad_manifest {

using Campaigns = std::vector<HouseAdCampaign>;

/// In their order; empty when the text is no such list.
Campaigns parse(std::string_view text);
/// All that is wrong with them, also names given twice.
std::vector<std::string> validate(const Campaigns& campaigns);
/// Those that may be used; of several with one name, the first.
Campaigns accepted(const Campaigns& campaigns);

}
