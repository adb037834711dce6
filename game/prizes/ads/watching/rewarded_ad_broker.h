#pragma once
#include "engine/scene/node.h"

/// Keeps one of the network's videos loaded, and shows it on request.
class RewardedAdBroker : public Node {
public:
    static constexpr double MAX_PRELOAD_BACKOFF_SECONDS = 64;
    /// Only applies until a video starts, which may then take any time.
    double load_timeout_seconds = 10;

    /// Returns true if the player has earned the reward, nullopt if there was no video or another request is running.
    Task<std::optional<bool>> request_ad();

private:
    void ready() override;
    Task<> _keep_one_ready();

    Signal<> _wanted; ///< a video has to be loaded
    Signal<bool> _loaded; ///< true if that succeeded
    bool _is_pending = false;
};
