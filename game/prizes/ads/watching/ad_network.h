#pragma once
#include "engine/base/task.h"
#include <string>

/// What the network knows the game by, from `resources/ads/ad_network`.
struct AdNetworkKeys {
    std::string sdk_key;
    std::string ad_unit_id; ///< of films that are watched for a reward

    void read(class Record& from);
};

/// An advertising network, whose films are shown over the game. Its plug-in for a phone's system is behind this.
class AdNetwork {
public:
    /// Asks the player for his consent where the law wants it. Done once; true when it can be used.
    virtual Task<bool> initialise(AdNetworkKeys keys, std::string privacy_policy_url) = 0;
    virtual bool is_ready() const = 0;
    /// Fetches a film, to be shown at once later.
    virtual Task<bool> load() = 0;
    /// Comes back when it is closed; true when the player has earned his reward.
    virtual Task<bool> show() = 0;

protected:
    ~AdNetwork() = default;
};
