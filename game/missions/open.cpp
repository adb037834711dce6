/*
 * Starts the mission services. One RewardsAtHand stands behind both WaitingRewards and
 * MatchProgress, so the two interfaces share its state.
 */
#include "game/missions/open.h"
#include "engine/scene/tree.h"
#include "game/missions/mission_event_tracker.h"
#include "game/missions/mission_manager.h"
#include "game/missions/rewards_at_hand.h"

void open_missions(Tree& tree)
{
    tree.start_service<MissionEventTracker>();
    tree.provide_service<MatchMissions>(tree.start_service<MissionManager>());
    auto& rewards = tree.start_service<RewardsAtHand>();
    tree.provide_service<WaitingRewards>(rewards);
    tree.provide_service<MatchProgress>(rewards);
}
