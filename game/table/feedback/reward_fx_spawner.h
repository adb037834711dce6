#pragma once
#include "game/table/feedback/reward_token.h"

/// Animates a reward that flies to its counter as a burst of tokens, each with a share of the amount:
///
///     const double length = _rewards.spawn({.from = chest.center(), .to = _coins.center(), .icon = "coin",
///         .amount = 100, .landed = [this](int share) { _add_coins(share); }});
///
/// The spawner covers its parent and ignores the pointer.
class RewardFxSpawner : public Control {
public:
    struct Settings : RewardFlight {
        int max_tokens = 8; ///< in one burst
        double collect_base_gap = 0.2; ///< seconds between the first two tokens
        double collect_decay = 0.6; ///< factor by which each further gap is shorter
    };
    Settings settings;

    struct Burst {
        Vec2 from, to; ///< in interface coordinates
        std::string icon; ///< by name, or a short text
        int amount = 0;
        Color trail;
        std::string sound = ""; ///< played when a token lands
        std::function<void(int)> landed = nullptr; ///< called with the token's share; the shares add up to the amount
        std::function<void()> finished = nullptr; ///< called after the last token, or at once if there is none
        Icon picture = {}; ///< shown in place of the icon
    };

    RewardFxSpawner();
    /// Returns the seconds until the last token has landed. Without animations, the whole amount arrives at once.
    double spawn(const Burst& burst);
};
