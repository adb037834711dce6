/*
 * Reads the mission and pass managers anew at each call and keeps no copy of its own. Its
 * `changed` signal carries no data, so listeners have to ask again for the count, the missions or
 * the tier.
 */
#include "game/prizes/missions/rewards_at_hand.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/prizes/missions/mission_manager.h"
#include "game/prizes/season/battle_pass_manager.h"

void RewardsAtHand::ready()
{
    service<MissionManager>().missions_updated.connect(this, [this] { changed.emit(); });
    // The pass only changes with the economy, also if the player uses it on another device.
    service<EconomyManager>().balance_changed.connect(this, [this] { changed.emit(); });
}

int RewardsAtHand::count() const
{
    // With 2 claimable missions and 3 claimable pass rewards, this gives 5.
    return int(claimable_mission_ids().size()) + service<BattlePassManager>().get_claimable_count();
}

std::set<std::string> RewardsAtHand::claimable_mission_ids() const
{
    std::set<std::string> claimable;
    for (const auto& progress : service<MissionManager>().get_active_missions())
        if (progress.is_claimable())
            claimable.insert(progress.mission->id);
    return claimable;
}

int RewardsAtHand::current_pass_tier() const
{
    return service<BattlePassManager>().get_current_tier_index();
}
