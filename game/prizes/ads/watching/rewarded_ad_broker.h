#pragma once
#include "engine/scene/node.h"

/// Keeps one of the network's films at hand and shows it when it is asked for.
class RewardedAdBroker : public Node {
public:
    static constexpr double MAX_PRELOAD_BACKOFF_SECONDS = 64;
    /// Until a film begins; then it may last as long as it likes.
    double load_timeout_seconds = 10;

    /// True when the player has earned his reward; nothing when there was none to show, or while another request is
    /// open.
    Task<std::optional<bool>> request_ad();

private:
    void ready() override;
    Task<> _keep_one_ready();

    Signal<> _wanted; ///< there should be one
    Signal<bool> _loaded; ///< whether there is
    bool _is_pending = false;
};
