#pragma once
#include "engine/base/json.h"
#include "engine/base/random.h"
#include "game/shared/goods/wheel_rules.h"

/// Draws one result after the other for a player, by the chances that he is shown. Only the guarantee overrules them:
/// once he has gone without for long enough, he gets one of the good results, again by their chances.
struct WheelLuck {
    int without = 0; ///< results since the last good one

    bool is_guaranteed() const { return without + 1 >= WheelRules::shared().within; }
    /// `forced`, for trying things out: the key of a rarity, or "JACKPOT".
    const WheelSegment& draw(Random& random, std::string_view forced = "");
};

/// Draws that often, as for one player, and tells how often each result came.
Json simulate_wheel(int count, bool with_guarantee);
