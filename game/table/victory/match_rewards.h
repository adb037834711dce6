#pragma once
#include "engine/base/signal.h"
#include <optional>
#include <string>

/// The rewards of an online match. Implemented by the economy module; without it, none are shown.
class MatchRewards {
public:
    struct Reward {
        int base_coins = 0; ///< without those for watching an advertisement
        bool has_won = false;
        int stake = 0; ///< at a table with stakes
        int event_points = 0;
    };
    /// The reward of the last match, once it is over.
    virtual std::optional<Reward> get_pending_reward() const = 0;
    virtual void claim_base_reward() = 0;

    /// The additional coins for watching an advertisement; 0 if none are offered.
    virtual int get_double_bonus_coins() const = 0;
    /// Shows the advertisement and claims the additional coins. Returns false if the player closed it or something
    /// failed.
    virtual Task<bool> claim_doubled_reward_async() = 0;

    /// Why the match did not count for its event, as a French sentence; empty if it did.
    virtual std::string event_skip_reason_text() const = 0;
    /// Emitted when the server has sent the reason.
    Signal<> event_skip_known;

protected:
    ~MatchRewards() = default;
};
