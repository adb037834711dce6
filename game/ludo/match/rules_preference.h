#pragma once
#include "game/ludo/rules/match_rules.h"

/// The rules that the player chose last, kept between runs.
struct RulesPreference {
    MatchRules rules; ///< the house preset until he has chosen
    bool custom = false; ///< put together by himself instead of taken from a preset

    static RulesPreference load_choice();
    void save_choice() const;
};
