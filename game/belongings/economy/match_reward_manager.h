#pragma once
#include "engine/scene/node.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/table/victory/match_rewards.h"

/// What the last online match has earned. The back end pays it and tells so before the match is over here.
class MatchRewardManager : public Node, public MatchRewards {
public:
    std::optional<Reward> pending_reward() const override;
    void claim_base_reward() override { } // it is his already
    int double_bonus_coins() const override;
    Task<bool> claim_doubled_reward() override;
    std::string event_skip_reason() const override;

private:
    void ready() override;
    bool _is_told() const;

    MatchRewardInfo _told;
    std::string _doubled_match;
};
