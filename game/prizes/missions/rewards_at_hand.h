#pragma once
#include "engine/scene/node.h"
#include "game/interface/navigation/nav_badges.h"
#include "game/table/victory/match_progress.h"

/// What the player can claim, of missions and of the pass: for badges, and for what a match has brought.
class RewardsAtHand : public Node, public WaitingRewards, public MatchProgress {
public:
    int count() const override;
    std::set<std::string> claimable_missions() const override;
    int pass_tier() const override;

private:
    void ready() override;
};
