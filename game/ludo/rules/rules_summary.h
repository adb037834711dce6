#pragma once
#include "game/ludo/rules/match_rules.h"

/// A match's rules in a few French words, translated.
namespace rules_summary {

/// Dice, protection, barriers, captures.
std::string rules_text(const MatchRules& rules);
/// The same and how the match is won.
std::string recap_text(const MatchRules& rules);
/// After a double six, whoever leaves his yard destroys a barrier in the way.
bool breaks_gates(const MatchRules& rules);

}
