#pragma once
#include "engine/base/task.h"
#include <string>

/// The game's identifiers at the advertising network, from `resources/ads/ad_network`.
struct AdNetworkKeys {
    std::string sdk_key;
    std::string ad_unit_id; ///< for rewarded videos

    void read(class Record& from);
};

/// An advertising network, whose videos are shown over the game. The plug-ins for the phone systems implement it.
class AdNetwork {
public:
    /// Call once. Asks the player for their consent where the law requires it. Returns true if the network can be used.
    virtual Task<bool> initialise(AdNetworkKeys keys, std::string privacy_policy_url) = 0;
    virtual bool is_ready() const = 0;
    /// Fetches a video, so that it can be shown later without a delay. Returns false if there is none.
    virtual Task<bool> load() = 0;
    /// Shows the video and returns when it has been closed: true if the player has earned the reward.
    virtual Task<bool> show() = 0;

protected:
    ~AdNetwork() = default;
};
