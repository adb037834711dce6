#pragma once
#include "engine/base/json.h"
#include "engine/base/random.h"
#include "game/shared/goods/wheel_rules.h"

/// Draws one result after the other for a player, by the chances that players are shown. Only the guarantee overrules
/// them: after a certain number of results without a good one, the player gets a good one, again by their chances.
struct WheelLuck {
    int without = 0; ///< results since the last good one

    bool is_guaranteed() const { return without + 1 >= WheelRules::shared().within; }
    /// `forced` is for testing: the key of a rarity, or "JACKPOT".
    const WheelSegment& draw(Random& random, std::string_view forced = "");
};

/// Draws so many results, as for one player, and tells how often each came.
Json simulate_wheel(int count, bool with_guarantee);
