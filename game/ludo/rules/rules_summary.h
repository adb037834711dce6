#pragma once
#include "game/ludo/rules/match_rules.h"

/// Short descriptions of a match's rules, translated.
namespace rules_summary {

/// Describes dice, protection, barriers and captures.
std::string rules_text(const MatchRules& rules);
/// Like rules_text(), and how the match is won.
std::string recap_text(const MatchRules& rules);
/// True if a pawn that leaves its yard after a double six destroys a barrier on its start cell.
bool breaks_gates(const MatchRules& rules);

}
