#pragma once
#include "engine/scene/node.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/table/victory/match_rewards.h"

/// The reward for the last online match. The server pays it and reports it before the match is over on this device.
class MatchRewardManager : public Node, public MatchRewards {
public:
    std::optional<Reward> get_pending_reward() const override;
    void claim_base_reward() override { } // already paid by the server
    int get_double_bonus_coins() const override;
    Task<bool> claim_doubled_reward_async() override;
    std::string event_skip_reason_text() const override;

private:
    void ready() override;
    bool _is_for_this_match() const;

    MatchRewardInfo _info;
    std::string _doubled_match; ///< the id of the last match whose additional coins were claimed
};
