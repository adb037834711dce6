#pragma once
#include "engine/scene/node.h"
#include "game/interface/navigation/nav_badges.h"
#include "game/table/victory/match_progress.h"

/// Lists the rewards of missions and of the pass that the player can claim, for badges and for the results of a match.
class RewardsAtHand : public Node, public WaitingRewards, public MatchProgress {
public:
    int count() const override;
    std::set<std::string> claimable_mission_ids() const override;
    int current_pass_tier() const override;

private:
    void ready() override;
};
