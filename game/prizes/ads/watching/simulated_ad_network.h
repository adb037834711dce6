#pragma once
#include "engine/scene/node.h"
#include "game/prizes/ads/watching/ad_network.h"

/// Stands in for an advertising network where the game came without the plug-in of one: in place of a film it shows for
/// five seconds that there would be one.
class SimulatedAdNetwork final : public Node, public AdNetwork {
public:
    Task<bool> initialise(AdNetworkKeys, std::string) override { co_return true; }
    bool is_ready() const override { return _is_ready; }
    Task<bool> load() override { co_return _is_ready = true; }
    Task<bool> show() override;

private:
    bool _is_ready = false;
};
