#pragma once
#include "engine/base/json.h"
#include "engine/base/random.h"
#include "game/shared/goods/wheel_rules.h"

/// Draws a player's results, with the chances that players are shown. After too many results without a good one, the
/// next result is drawn among the good ones only.
struct WheelLuck {
    int unlucky = 0; ///< results since the last good one

    bool is_guaranteed() const { return unlucky + 1 >= WheelRules::shared().within; }
    /// `forced` is for testing: the key of a rarity, or "JACKPOT".
    const WheelSegment& draw(Random& random, std::string_view forced = "");
};

/// Draws `count` results for one player, and reports how often each has come and how often it should have.
Json simulate_wheel(int count, bool with_guarantee);
