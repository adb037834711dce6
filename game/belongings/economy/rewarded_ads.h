#pragma once
#include "engine/base/task.h"

/// Advertisements that the player may watch for a reward. Provided by the room for them; without it nobody offers one.
class RewardedAds {
public:
    enum Reward { COINS, ENERGY, MATCH, WHEEL };
    /// Shows one over the current screen; true when he has seen it to its end. Coins have been paid by then; energy,
    /// what a match has earned and a turn of the wheel are for whoever has asked.
    virtual Task<bool> watch(Reward reward) = 0;

protected:
    ~RewardedAds() = default;
};
