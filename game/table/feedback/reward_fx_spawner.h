#pragma once
#include "game/table/feedback/reward_token.h"

/// Sends a reward to its counter in a burst of tokens, each of which brings its share:
///
///     const double length = _rewards.spawn({.from = chest.center(), .to = _coins.center(), .icon = "coin",
///         .amount = 100, .landed = [this](int share) { _add_coins(share); }});
///
/// It covers its parent and takes no pointer.
class RewardFxSpawner : public Control {
public:
    struct Settings : RewardFlight {
        int max_tokens = 8; ///< in one burst
        double collect_base_gap = 0.2; ///< between the departures of the first two …
        double collect_decay = 0.6; ///< … and how much shorter each further gap is
    };
    Settings settings;

    struct Burst {
        Vec2 from, to; ///< in the interface's coordinates
        std::string icon; ///< by name, or a short text
        int amount = 0;
        Color trail;
        std::string sound = ""; ///< of each landing
        std::function<void(int)> landed = nullptr; ///< gets the token's share; all shares make the amount
        std::function<void()> finished = nullptr; ///< after the last one; at once when there is nothing to send
        Icon picture = {}; ///< shown in place of the icon
    };

    RewardFxSpawner();
    /// Tells in how many seconds the last token lands. For players who want no animations, all is there at once.
    double spawn(const Burst& burst);
};
