/*
 * Starts the manager of the game's own advertisements, then registers the simulated network as
 * `AdNetwork` and the modal, on a layer of its own, as `RewardedAds`.
 */
#include "game/prizes/ads/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/prizes/ads/campaigns/house_ad_manager.h"
#include "game/prizes/ads/watching/rewarded_ad_modal.h"
#include "game/prizes/ads/watching/simulated_ad_network.h"

void open_ads(Tree& tree)
{
    tree.start_service<HouseAdManager>();
    tree.provide_service<AdNetwork>(tree.start_service<SimulatedAdNetwork>());
    tree.provide_service<RewardedAds>(tree.root().add<Layer>(RewardedAdModal::LAYER).add<RewardedAdModal>());
}
