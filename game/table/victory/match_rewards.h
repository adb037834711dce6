#pragma once
#include "engine/base/signal.h"
#include <optional>
#include <string>

/// What an online match has earned. Provided by the room for rewards; without it there is nothing to show.
class MatchRewards {
public:
    struct Reward {
        int coins = 0;
        bool has_won = false;
        int stake = 0; ///< at a table with stakes
        int event_points = 0;
    };
    /// Of the last match, once it is over.
    virtual std::optional<Reward> pending_reward() const = 0;
    virtual void claim_base_reward() = 0;

    /// More coins for watching an advertisement; 0 when that is not offered, or no more.
    virtual int double_bonus_coins() const = 0;
    /// Shows the advertisement and claims them; false when the player left it, or nothing came of it.
    virtual Task<bool> claim_doubled_reward() = 0;

    /// Why the match did not count for its event, as a French sentence; empty when it did.
    virtual std::string event_skip_reason() const = 0;
    /// The server has told it.
    Signal<> event_skip_known;

protected:
    ~MatchRewards() = default;
};
