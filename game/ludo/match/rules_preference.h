#pragma once
#include "game/ludo/rules/match_rules.h"

/// The rules that the player chose last, kept between runs.
struct RulesPreference {
    MatchRules rules; ///< the Tamo rules until the player has chosen
    bool custom = false; ///< the player chose each rule instead of a preset

    static RulesPreference load_choice();
    void save_choice() const;
};
