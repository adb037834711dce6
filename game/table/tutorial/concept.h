#pragma once
#include "game/ludo/rules/match_rules.h"
#include <span>
#include <string_view>

/// A tip that explains something about the game.
struct Concept {
    std::string_view id, title, icon;
    std::string_view rule_topic; ///< where the rule book explains more; "" if nowhere
    std::string_view body; ///< the text, unless the rules of the match need another one

    /// The text that is true under these rules.
    std::string_view body_by(const MatchRules& rules) const;

    static std::span<const Concept> all();
    /// Null if there is no such tip.
    static const Concept* find(std::string_view id);
};
