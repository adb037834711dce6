#pragma once
#include "engine/scene/node.h"
#include "game/prizes/ads/watching/ad_network.h"

/// Replaces the advertising network in builds without a network's plug-in. Instead of a video, it shows a placeholder
/// for five seconds.
class SimulatedAdNetwork final : public Node, public AdNetwork {
public:
    Task<bool> initialise(AdNetworkKeys, std::string) override { co_return true; }
    bool is_ready() const override { return _is_ready; }
    Task<bool> load() override { co_return _is_ready = true; }
    Task<bool> show() override;

private:
    bool _is_ready = false;
};
