#pragma once
#include "game/ludo/rules/match_rules.h"
#include <span>
#include <string_view>

/// Something to learn about the game, as a tip tells it.
struct Concept {
    std::string_view id, title, icon, rule_topic;
    std::string_view body; ///< where no rule of the match makes it untrue

    /// What is true by those rules.
    std::string_view body_by(const MatchRules& rules) const;

    static std::span<const Concept> all();
    /// Nothing when there is none of that id.
    static const Concept* find(std::string_view id);
};
