#pragma once
#include "engine/base/task.h"

/// Advertisements that players can watch for a reward. A module may provide them as a service.
class RewardedAds {
public:
    enum Reward { COINS_TOPUP, ENERGY_TOPUP, MATCH_DOUBLE, WHEEL_SPIN };
    /// Shows an advertisement over the current screen. Returns true if the player has watched it to the end. Coins have
    /// been paid by then. The caller gives all other rewards: energy, the reward of a match, a spin of the wheel.
    virtual Task<bool> watch(Reward reward) = 0;

protected:
    ~RewardedAds() = default;
};
